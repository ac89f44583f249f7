#include "foundation/files/file_system.h"

#include <algorithm>
#include <filesystem>

#include "foundation/files/native_file_port.h"
#include "foundation/files/safe_file_writer.h"
#include "foundation/files/unique_file.h"
#include "foundation/text/native_text.h"
#include "platform/file_tree.h"
#include "platform/standard_folders.h"

namespace fs = std::filesystem;

namespace {

std::chrono::system_clock::time_point ToTime(int64_t nanoseconds) {
  return std::chrono::system_clock::time_point(
      std::chrono::duration_cast<std::chrono::system_clock::duration>(std::chrono::nanoseconds(nanoseconds)));
}

bool FitsPattern(std::u16string_view name, std::u16string_view pattern) {
  size_t at = 0, next = 0;
  size_t after_star = pattern.npos, star_end = 0;  // where to try again, with one more character for the last "*"
  while (at < name.size()) {
    if (next < pattern.size() && pattern[next] == u'*') {
      after_star = ++next;
      star_end = at;
    } else if (next < pattern.size() && (pattern[next] == u'?' || pattern[next] == name[at])) {
      ++next;
      ++at;
    } else if (after_star != pattern.npos) {
      next = after_star;
      at = ++star_end;
    } else {
      return false;
    }
  }
  return pattern.find_first_not_of(u'*', next) == pattern.npos;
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

FilePath FindMatchingEntry(const DirectoryPath& folder, std::string_view pattern) {
  for (const std::string& name : ListFolder(folder))
    if (FitsPattern(NativeToWString(name), NativeToWString(pattern))) return FindEntry(folder, name);
  throw FileNotFoundException(folder.GetUnicodePath());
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

bool IsShortcutFile(const FilePath& path) {
  std::error_code error;
  return fs::is_symlink(path.GetEntryText(), error);
}

FilePath ResolveShortcut(const FilePath& link) {
  return WithFileErrors(FileUse::kReading, link.GetText(),
                        [&] { return MakeFilePath(fs::canonical(link.GetEntryText()).string()); });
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
  const std::vector<uint8_t> bytes = ReadWholeFile(source);
  StSafeFileWriter writer(destination, std::endian::big);
  writer.GetStream().WriteBytes(bytes);
  writer.Commit();
}

bool CopyFilesTo(const DirectoryPath& destination, const DirectoryPath& source,
                 const std::set<std::string>& left_out) try {
  bool complete = true;
  for (const std::string& name : ListFolder(source)) {
    const FilePath file(source, name), copy(destination, name);
    std::error_code error;
    if (left_out.contains(name) || !fs::is_regular_file(file.GetText(), error) || Exists(copy) || IsShortcutFile(copy))
      continue;
    try {
      CopyFileTo(copy, file);
    } catch (const FileException&) {
      complete = false;
    }
  }
  return complete;
} catch (const FileException&) {
  return false;
}

void ExchangeFiles(const FilePath& a, const FilePath& b) {
  const DirectoryPath folder = a.GetParentDirectory();
  const FilePath spare(folder, MakeUniqueFileName(folder, MakeRandomLetters(), {}));
  WithFileErrors(FileUse::kWriting, a.GetText(), [&] {
    const fs::perms of_a = fs::status(a.GetText()).permissions(), of_b = fs::status(b.GetText()).permissions();
    platform::ExchangeEntries(a.GetText(), b.GetText(), spare.GetText());
    std::error_code no_matter;  // the contents have changed places, which is what the caller must know
    fs::permissions(a.GetText(), of_a, no_matter);
    fs::permissions(b.GetText(), of_b, no_matter);
  });
}

FileInfo GetFileInfo(const FilePath& path) {
  platform::EntryInfo entry =
      WithFileErrors(FileUse::kReading, path.GetText(), [&] { return platform::GetEntryInfo(path.GetText()); });
  return {.created = ToTime(entry.created_nanoseconds),
          .modified = ToTime(entry.modified_nanoseconds),
          .size = entry.size,
          .is_folder = entry.is_folder,
          .locked = !entry.writable,
          .visible = !path.GetName().starts_with('.'),
          .type = entry.is_folder ? FileInfo::kFolderType : FileInfo::kNoCode};
}

void SetFileInfo(const FilePath& path, const FileInfo& info) {
  WithFileErrors(FileUse::kWriting, path.GetText(), [&] {
    platform::SetModificationTime(path.GetText(), std::chrono::nanoseconds(info.modified.time_since_epoch()).count());
    using enum fs::perms;
    if (info.locked) {
      fs::permissions(path.GetText(), owner_write | group_write | others_write, fs::perm_options::remove);
    } else {
      fs::permissions(path.GetText(), owner_write, fs::perm_options::add);
    }
  });
}

uint64_t GetFreeSpace(const FilePath& path) {
  return WithFileErrors(FileUse::kReading, path.GetText(), [&] { return fs::space(path.GetText()).available; });
}

DirectoryPath GetStandardFolder(StandardFolder folder) {
  switch (folder) {
    case StandardFolder::kApplicationData:
      return MakeDirectoryPath(platform::GetConfigurationFolder());
    case StandardFolder::kProgramFiles:
      return MakeDirectoryPath("/opt");
    case StandardFolder::kCommonFiles:
      return MakeDirectoryPath("/usr/share");
    case StandardFolder::kDocuments:
      return MakeDirectoryPath(platform::GetDocumentsFolder());
    case StandardFolder::kPictures:
      return MakeDirectoryPath(platform::GetPicturesFolder());
  }
  return {};
}

DirectoryPath GetTemporaryFolder() {
  const DirectoryPath folder = MakeDirectoryPath(platform::GetTemporaryFolder());
  std::error_code no_matter;
  fs::create_directory(folder.GetEntryText(), no_matter);
  if (Exists(folder)) return folder;
  const DirectoryPath current = GetCurrentDirectory();
  if (current.IsEmpty()) throw FileNotFoundException(folder.GetUnicodePath());
  return current;
}

DirectoryPath GetAppTempFolder(std::string_view name, bool create) {
  NanoTrellis::Require(!name.empty());
  const DirectoryPath base = GetTemporaryFolder(), folder(base, name);
  if (!ContainsEntry(base, name)) {
    if (!create) return {};
  } else if (!FindEntry(base, name).IsFolder()) {
    NanoTrellis::ThrowOperationFailedText("$$$/Trellis/File/AppTempNotDir=found a file where a folder was expected");
  }
  WithFileErrors(FileUse::kWriting, folder.GetText(), [&] { platform::MakePrivateFolder(folder.GetEntryText()); });
  return folder;
}

DirectoryPath GetCurrentDirectory() {
  std::error_code error;
  return MakeDirectoryPath(fs::current_path(error).string());
}

StCurrentDirectory::StCurrentDirectory(const DirectoryPath& folder) : before_(GetCurrentDirectory()) {
  WithFileErrors(FileUse::kReading, folder.GetText(), [&] { fs::current_path(folder.GetText()); });
}

StCurrentDirectory::~StCurrentDirectory() {
  std::error_code no_matter;
  fs::current_path(before_.GetText(), no_matter);
}
