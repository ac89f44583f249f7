#pragma once

#include <filesystem>
#include <functional>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

// What the programs of the family share lies in the folder "Orvane" of the data folders. Nothing here throws, and no
// walk follows a link.
namespace Tanager {

using Path = std::filesystem::path;

Path GetSharedFolder();  // the user's; empty when there is no data folder
std::vector<Path> GetSystemSharedFolders();
Path GetLaunchFolder();

bool FileExists(const Path& path);  // or a folder; a link must lead to one
bool IsFolder(const Path& path);    // a link is none
bool EnsureFolder(const Path& path);
bool RemoveFolder(const Path& path);  // only an empty one
bool DeleteFileIfExists(const Path& path);
bool IsEntryName(std::string_view name);  // it leads to an entry of a folder, and nowhere else

std::optional<std::string> ReadTextFile(const Path& path);    // none unless it is an ordinary file of modest size
bool WriteTextFile(const Path& path, std::string_view text);  // whole, or the old file stays

// What the folder holds, in byte order and without files that were never finished; empty when it can't be read.
std::vector<Path> ListFolder(const Path& folder);
// The entry of that name, else the first that differs only in letter case; empty when there is none.
Path FindEntry(const Path& folder, std::string_view name);

// Reports everything below a folder, a folder before its content. False when a visitor answered false, which ends the
// walk, or when there is no such folder.
using FileFilter = std::function<bool(const Path&)>;
bool ScanFolder(const Path& folder, const FileFilter& on_file, const FileFilter& on_folder = {});

// A shortcut is a symbolic link. It is made as `link` with ".LNK" behind it, in place of an older one.
bool CreateShortcut(const Path& link, const Path& target);
std::optional<Path> ResolveShortcut(const Path& link);  // none when it is no link or its target is gone

}  // namespace Tanager
