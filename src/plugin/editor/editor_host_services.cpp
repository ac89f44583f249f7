#include "plugin/editor/editor_host_services.h"

#include <cstddef>
#include <new>
#include <set>
#include <sstream>

#include "foundation/files/app_folders.h"
#include "foundation/files/file_system.h"
#include "foundation/files/safe_file_writer.h"
#include "framework/core/framework_host.h"
#include "platform/text/text_bytes.h"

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

// In a folder of the user's presets: the names of those that came from the application, a line each.
constexpr std::string_view kReceivedNames = ".received";

std::set<std::string> ReadReceivedNames(const DirectoryPath& of_user) {
  std::set<std::string> names;
  if (!ContainsEntry(of_user, kReceivedNames)) return names;
  const std::vector<uint8_t> bytes = ReadWholeFile(FilePath(of_user, kReceivedNames));
  std::istringstream lines{std::string(platform::AsText(bytes))};
  for (std::string name; std::getline(lines, name);) names.insert(name);
  return names;
}

void WriteReceivedNames(const DirectoryPath& of_user, const std::set<std::string>& names) {
  std::string lines;
  for (const std::string& name : names) lines += name + '\n';
  StSafeFileWriter writer(FilePath(of_user, kReceivedNames), std::endian::big);
  writer.GetStream().WriteBytes(platform::AsBytes(lines));
  writer.Commit();
}

// Gives the user a copy of each of the application's presets, but none a second time: one that is gone was deleted.
// False when one couldn't be copied.
bool HandOverPresets(const DirectoryPath& of_user, const DirectoryPath& of_application) {
  try {
    const std::set<std::string> before = ReadReceivedNames(of_user);
    const bool is_complete = CopyFilesTo(of_user, of_application, before);
    std::set<std::string> received = before;
    for (const std::string& name : ListFolder(of_application))
      if (ContainsEntry(of_user, name)) received.insert(name);
    if (received != before) WriteReceivedNames(of_user, received);
    return is_complete;
  } catch (const FileException&) {
    return false;
  }
}

}  // namespace

NanoTrellis::UnicodeString EditorHostServices::GetHostName() const {
  return NanoTrellis::LocalizeStringKey("$$$/Trimwell/VandelHostName=Orvane Vandel");
}

// Folder names don't follow the language, or the user's settings and presets would stay behind. A folder beside the
// program is everybody's: one that was put there is used, but none is ever made.
DirectoryPath EditorHostServices::GetSettingsFolder(bool create) const {
  constexpr std::string_view kName = "Orvane Vandel QV3 XJ Settings";
  const auto of_user = [&](bool make) { return FindOrCreateSubfolder(GetHostSettingsRoot(make), kName, make); };
  DirectoryPath folder = FindOrNothing([&] { return of_user(false); });
  for (const std::string_view name : {kName, std::string_view("Settings")})
    if (folder.IsEmpty()) folder = FindOrNothing([&] { return FindOrCreateSubfolder(GetHostFolder(), name, false); });
  if (folder.IsEmpty() && create) folder = of_user(true);
  if (folder.IsEmpty() && create)
    NanoTrellis::ThrowOperationFailedText("$$$/Err/Trimwell/NoSettingsFolder=No folder for settings could be made.");
  return folder;
}

DirectoryPath EditorHostServices::GetOutputSettingsFolder(bool create) const {
  return GetPresetFolder("Optimized Output Settings", create);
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
  return of_editor.IsEmpty() || HandOverPresets(of_user, of_editor) || create ? of_user : of_editor;
}
