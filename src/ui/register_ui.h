#pragma once

// Tells the folders below which dialogs there are. Nothing is built before one is asked for.
void RegisterUI();
