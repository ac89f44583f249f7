#pragma once

#include <compare>
#include <string>
#include <string_view>

#include "foundation/text/unicode_string.h"

class DirectoryPath;

// The absolute path of a file or a folder, or the empty path, which stands for none. The text is UTF-8 without "." and
// ".." parts and doubled separators; a folder's ends with the separator, a file's doesn't. Names that differ in letter
// case are two names. Only MakeFilePath asks the disk.
class FilePath {
 public:
  FilePath() = default;
  // An entry of a folder. A name that would lead elsewhere ("..", "a/b") or nowhere raises IllegalNameException.
  FilePath(const DirectoryPath& folder, std::string_view name);

  bool IsEmpty() const { return text_.empty(); }
  bool IsFolder() const { return text_.ends_with('/'); }
  bool IsRoot() const { return text_ == "/"; }

  const std::string& GetText() const { return text_; }
  std::string GetEntryText() const;                   // a folder's without the last separator, except for the root
  NanoTrellis::UnicodeString GetUnicodePath() const;  // likewise

  std::string GetName() const;       // empty for the root and the empty path
  std::string GetExtension() const;  // in lower case, without the dot; ".profile" has none
  void SetName(std::string_view name);
  DirectoryPath GetParentDirectory() const;  // of the root or the empty path: MiscDiskException

  static bool LessIgnoringCase(const FilePath& a, const FilePath& b);  // the order of lists that people read

  friend bool operator==(const FilePath&, const FilePath&) = default;
  friend std::strong_ordering operator<=>(const FilePath&, const FilePath&) = default;

 protected:
  explicit FilePath(std::string text) : text_(std::move(text)) {}

 private:
  friend FilePath MakeAbsoluteFilePath(std::string_view text);

  std::string text_;
};

class DirectoryPath : public FilePath {
 public:
  DirectoryPath() = default;
  DirectoryPath(const DirectoryPath& folder, std::string_view name);

 private:
  friend class FilePath;
  friend DirectoryPath MakeDirectoryPath(std::string_view text);

  explicit DirectoryPath(std::string text) : FilePath(std::move(text)) {}
};

// Paths from texts; what doesn't begin with "/" starts at the current folder, and an empty text gives the empty path.
FilePath MakeAbsoluteFilePath(std::string_view text);
DirectoryPath MakeDirectoryPath(std::string_view text);
// A folder when the disk has one there, or, when it has nothing there, when the text ends with "/".
FilePath MakeFilePath(std::string_view text);
inline FilePath MakeFilePath(const NanoTrellis::UnicodeString& text) { return MakeFilePath(text.UTF8()); }
