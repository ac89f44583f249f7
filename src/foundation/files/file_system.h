#pragma once

#include <chrono>
#include <cstdint>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "foundation/file_exceptions.h"
#include "foundation/files/file_path.h"
#include "foundation/streams/file_port.h"

// What is done with files and folders beyond reading and writing them. Failures are file exceptions that name the path.
// Links are followed, except by DeleteFile.

bool Exists(const FilePath& path);  // false for the empty path

// The entry of that name, a folder or a file; letter case counts. FileNotFoundException when there is none.
FilePath FindEntry(const DirectoryPath& folder, std::string_view name);
bool ContainsEntry(const DirectoryPath& folder, std::string_view name);
std::vector<std::string> ListFolder(const DirectoryPath& folder);  // names, sorted

std::unique_ptr<FilePort> OpenPort(const FilePath& path, FileUse use);
std::vector<uint8_t> ReadWholeFile(const FilePath& path);

// A name that is taken raises DuplicateNameException, a missing parent FileNotFoundException.
DirectoryPath CreateFolder(const DirectoryPath& parent, std::string_view name);
FilePath CreateEmptyFile(const DirectoryPath& folder, std::string_view name);
void DeleteFile(const FilePath& path);

void CopyFileTo(const FilePath& destination, const FilePath& source);  // replaces the destination
// Copies a folder's files, not its folders. Files that exist at the destination stay as they are; false when another
// one couldn't be copied.
bool CopyFilesTo(const DirectoryPath& destination, const DirectoryPath& source);

struct FileInfo {
  std::chrono::system_clock::time_point created;
  std::chrono::system_clock::time_point modified;
  uint64_t size = 0;
  bool is_folder = false;
  bool locked = false;  // not to be written to
};
FileInfo GetFileInfo(const FilePath& path);

uint64_t GetFreeSpace(const FilePath& path);  // for this user, on the volume that holds the path

// A folder of our own in the system's temporary folder, made on demand; nobody else can read it.
DirectoryPath GetAppTempFolder(std::string_view name);
