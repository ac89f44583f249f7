#include "messaging/shared_files.h"

#include <algorithm>
#include <fstream>

#include "foundation/exceptions.h"
#include "foundation/files/safe_file_writer.h"
#include "messaging/plain_text.h"
#include "platform/standard_folders.h"

namespace Tanager {
namespace {

namespace fs = std::filesystem;

constexpr char kFamilyFolder[] = "Orvane";
constexpr uintmax_t kLargestTextFile = 1 << 20;
constexpr char kDraftExtension[] = ".tmp";  // of what a safe write that was killed leaves behind

}  // namespace

Path GetSharedFolder() {
  const Path data = platform::GetDataFolder();
  return data.empty() ? data : data / kFamilyFolder;
}

std::vector<Path> GetSystemSharedFolders() {
  std::vector<Path> folders;
  for (const std::string& data : platform::GetSystemDataFolders()) folders.push_back(Path(data) / kFamilyFolder);
  return folders;
}

Path GetLaunchFolder() {
  const Path shared = GetSharedFolder();
  return shared.empty() ? shared : shared / "Launch";
}

bool FileExists(const Path& path) {
  std::error_code error;
  return fs::exists(path, error);
}

bool IsFolder(const Path& path) {
  std::error_code error;
  return fs::is_directory(fs::symlink_status(path, error));
}

bool EnsureFolder(const Path& path) {
  std::error_code error;
  fs::create_directories(path, error);
  return !error;
}

bool RemoveFolder(const Path& path) {
  std::error_code error;
  return IsFolder(path) && fs::remove(path, error);
}

bool DeleteFileIfExists(const Path& path) {
  std::error_code error;
  return !IsFolder(path) && fs::remove(path, error);
}

bool IsEntryName(std::string_view name) {
  return !name.empty() && name != "." && name != ".." && !Contains(name, "/") && name.find('\0') == name.npos;
}

std::optional<std::string> ReadTextFile(const Path& path) {
  std::error_code error;
  const uintmax_t size = fs::file_size(path, error);
  if (error || size > kLargestTextFile) return {};
  std::string text(size, '\0');
  if (!std::ifstream(path, std::ios::binary).read(text.data(), std::streamsize(size))) return {};
  return text;
}

bool WriteTextFile(const Path& path, std::string_view text) {
  try {
    StSafeFileWriter file(MakeAbsoluteFilePath(path.native()), std::endian::native);
    file.GetStream().WriteCString(text);
    file.Commit();
    return true;
  } catch (const NanoTrellis::BaseException&) {
    return false;
  }
}

std::vector<Path> ListFolder(const Path& folder) {
  std::vector<Path> entries;
  std::error_code error;
  for (fs::directory_iterator entry(folder, error), end; !error && entry != end; entry.increment(error)) {
    if (entry->path().extension() != kDraftExtension) entries.push_back(entry->path());
  }
  std::sort(entries.begin(), entries.end());
  return entries;
}

Path FindEntry(const Path& folder, std::string_view name) {
  const std::string lower_name = ToLowerASCII(name);
  Path found;
  for (const Path& entry : ListFolder(folder)) {
    if (entry.filename().native() == name) return entry;
    if (found.empty() && ToLowerASCII(entry.filename().native()) == lower_name) found = entry;
  }
  return found;
}

bool ScanFolder(const Path& folder, const FileFilter& on_file, const FileFilter& on_folder) {
  std::error_code error;
  if (!fs::is_directory(folder, error)) return false;
  return std::ranges::all_of(ListFolder(folder), [&](const Path& entry) {
    if (!IsFolder(entry)) return on_file(entry);
    return (!on_folder || on_folder(entry)) && ScanFolder(entry, on_file, on_folder);
  });
}

bool CreateShortcut(const Path& link, const Path& target) {
  const Path path = link.native() + ".LNK";
  DeleteFileIfExists(FindEntry(path.parent_path(), path.filename().native()));
  std::error_code error;
  fs::create_symlink(target, path, error);
  return !error;
}

std::optional<Path> ResolveShortcut(const Path& link) {
  std::error_code error;
  const Path target = link.parent_path() / fs::read_symlink(link, error);
  if (error || !FileExists(target)) return {};
  return target;
}

}  // namespace Tanager
