#pragma once

#include <chrono>
#include <cstdint>
#include <memory>
#include <set>
#include <string>
#include <string_view>
#include <vector>

#include "foundation/file_exceptions.h"
#include "foundation/files/file_path.h"
#include "foundation/streams/file_port.h"
#include "foundation/text/four_char_code.h"

// What is done with files and folders beyond reading and writing them. Failures are file exceptions that name the path.
// Links are followed, except by DeleteFile.

bool Exists(const FilePath& path);  // false for the empty path

// The entry of that name, a folder or a file; letter case counts. FileNotFoundException when there is none.
FilePath FindEntry(const DirectoryPath& folder, std::string_view name);
// The first entry, by name, that fits a pattern in which "*" stands for any text and "?" for one character.
FilePath FindMatchingEntry(const DirectoryPath& folder, std::string_view pattern);
bool ContainsEntry(const DirectoryPath& folder, std::string_view name);
std::vector<std::string> ListFolder(const DirectoryPath& folder);  // names, sorted

bool IsShortcutFile(const FilePath& path);       // a symbolic link
FilePath ResolveShortcut(const FilePath& link);  // the file or folder at the end of all links; fails when there is none

std::unique_ptr<FilePort> OpenPort(const FilePath& path, FileUse use);
std::vector<uint8_t> ReadWholeFile(const FilePath& path);

// A name that is taken raises DuplicateNameException, a missing parent FileNotFoundException.
DirectoryPath CreateFolder(const DirectoryPath& parent, std::string_view name);
FilePath CreateEmptyFile(const DirectoryPath& folder, std::string_view name);
void DeleteFile(const FilePath& path);

void CopyFileTo(const FilePath& destination, const FilePath& source);  // replaces the destination
// Copies a folder's files, not its folders, and none of the names in `left_out`. Files that exist at the destination
// stay as they are; false when another one couldn't be copied or the source can't be listed.
bool CopyFilesTo(const DirectoryPath& destination, const DirectoryPath& source,
                 const std::set<std::string>& left_out = {});

// Swaps the contents of two files of one volume, each with its time of modification; the permissions stay with the
// names. A failure leaves both where they were.
void ExchangeFiles(const FilePath& a, const FilePath& b);

struct FileInfo {
  static constexpr uint32_t kNoCode = FourCC("NULL");  // files carry no type and creator on this system
  static constexpr uint32_t kFolderType = FourCC("FLDR");

  std::chrono::system_clock::time_point created;
  std::chrono::system_clock::time_point modified;
  uint64_t size = 0;
  bool is_folder = false;
  bool locked = false;  // not to be written to
  bool visible = true;  // the name doesn't begin with a dot
  uint32_t type = kNoCode;
  uint32_t creator = kNoCode;
};
FileInfo GetFileInfo(const FilePath& path);
void SetFileInfo(const FilePath& path, const FileInfo& info);  // `modified` and `locked`; the rest can't be set

uint64_t GetFreeSpace(const FilePath& path);  // for this user, on the volume that holds the path

enum class StandardFolder { kApplicationData, kProgramFiles, kCommonFiles, kDocuments, kPictures };
DirectoryPath GetStandardFolder(StandardFolder folder);  // empty when the system has none

DirectoryPath GetTemporaryFolder();  // made when missing; the current folder when that fails
// A folder of our own in the temporary one, which nobody else can read. Without `create` a missing one is the empty
// path.
DirectoryPath GetAppTempFolder(std::string_view name, bool create = true);

DirectoryPath GetCurrentDirectory();  // empty when it has been removed

// Makes a folder the current one for the length of a scope. That holds for the whole process, the editor included.
class StCurrentDirectory {
 public:
  explicit StCurrentDirectory(const DirectoryPath& folder);
  ~StCurrentDirectory();
  StCurrentDirectory(const StCurrentDirectory&) = delete;
  StCurrentDirectory& operator=(const StCurrentDirectory&) = delete;

 private:
  DirectoryPath before_;
};
