#pragma once

#include "document/host_services.h"

// The editor Vandel as the application around the plug-in.
class EditorHostServices : public HostServices {
 public:
  NanoTrellis::UnicodeString GetHostName() const override;
  DirectoryPath GetOptimizedSettingsFolder(bool create) const override;
  DirectoryPath GetOptimizedColorsFolder(bool create) const override;
  void ShowMessage(const NanoTrellis::UnicodeString& text) const override;

 private:
  DirectoryPath GetPresetFolder(std::string_view name, bool create) const;
};
