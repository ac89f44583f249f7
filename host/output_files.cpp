#include "host/output_files.h"

#include <sys/stat.h>

#include <algorithm>
#include <clocale>
#include <cwctype>
#include <functional>

#include "host/earlier_results.h"
#include "host/file_bytes.h"
#include "platform/file_tree.h"
#include "platform/text/ascii.h"
#include "platform/text/encodings.h"
#include "platform/text/text_cutting.h"

namespace fs = std::filesystem;

namespace {

// What another program, or the user with it, notes about a picture. Our own notes would be in the way of the next
// export.
bool HoldsForeignNotes(const fs::path& file) { return file.extension() == ".xmp" && !HoldsOurNotes(file); }

// Whether the name that a save gives leads through a link. The links to its folder are the user's choice.
bool LeadsThroughLink(fs::path target, const fs::path& name) {
  for (const fs::path& part : name) {
    if (part == "..") continue;
    if (fs::is_symlink(target)) return true;
    target = target.parent_path();
  }
  return false;
}

// The plug-in fits names for the web and for other systems. One that was typed in full is meant as it is.
fs::path PutTypedName(const fs::path& file, const fs::path& typed, bool has_page) {
  const bool is_named = !typed.empty() && !file.has_parent_path() && (!has_page || IsPageName(file));
  if (!is_named) return file;
  return GetLowerExtension(file) == GetLowerExtension(typed) ? typed : fs::path(typed.stem()) += file.extension();
}

// Alike for all spellings of a place. Disks that ignore case do so in every alphabet, and compare capitals: Greek has
// two small letters for one of them.
std::u16string FoldCase(const fs::path& place) {
  static const locale_t alphabets = newlocale(LC_CTYPE_MASK, "C.UTF-8", nullptr);  // null where it isn't installed
  std::u16string folded = platform::DecodeText(platform::ToLowerASCII(place.native()), platform::kUTF8CodePage);
  if (alphabets != nullptr)
    for (char16_t& unit : folded) unit = char16_t(towupper_l(unit, alphabets));
  return folded;
}

// What names of one file can share: its number, and their letters. Empty when there is none.
std::vector<std::u16string> ListTraits(const fs::path& place) {
  struct stat status;
  if (stat(place.c_str(), &status) != 0) return {};
  const std::string number = std::to_string(status.st_dev) + ' ' + std::to_string(status.st_ino);
  return {std::u16string(number.begin(), number.end()), FoldCase(place)};
}

// Disks that ignore case may number a file anew for each spelling of its path. Shares may tell the number that a file
// had before another machine replaced it, which can be the next file's by now. Size and time tell others apart.
bool AreSameFile(const fs::path& a, const fs::path& b) try {
  const platform::EntryInfo info = platform::GetEntryInfo(a), other = platform::GetEntryInfo(b);
  return info.size == other.size && info.modified_nanoseconds == other.modified_nanoseconds &&
         (fs::equivalent(a, b) || FoldCase(a) == FoldCase(b));
} catch (const std::system_error&) {
  return false;
}

Bytes ReadWithPlainLineEnds(const fs::path& file) {
  Bytes bytes = ReadFile(file);
  std::erase(bytes, '\r');
  return bytes;
}

// Where nothing is lost, there is nothing to refuse. Whoever passes pages on may change their line ends, as git does.
bool HoldSameBytes(const fs::path& staged, const fs::path& target) {
  if (!fs::exists(target)) return false;
  if (IsPageName(staged)) return ReadWithPlainLineEnds(staged) == ReadWithPlainLineEnds(target);
  return fs::file_size(staged) == fs::file_size(target) && ReadFile(staged) == ReadFile(target);
}

}  // namespace

std::string GetLowerExtension(const fs::path& file) { return platform::ToLowerASCII(file.extension().native()); }

bool IsPageName(const fs::path& file) {
  const std::string extension = GetLowerExtension(file);
  return extension == ".html" || extension == ".htm";
}

fs::path NameResult(const fs::path& source, std::string_view extension) {
  std::string name(platform::CutExtension(source.filename().native()));
  std::ranges::replace(name, ' ', '-');
  return name.append(extension);
}

