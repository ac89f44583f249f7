#pragma once

#include <cstdint>
#include <span>
#include <string>
#include <string_view>
#include <vector>

#include "foundation/files/file_type_filter.h"
#include "foundation/text/atom.h"

// The rules of file dialogs that need no window: what their lists of types say, how names get their extensions, and
// which folders they start in. Names are bare and UTF-8.

using FileTypes = std::span<const FileTypeFilter>;

struct FileDialogFilter {
  std::string text;      // "Pictures (*.gif;*.png)"
  std::string patterns;  // "*.gif;*.png"

  friend bool operator==(const FileDialogFilter&, const FileDialogFilter&) = default;
};

// One filter a type, for its first extension alone: new files get that. With `offer_all` for all its extensions, and
// two or more types are followed by one for all of them and one for all files.
std::vector<FileDialogFilter> BuildFilters(FileTypes types, bool offer_all);

// The first type with the name's extension, in any case; -1 when there is none.
int32_t FindTypeIndexForName(FileTypes types, std::string_view name);
// The type's first one; empty when it has none or there is no such type.
std::string GetTypeExtension(FileTypes types, int32_t index);

// What stands before the name's last dot is cut so that the whole is a name of at most kMaxNameLength bytes.
std::string ReplaceExtension(std::string_view name, std::string_view extension);
// The name with the type's extension, if that has one. It takes the place of any type's; other words behind a dot
// belong to the name, as in "jan.meier".
std::string FollowType(std::string_view name, FileTypes types, int32_t index);
// What a save dialog shows at first: a legal name, "untitled" for none.
std::string MakeProposedName(std::string_view name, FileTypes types, int32_t index);
// The same for a name that the user has typed, in which each of the type's extensions may stay.
std::string CompleteName(std::string_view name, FileTypes types, int32_t index);
bool IsPathTooLong(const DirectoryPath& folder, std::string_view name);

// Dialogs with the same four-character key start where the last of them ended, also in the next run. 0 is 'dflt'.
Atom MakeSaveDirKey(uint32_t key);
void RememberFolder(uint32_t key, const DirectoryPath& folder);
DirectoryPath GetRememberedFolder(uint32_t key);  // the user's documents when there is none, or it is gone
DirectoryPath GetLastDialogFolder();              // of either of these two, whatever the key
