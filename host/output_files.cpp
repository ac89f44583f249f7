#include "host/output_files.h"

#include <sys/stat.h>

#include <algorithm>
#include <fstream>

#include "host/file_bytes.h"
#include "platform/text/ascii.h"

namespace fs = std::filesystem;

namespace {

constexpr std::string_view kNotesExtension = ".xmp";

std::string GetLowerName(const fs::path& file) { return platform::ToLowerASCII(file.filename().native()); }

// Our own notes would be in the way of the next export: they begin like this. Others break the line after the packet's
// head, and name themselves in the element.
bool IsWrittenByUs(const fs::path& notes) {
  constexpr std::string_view kBeginning =
      "<?xpacket begin=\"\xEF\xBB\xBF\" id=\"W5M0MpCehiHzreSzNTczkc9d\"?><x:xmpmeta xmlns:x=\"adobe:ns:meta/\">";
  std::string beginning(kBeginning.size(), '\0');
  std::ifstream(notes, std::ios::binary).read(beginning.data(), std::streamsize(beginning.size()));
  return beginning == kBeginning;
}

}  // namespace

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
  for (const fs::path& source : sources) {
    sources_.Add(source);
    for (fs::path notes : {fs::path(source).replace_extension(), source})
      if (fs::exists(notes += kNotesExtension) && !IsWrittenByUs(notes)) sources_.Add(notes);
  }
}

void OutputFiles::RequireNoSource(const fs::path& target) const {
  if (!IsSource(target)) return;
  const bool holds_notes = target.extension() == kNotesExtension;
  throw Failure(target.string() + (holds_notes ? " holds what another program notes about a source" : " is a source") +
                " and would be replaced: choose another name or folder with --out");
}

void OutputFiles::Check(const fs::path& staged, const fs::path& target) const {
  const bool must_stay = IsSource(target) || written_.Contains(target);
  if (!must_stay || ReadFile(staged) == ReadFile(target)) return;
  RequireNoSource(target);
  throw Failure(target.string() + " was already written for another document: choose another folder with --out");
}

std::vector<WrittenFile> OutputFiles::Accept(StagingFolder& staging, const fs::path& folder,
                                             bool is_image_folder_chosen) {
  std::vector<FileMove> moves;
  std::vector<WrittenFile> written;
  for (const fs::path& file : staging.ListFiles()) {
    const FileMove& move = moves.emplace_back(staging.path() / file, (folder / file).lexically_normal());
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
