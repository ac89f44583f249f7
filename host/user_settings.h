// The folder in which plug-ins keep the user's settings.
#pragma once

// A plug-in that doesn't find the folder takes one that stands beside the program, and that is everybody's. Throws a
// Failure when there is no place for it: exports work without.
void MakeUserSettingsFolder();
