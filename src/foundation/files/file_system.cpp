#include "foundation/files/file_system.h"

#include <algorithm>
#include <filesystem>

#include "foundation/files/native_file_port.h"
#include "platform/file_tree.h"
#include "platform/standard_folders.h"

namespace fs = std::filesystem;

namespace {

std::chrono::system_clock::time_point ToTime(int64_t nanoseconds) {
  return std::chrono::system_clock::time_point(
      std::chrono::duration_cast<std::chrono::system_clock::duration>(std::chrono::nanoseconds(nanoseconds)));
}

}  // namespace

bool Exists(const FilePath& path) {
  std::error_code error;
  return !path.IsEmpty() && fs::exists(path.GetText(), error);
}

FilePath FindEntry(const DirectoryPath& folder, std::string_view name) {
  FilePath entry(folder, name);
  bool is_folder = WithFileErrors(FileUse::kReading, entry.GetText(),
                                  [&] { return platform::GetEntryInfo(entry.GetText()).is_folder; });
  return is_folder ? DirectoryPath(folder, name) : entry;
}

bool ContainsEntry(const DirectoryPath& folder, std::string_view name) {
  return !folder.IsEmpty() && Exists(FilePath(folder, name));
}

std::vector<std::string> ListFolder(const DirectoryPath& folder) {
  return WithFileErrors(FileUse::kReading, folder.GetText(), [&] {
    std::vector<std::string> names;
    for (const fs::directory_entry& entry : fs::directory_iterator(folder.GetText())) {
      names.push_back(entry.path().filename().string());
    }
    std::ranges::sort(names);
    return names;
  });
}

std::unique_ptr<FilePort> OpenPort(const FilePath& path, FileUse use) {
  return std::make_unique<NativeFilePort>(path, use);
}

std::vector<uint8_t> ReadWholeFile(const FilePath& path) {
  const std::unique_ptr<FilePort> port = OpenPort(path, FileUse::kReading);
  std::vector<uint8_t> bytes(port->GetLength());
  port->ReadAt(0, bytes);
  return bytes;
}

DirectoryPath CreateFolder(const DirectoryPath& parent, std::string_view name) {
  DirectoryPath folder(parent, name);
  bool created =
      WithFileErrors(FileUse::kWriting, folder.GetText(), [&] { return fs::create_directory(folder.GetEntryText()); });
  if (!created) throw DuplicateNameException(folder.GetUnicodePath());
  return folder;
}

FilePath CreateEmptyFile(const DirectoryPath& folder, std::string_view name) {
  FilePath path(folder, name);
  WithFileErrors(FileUse::kWriting, path.GetText(), [&] { platform::File::Create(path.GetText()); });
  return path;
}

void DeleteFile(const FilePath& path) {
  bool deleted = WithFileErrors(FileUse::kWriting, path.GetText(), [&] { return fs::remove(path.GetText()); });
  if (!deleted) throw FileNotFoundException(path.GetUnicodePath());
}

void CopyFileTo(const FilePath& destination, const FilePath& source) {
  WithFileErrors(FileUse::kWriting, destination.GetText(),
                 [&] { fs::copy_file(source.GetText(), destination.GetText(), fs::copy_options::overwrite_existing); });
}

bool CopyFilesTo(const DirectoryPath& destination, const DirectoryPath& source) {
  bool complete = true;
  for (const std::string& name : ListFolder(source)) {
    fs::path file = source.GetText() + name;
    std::error_code error;
    if (fs::is_directory(file, error)) continue;
    fs::copy_file(file, destination.GetText() + name, fs::copy_options::skip_existing, error);
    if (error) complete = false;
  }
  return complete;
}

FileInfo GetFileInfo(const FilePath& path) {
  platform::EntryInfo entry =
      WithFileErrors(FileUse::kReading, path.GetText(), [&] { return platform::GetEntryInfo(path.GetText()); });
  return {.created = ToTime(entry.created_nanoseconds),
          .modified = ToTime(entry.modified_nanoseconds),
          .size = entry.size,
          .is_folder = entry.is_folder,
          .locked = !entry.writable};
}

uint64_t GetFreeSpace(const FilePath& path) {
  return WithFileErrors(FileUse::kReading, path.GetText(), [&] { return fs::space(path.GetText()).available; });
}

DirectoryPath GetAppTempFolder(std::string_view name) {
  DirectoryPath folder(MakeDirectoryPath(platform::GetTemporaryFolder()), name);
  WithFileErrors(FileUse::kWriting, folder.GetText(), [&] { platform::MakePrivateFolder(folder.GetEntryText()); });
  return folder;
}
