#pragma once

#include "foundation/files/file_path.h"
#include "foundation/text/unicode_string.h"
#include "target_settings/format_capabilities.h"

// The application that the plug-in runs in, as its panels and exports see it: its name, its folders of presets, and
// what it allows. There is one object at a time.
class HostServices {
 public:
  HostServices();
  virtual ~HostServices();
  HostServices(const HostServices&) = delete;
  HostServices& operator=(const HostServices&) = delete;

  static HostServices* GetInstance();  // null outside a run

  virtual NanoTrellis::UnicodeString GetHostName() const = 0;
  virtual DirectoryPath GetHostFolder() const;  // of the running program

  // The user's own presets, which start as a copy of the application's. Without `create` a missing folder gives the
  // empty path.
  virtual DirectoryPath GetOptimizedSettingsFolder(bool create) const = 0;
  virtual DirectoryPath GetOptimizedColorsFolder(bool create) const = 0;

  virtual bool IsFileFormatSupported(FileFormat format) const;
  virtual void ShowMessage(const NanoTrellis::UnicodeString& text) const = 0;
};
