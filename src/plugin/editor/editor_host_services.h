#pragma once

#include "api/export_record.h"
#include "document/host_services.h"

// The editor Vandel as the application around the plug-in.
class EditorHostServices : public HostServices {
 public:
  explicit EditorHostServices(const VDExportRecord& record) : record_(record) {}  // which must outlive it

  NanoTrellis::UnicodeString GetHostName() const override;
  // The first that exists: the user's, or one of two beside the program. With `create` the user's is made, or it fails.
  DirectoryPath GetSettingsFolder(bool create) const override;
  DirectoryPath GetOutputSettingsFolder(bool create) const override;
  DirectoryPath GetOptimizedSettingsFolder(bool create) const override;
  DirectoryPath GetOptimizedColorsFolder(bool create) const override;
  void* AllocateMemory(size_t bytes) const override;
  void FreeMemory(void* memory) const override;
  void ShowMessage(const NanoTrellis::UnicodeString& text) const override;

 private:
  DirectoryPath GetPresetFolder(std::string_view name, bool create) const;

  const VDExportRecord& record_;
};
