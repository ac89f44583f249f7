#include "host/output_files.h"

#include <sys/stat.h>

#include <algorithm>
#include <fstream>

#include "host/file_bytes.h"
#include "platform/text/ascii.h"

namespace fs = std::filesystem;

namespace {

std::string GetLowerName(const fs::path& file) { return platform::ToLowerASCII(file.filename().native()); }

// What another program, or the user with it, notes about a picture. Our own notes would be in the way of the next
// export: they begin like this. Others break the line after the packet's head, and name themselves in the element.
bool HoldsForeignNotes(const fs::path& file) {
  constexpr std::string_view kBeginning =
      "<?xpacket begin=\"\xEF\xBB\xBF\" id=\"W5M0MpCehiHzreSzNTczkc9d\"?><x:xmpmeta xmlns:x=\"adobe:ns:meta/\">";
  std::error_code none;
  if (file.extension() != ".xmp" || !fs::exists(file, none)) return false;
  std::string beginning(kBeginning.size(), '\0');
  std::ifstream(file, std::ios::binary).read(beginning.data(), std::streamsize(beginning.size()));
  return beginning != kBeginning;
}

// The plug-in fits names for the web and for other systems. One that was typed in full is meant as it is.
fs::path PutTypedName(const fs::path& file, const fs::path& typed, bool has_page) {
  const bool is_named = !typed.empty() && !file.has_parent_path() && (!has_page || IsPageName(file));
  if (!is_named) return file;
  return GetLowerExtension(file) == GetLowerExtension(typed) ? typed : fs::path(typed.stem()) += file.extension();
}

}  // namespace

std::string GetLowerExtension(const fs::path& file) { return platform::ToLowerASCII(file.extension().native()); }

bool IsPageName(const fs::path& file) {
  const std::string extension = GetLowerExtension(file);
  return extension == ".html" || extension == ".htm";
}

void FileSet::Add(const fs::path& file) {
  struct stat status;
  if (stat(file.c_str(), &status) != 0) return;
  if (ids_.insert({status.st_dev, status.st_ino}).second) paths_.emplace(GetLowerName(file), file);
}

bool FileSet::Contains(const fs::path& file) const {
  struct stat status;
  if (stat(file.c_str(), &status) != 0) return false;
  if (ids_.contains({status.st_dev, status.st_ino})) return true;
  const auto [first, last] = paths_.equal_range(GetLowerName(file));
  std::error_code error;
  return std::any_of(first, last, [&](const auto& known) { return fs::equivalent(known.second, file, error); });
}

void OutputFiles::AddSources(const std::vector<fs::path>& sources) {
  for (const fs::path& source : sources) sources_.Add(source);
}

void OutputFiles::RequireMayReplace(const fs::path& target) const {
  const bool holds_notes = HoldsForeignNotes(target);
  if (!holds_notes && !IsSource(target)) return;
  throw Failure(target.string() + (holds_notes ? " holds what another program notes about a picture" : " is a source") +
                " and would be replaced: choose another name or folder with --out");
}

void OutputFiles::Check(const fs::path& staged, const fs::path& target) const {
  const bool must_stay = IsSource(target) || HoldsForeignNotes(target) || written_.Contains(target);
  if (!must_stay || ReadFile(staged) == ReadFile(target)) return;
  RequireMayReplace(target);
  throw Failure(target.string() + " was already written for another document: choose another folder with --out");
}

std::vector<WrittenFile> OutputFiles::Accept(StagingFolder& staging, const fs::path& folder,
                                             bool is_image_folder_chosen, const fs::path& typed_name) {
  std::vector<FileMove> moves;
  std::vector<WrittenFile> written;
  const std::vector<fs::path> files = staging.ListFiles();
  const bool has_page = std::ranges::any_of(files, IsPageName);
  for (const fs::path& file : files) {
    const fs::path name = PutTypedName(file, typed_name, has_page);
    const FileMove& move = moves.emplace_back(staging.path() / file, (folder / name).lexically_normal());
    if (*file.begin() == ".." && !is_image_folder_chosen)
      throw Failure(move.target.string() + " lies outside " + folder.string() +
                    ": the image folder of the output settings leads there; choose another one with --image-folder");
    Check(move.staged, move.target);
    written.push_back({move.target, fs::file_size(move.staged), fs::exists(move.target)});
  }
  if (tidied_folders_.insert(folder).second) RemoveAbandonedStagingFolders(folder);
  MoveFiles(staging, moves);
  for (const WrittenFile& file : written) written_.Add(file.path);
  return written;
}