void FileSet::Add(const fs::path& file) {
  std::error_code ignored;
  const fs::path place = fs::canonical(file, ignored);
  for (const std::u16string& trait : ListTraits(place)) places_.emplace(trait, place.native());
}

bool FileSet::Contains(const fs::path& file) const {
  std::error_code ignored;
  const fs::path place = fs::canonical(file, ignored);
  return std::ranges::any_of(ListTraits(place), [&](const std::u16string& trait) {
    const auto [first, last] = places_.equal_range(trait);
    return std::any_of(first, last, [&](const auto& alike) { return AreSameFile(alike.second, place); });
  });
}

void OutputFiles::AddSources(const std::vector<fs::path>& sources) {
  for (const fs::path& source : sources) sources_.Add(source);
}

std::string OutputFiles::FindReasonToStay(const fs::path& target, bool is_behind_link, const SaveRules& rules) const {
  const std::string elsewhere = ": choose another name or folder with --out";
  if (target == rules.reserved_file)
    return " is recorded as the result of another source: choose another name with --out";
  for (const fs::path& follower : rules.followers) {
    const fs::path next = target.parent_path() / NameResult(follower, target.extension().native());
    if (IsSource(next))
      return " can't be saved there: the next pictures go to the same folder, and would replace the source " +
             next.string() + ": choose another folder with --out";
  }
  std::error_code error;
  if (!fs::exists(target, error)) return fs::is_symlink(target) ? " is a link that leads nowhere" + elsewhere : "";
  if (!fs::is_regular_file(target)) return "";  // the move says what is wrong
  if (HoldsForeignNotes(target))
    return " holds what another program notes about a picture and would be replaced" + elsewhere;
  if (IsSource(target)) return " is a source and would be replaced" + elsewhere;
  if (IsResult(target)) return " was already written for another document" + elsewhere;
  if (rules.is_place_named && !is_behind_link) return "";
  if (IsEarlierResult(target, rules.is_place_named)) return "";
  return is_behind_link ? " lies behind a link and isn't known as an earlier result" + elsewhere
                        : " isn't known as an earlier result, or was edited since: use --out to replace it, or to "
                          "choose another place";
}

void OutputFiles::RequireMayWrite(const fs::path& target, const SaveRules& rules) const {
  const std::string reason = FindReasonToStay(target, fs::is_symlink(target), rules);
  if (!reason.empty()) throw Failure(target.string() + reason);
}

std::vector<WrittenFile> OutputFiles::Accept(StagingFolder& staging, const fs::path& folder, const SaveRules& rules) {
  // It can take long, and others may change meanwhile what is looked at below.
  if (tidied_folders_.insert(folder).second) staging.RemoveAbandonedNeighbours();
  std::vector<FileMove> moves;
  std::vector<WrittenFile> written;
  std::vector<fs::path> files = staging.ListFiles();
  // Last, since somebody may read the folder meanwhile: a page never names an image that isn't there yet.
  const bool has_page = std::stable_partition(files.begin(), files.end(), std::not_fn(IsPageName)) != files.end();
  for (const fs::path& file : files) {
    const fs::path name = PutTypedName(file, rules.typed_name, has_page), staged = staging.path() / file;
    const fs::path target = (folder / name).lexically_normal();
    if (*file.begin() == ".." && !rules.is_image_folder_chosen)
      throw Failure(target.string() + " lies outside " + folder.string() +
                    ": the image folder of the output settings leads there; choose another one with --image-folder");
    const std::string reason = FindReasonToStay(target, LeadsThroughLink(target, name), rules);
    if (!reason.empty() && !HoldSameBytes(staged, target)) throw Failure(target.string() + reason);
    moves.push_back({staged, FollowLink(target), !IsSource(target)});
    written.push_back({target, fs::file_size(staged), fs::exists(target) && !IsResult(target)});
  }
  MoveFiles(staging, moves);
  for (const WrittenFile& file : written) written_.Add(file.path);
  return written;
}
