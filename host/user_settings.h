// The folder in which plug-ins keep the user's settings.
#pragma once

// A plug-in that doesn't find the folder takes one that stands beside the program, and that is everybody's. Where it
// can't be made, the plug-in says so once there is something to keep.
void MakeUserSettingsFolder();
