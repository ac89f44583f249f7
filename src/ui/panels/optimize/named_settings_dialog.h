#pragma once

class CSettingsManager;
class TargetSettings;

// Asks for a file, beginning in the user's folder of named settings, and writes the settings there.
void SaveSettingsDialog(CSettingsManager& manager, const TargetSettings& settings);
