#pragma once

#include <cstddef>
#include <cstdint>

#include "foundation/files/file_path.h"
#include "foundation/text/unicode_string.h"
#include "target_settings/format_capabilities.h"

class CImageDocument;

// Editors that the panels tell apart; there may be further numbers.
enum class HostKind : int32_t {
  kImageEditor = 0,
  kLayerEditor = 1,  // hands its layers over, which can become the layers of a page
};

// The application that the plug-in runs in, as its panels and exports see it: its name, its folders, its memory and
// what it allows. There is one object at a time.
class HostServices {
 public:
  HostServices();
  virtual ~HostServices();
  HostServices(const HostServices&) = delete;
  HostServices& operator=(const HostServices&) = delete;

  static HostServices* GetInstance();  // null outside a run

  virtual HostKind GetHostKind() const { return HostKind::kImageEditor; }
  bool IsNotHostKind1() const { return GetHostKind() != HostKind::kLayerEditor; }
  virtual NanoTrellis::UnicodeString GetHostName() const = 0;
  virtual FilePath GetHostExecutablePath() const;

  // Folders. One that the application doesn't have is the empty path, and so is a missing one without `create`.
  virtual DirectoryPath GetHostFolder() const;  // of the running program
  virtual DirectoryPath GetSupportFolder() const { return {}; }
  virtual DirectoryPath GetHelpersFolder(bool /*create*/) const { return {}; }  // programs to hand files to
  virtual DirectoryPath GetSettingsFolder(bool /*create*/) const { return {}; }

  // The user's own presets, which start as a copy of the application's.
  virtual DirectoryPath GetOutputSettingsFolder(bool /*create*/) const { return {}; }
  virtual DirectoryPath GetOptimizedSettingsFolder(bool create) const = 0;
  virtual DirectoryPath GetOptimizedColorsFolder(bool create) const = 0;
  // For applications that keep the two kinds of presets apart.
  virtual DirectoryPath GetSharedSettingsFolder(bool create) const { return GetOptimizedSettingsFolder(create); }
  virtual DirectoryPath GetUserSettingsFolder(bool create) const { return GetOptimizedSettingsFolder(create); }
  virtual DirectoryPath GetSharedColorsFolder(bool create) const { return GetOptimizedColorsFolder(create); }
  virtual DirectoryPath GetUserColorsFolder(bool create) const { return GetOptimizedColorsFolder(create); }

  // Memory that the application knows of, aligned for every type. Raises std::bad_alloc; null may be freed.
  virtual void* AllocateMemory(size_t bytes) const;
  virtual void FreeMemory(void* memory) const;

  virtual bool IsFileFormatSupported(FileFormat format) const;
  virtual void ShowMessage(const NanoTrellis::UnicodeString& text) const = 0;

  // Lets the user edit the selected slices, if there are any, in the dialog that was registered.
  virtual void EditSliceOptions(CImageDocument& document) const;
  using SliceOptionsHook = void (*)(CImageDocument& document);
  static void SetSliceOptionsHook(SliceOptionsHook hook);

  // What an application may answer and hear beyond that. The defaults allow everything and do nothing.
  virtual bool CanEditSlices() const { return true; }
  virtual bool HasOwnPreview() const { return false; }
  virtual void BeginOwnPreview(CImageDocument&) const {}
  virtual void EndOwnPreview() const {}
  virtual bool Confirm(const NanoTrellis::UnicodeString& /*title*/,
                       const NanoTrellis::UnicodeString& /*question*/) const {
    return true;
  }
  virtual bool Confirm(const NanoTrellis::UnicodeString& /*question*/) const { return true; }
};

FilePath GetHostExecutablePath();                      // of the running program
NanoTrellis::UnicodeString GetHostMajorVersionText();  // "10.0"
