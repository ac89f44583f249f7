#include "foundation/files/trash.h"

#include <cstdio>
#include <filesystem>

#include "foundation/files/file_system.h"
#include "foundation/files/file_url.h"
#include "foundation/files/unique_file.h"
#include "foundation/files/volume.h"
#include "foundation/values/date_value.h"
#include "platform/standard_folders.h"

namespace fs = std::filesystem;

namespace {

constexpr std::string_view kRecordExtension = ".trashinfo";

// Nothing is copied to another volume: each has a trash of its own.
DirectoryPath FindTrash(const DirectoryPath& volume) {
  const DirectoryPath data = MakeDirectoryPath(platform::GetDataFolder());
  if (GetVolumeRoot(data) == volume) return DirectoryPath(data, "Trash");

  // A trash for all users counts only when it is a real folder in which nobody can remove another's files.
  const std::string user = std::to_string(platform::GetUserNumber());
  const DirectoryPath shared(volume, ".Trash");
  std::error_code missing;
  const fs::file_status status = fs::symlink_status(shared.GetEntryText(), missing);
  const bool is_safe = fs::is_directory(status) && (status.permissions() & fs::perms::sticky_bit) != fs::perms::none;
  const DirectoryPath trash = is_safe ? DirectoryPath(shared, user) : DirectoryPath(volume, ".Trash-" + user);
  platform::MakePrivateFolder(trash.GetEntryText());
  return trash;
}

DirectoryPath MakeSubfolder(const DirectoryPath& trash, std::string_view name) {
  const DirectoryPath folder(trash, name);
  if (fs::create_directories(folder.GetEntryText())) fs::permissions(folder.GetEntryText(), fs::perms::owner_all);
  return folder;
}

// Where the entry came from, and when by the user's clock.
std::string MakeRecord(const FilePath& path) {
  const DateRec now = DateValue::Now().ToRecord();
  char date[80];
  std::snprintf(date, sizeof date, "%04d-%02d-%02dT%02d:%02d:%02d", now.year, now.month, now.day, now.hour, now.minute,
                now.second);
  const std::string url = PathToFileURL(path);
  return "[Trash Info]\nPath=" + url.substr(std::string_view("file://").size()) + "\nDeletionDate=" + date + "\n";
}

// The record comes first: making it reserves the name against other programs.
void MoveToTrash(const FilePath& path, const DirectoryPath& trash) {
  const DirectoryPath records = MakeSubfolder(trash, "info"), files = MakeSubfolder(trash, "files");
  for (std::string base = path.GetName();; base = MakeRandomLetters() + '_' + path.GetName()) {
    UniqueFile record = CreateUniqueFile(records, base, kRecordExtension);
    const std::string name = record.path.GetName();
    const std::string place = files.GetText() + name.substr(0, name.size() - kRecordExtension.size());
    try {
      if (!fs::exists(fs::symlink_status(place))) {  // else something lies there that has lost its record
        const std::string text = MakeRecord(path);
        record.file.WriteAt(0, std::vector<uint8_t>(text.begin(), text.end()));
        return fs::rename(path.GetEntryText(), place);
      }
    } catch (...) {
      DeleteFile(record.path);
      throw;
    }
    DeleteFile(record.path);
  }
}

}  // namespace

void MoveToRecycleBin(const FilePath& path) {
  if (!Exists(path) && !IsShortcutFile(path)) throw FileNotFoundException(path.GetUnicodePath());
  try {
    MoveToTrash(path, FindTrash(GetVolumeRoot(path.GetParentDirectory())));
  } catch (const std::system_error& failure) {
    throw SystemErrorException(failure.code());
  }
}
