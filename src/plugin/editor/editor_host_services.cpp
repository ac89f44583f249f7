#include "plugin/editor/editor_host_services.h"

#include <cstddef>
#include <new>

#include "foundation/files/app_folders.h"
#include "foundation/files/file_system.h"
#include "framework/core/framework_host.h"

namespace {

// Stands before every block, so that its buffer is found again. Its size keeps the block aligned.
struct alignas(std::max_align_t) BlockHeader {
  VDBuffer buffer;
};

DirectoryPath FindOrNothing(const auto& find) {
  try {
    return find();
  } catch (const FileException&) {
    return {};
  }
}

}  // namespace

NanoTrellis::UnicodeString EditorHostServices::GetHostName() const {
  return NanoTrellis::LocalizeStringKey("$$$/Trimwell/VandelHostName=Orvane Vandel");
}

// Folder names don't follow the language, or the user's settings and presets would stay behind.
DirectoryPath EditorHostServices::GetSettingsFolder(bool create) const {
  constexpr std::string_view kName = "Orvane Vandel QV3 XJ Settings";
  const auto of_user = [&](bool make) { return FindOrCreateSubfolder(GetHostSettingsRoot(make), kName, make); };
  const auto of_editor = [&](bool make) { return FindOrCreateSubfolder(GetHostFolder(), kName, make); };
  DirectoryPath folder = FindOrNothing([&] { return of_user(false); });
  if (folder.IsEmpty()) folder = FindOrNothing([&] { return of_editor(false); });
  if (folder.IsEmpty())
    folder = FindOrNothing([&] { return FindOrCreateSubfolder(GetHostFolder(), "Settings", false); });
  if (!create) return folder;
  if (folder.IsEmpty()) folder = FindOrNothing([&] { return of_user(true); });
  if (folder.IsEmpty()) folder = FindOrNothing([&] { return of_editor(true); });
  if (folder.IsEmpty())
    NanoTrellis::ThrowOperationFailedText("$$$/Err/Trimwell/NoSettingsFolder=No folder for settings could be made.");
  return folder;
}

DirectoryPath EditorHostServices::GetOptimizedSettingsFolder(bool create) const {
  return GetPresetFolder("Optimized Settings", create);
}

DirectoryPath EditorHostServices::GetOptimizedColorsFolder(bool create) const {
  return GetPresetFolder("Optimized Colors", create);
}

void* EditorHostServices::AllocateMemory(size_t bytes) const {
  if (!record_.buffers) return HostServices::AllocateMemory(bytes);
  const VDBufferProcs& buffers = *record_.buffers;
  VDBuffer buffer = nullptr;
  if (bytes > size_t{INT64_MAX} - sizeof(BlockHeader) ||
      buffers.Allocate(int64_t(bytes + sizeof(BlockHeader)), &buffer) != kVDNoError || !buffer)
    NanoTrellis::ThrowBadAlloc();
  void* memory = buffers.Lock(buffer);
  if (!memory) {
    buffers.Free(buffer);
    NanoTrellis::ThrowBadAlloc();
  }
  return new (memory) BlockHeader{buffer} + 1;
}

void EditorHostServices::FreeMemory(void* memory) const {
  if (!record_.buffers) return HostServices::FreeMemory(memory);
  if (!memory) return;
  const VDBuffer buffer = static_cast<BlockHeader*>(memory)[-1].buffer;
  record_.buffers->Unlock(buffer);
  record_.buffers->Free(buffer);
}

void EditorHostServices::ShowMessage(const NanoTrellis::UnicodeString& text) const { DisplayAlert(text, false); }

// Files that the user has already aren't replaced by those of the application. When one can't be copied, both folders
// count: the application's is the one to read, and the user's still the one to write to.
DirectoryPath EditorHostServices::GetPresetFolder(std::string_view name, bool create) const {
  const DirectoryPath of_editor = FindOrCreateSubfolder(GetPresetsFolder(GetHostFolder(), false), name, false);
  const DirectoryPath of_user = FindOrCreateSubfolder(GetHostSettingsRoot(create), name, create);
  if (of_user.IsEmpty()) return of_editor;
  return of_editor.IsEmpty() || CopyFilesTo(of_user, of_editor) || create ? of_user : of_editor;
}
