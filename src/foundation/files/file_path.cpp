#include "foundation/files/file_path.h"

#include <filesystem>

#include "foundation/file_exceptions.h"
#include "foundation/text/native_text.h"
#include "foundation/text/text_comparison.h"
#include "foundation/text/text_editing.h"

using NanoTrellis::UnicodeString;

namespace {

void RequireName(std::string_view name) {
  bool leads_elsewhere = name.empty() || name == "." || name == "..";
  if (leads_elsewhere || name.find_first_of(std::string_view("/\0", 2)) != name.npos) {
    throw IllegalNameException(UnicodeStringFromNative(name));
  }
}

// The absolute text of a folder. The parts are resolved as they are spelled: ".." takes the last one away.
std::string MakeFolderText(std::string_view text) {
  if (text.find('\0') != text.npos)
    throw IllegalNameException(UnicodeStringFromNative(text.substr(0, text.find('\0'))));
  std::string full(text);
  if (!text.starts_with('/')) {
    full =
        WithFileErrors(FileUse::kReading, text, [] { return std::filesystem::current_path().string(); }) + '/' + full;
  }
  std::string result = "/";
  for (size_t start = 0; start < full.size();) {
    size_t end = std::min(full.find('/', start), full.size());
    std::string_view part = std::string_view(full).substr(start, end - start);
    if (part == "..") {
      if (result.size() > 1) result.erase(result.rfind('/', result.size() - 2) + 1);
    } else if (!part.empty() && part != ".") {
      result.append(part) += '/';
    }
    start = end + 1;
  }
  return result;
}

}  // namespace

FilePath::FilePath(const DirectoryPath& folder, std::string_view name) : text_(folder.GetText()) {
  NanoTrellis::Require(!folder.IsEmpty());
  RequireName(name);
  text_ += name;
}

std::string FilePath::GetEntryText() const {
  return IsFolder() && !IsRoot() ? text_.substr(0, text_.size() - 1) : text_;
}

UnicodeString FilePath::GetUnicodePath() const { return UnicodeStringFromNative(GetEntryText()); }

std::string FilePath::GetName() const {
  std::string entry = GetEntryText();
  return entry.substr(entry.rfind('/') + 1);
}

std::string FilePath::GetExtension() const {
  std::string name = GetName();
  size_t dot = name.rfind('.');
  if (dot == 0 || dot == name.npos) return {};
  return WStringToNativeString(ToLowerString(NativeToWString(std::string_view(name).substr(dot + 1))));
}

void FilePath::SetName(std::string_view name) {
  DirectoryPath parent = GetParentDirectory();
  *this = IsFolder() ? DirectoryPath(parent, name) : FilePath(parent, name);
}

DirectoryPath FilePath::GetParentDirectory() const {
  if (IsEmpty() || IsRoot()) throw MiscDiskException();
  std::string entry = GetEntryText();
  return DirectoryPath(entry.substr(0, entry.rfind('/') + 1));
}

bool FilePath::LessIgnoringCase(const FilePath& a, const FilePath& b) {
  return LessIgnoreCase(NativeToWString(a.text_), NativeToWString(b.text_));
}

DirectoryPath::DirectoryPath(const DirectoryPath& folder, std::string_view name)
    : FilePath(FilePath(folder, name).GetText() + '/') {}

FilePath MakeAbsoluteFilePath(std::string_view text) {
  if (text.empty()) return {};
  std::string result = MakeFolderText(text);
  if (result.size() > 1) result.pop_back();
  return FilePath(std::move(result));
}

DirectoryPath MakeDirectoryPath(std::string_view text) {
  return text.empty() ? DirectoryPath() : DirectoryPath(MakeFolderText(text));
}

FilePath MakeFilePath(std::string_view text) {
  FilePath path = MakeAbsoluteFilePath(text);
  std::error_code error;
  std::filesystem::file_status status = std::filesystem::status(path.GetText(), error);
  bool is_folder = std::filesystem::exists(status) ? std::filesystem::is_directory(status) : text.ends_with('/');
  return is_folder ? MakeDirectoryPath(text) : path;
}
