#include "host/earlier_results.h"

#include <sys/xattr.h>

#include <cerrno>
#include <cstdint>
#include <optional>
#include <sstream>
#include <string>
#include <string_view>

#include "host/file_bytes.h"
#include "host/text_hash.h"
#include "platform/text/text_bytes.h"

namespace fs = std::filesystem;

namespace {

constexpr char kAttribute[] = "user.trimwell";

// Hashes, and 0 for what there is none of.
struct Source {
  uint64_t way = 0;              // from the result, as the user names both: a link may lead to another picture each day
  uint64_t state = 0;            // its size and time of change, which stay when it is moved
  uint64_t temporary_name = 0;   // its own name, if it lies below the folder for temporary files
  uint64_t temporary_entry = 0;  // the name in that folder which leads to it
};

struct Note {
  uint64_t bytes = 0;  // of the result
  Source source;
};

uint64_t HashName(const fs::path& name) { return HashText(name.native()); }

fs::path MakePlainPath(const fs::path& path) { return fs::absolute(path).lexically_normal(); }

Source Describe(const fs::path& source, const fs::path& result) {
  if (source.empty()) return {};  // the document has no file
  std::error_code error;          // it may be gone by now
  const auto time = fs::last_write_time(source, error).time_since_epoch().count();
  Source description = {.way = HashName(MakePlainPath(source).lexically_relative(MakePlainPath(result).parent_path())),
                        .state = HashText(std::to_string(fs::file_size(source, error)) + ' ' + std::to_string(time))};
  const fs::path temporary = fs::weakly_canonical(fs::temp_directory_path(error), error);
  const fs::path below = fs::weakly_canonical(source, error).lexically_relative(temporary);
  if (!below.empty() && *below.begin() != "..") {
    description.temporary_name = HashName(below.filename());
    description.temporary_entry = HashName(*below.begin());
  }
  return description;
}

// Scripts work in a fresh folder each time, and remove it.
bool HasTakenOver(const Source& own, const Source& former) {
  if (own.temporary_name == 0 || own.temporary_name != former.temporary_name) return false;
  std::error_code error;
  fs::directory_iterator entry(fs::temp_directory_path(error), error);
  for (; !error && entry != fs::directory_iterator(); entry.increment(error))
    if (HashName(entry->path().filename()) == former.temporary_entry) return false;
  return !error;
}

uint64_t HashFile(const fs::path& file) { return HashText(platform::AsText(ReadFile(file))); }

std::optional<Note> ReadNote(const fs::path& file) {
  std::string text(4096, 0);
  const ssize_t length = getxattr(file.c_str(), kAttribute, text.data(), text.size());
  if (length < 0) return std::nullopt;
  std::istringstream words(text.substr(0, size_t(length)));
  Note note;
  Source& source = note.source;
  words >> note.bytes >> source.way >> source.state >> source.temporary_name >> source.temporary_entry;
  return note;
}

bool CanKeepNote(const fs::path& file) {
  return getxattr(file.c_str(), kAttribute, nullptr, 0) >= 0 || errno != ENOTSUP;
}

// Ours name us behind JFIF or EXIF, and hold both quantization tables in one segment. Programs that write such a
// picture anew may keep the name, but hardly any the segment.
bool IsOurJPEG(std::span<const uint8_t> bytes) {
  constexpr uint16_t kStart = 0xFFD8, kSettings = 0xFFEC, kTables = 0xFFDB;
  constexpr size_t kTwoTables = 130;
  BigEndianReader file(bytes);
  if (file.Get16() != kStart) return false;
  for (int number = 0;; ++number) {
    const uint16_t marker = file.Get16();
    const std::span<const uint8_t> content = file.GetBytes(size_t(file.Get16()) - 2);
    const bool names_us = marker == kSettings && platform::AsText(content).starts_with("Copse");
    if (number == 1 && !names_us) return false;
    if (marker == kTables) return number > 1 && content.size() == kTwoTables;
  }
}

// Ours begin with the picture's size and our name. Others put the name at the end.
bool IsOurPNG(std::span<const uint8_t> bytes) {
  constexpr size_t kBeginning = 128;
  const std::string_view text = platform::AsText(bytes).substr(0, kBeginning);
  return text.starts_with("\x89PNG") && text.find("Orvane Coppice") != text.npos;
}

}  // namespace

std::string MakeResultNote(const fs::path& file, const fs::path& place, const fs::path& source) {
  const Source from = Describe(source, place);
  std::ostringstream words;
  words << HashFile(file) << ' ' << from.way << ' ' << from.state << ' ' << from.temporary_name << ' '
        << from.temporary_entry;
  return words.str();
}

void PutNote(const fs::path& file, const std::string& note) {
  setxattr(file.c_str(), kAttribute, note.data(), note.size(), 0);
}

bool BeginsAsOurPicture(const fs::path& file) try {
  constexpr uint64_t kMost = 1 << 20;  // all that stands before the pixels
  const Bytes bytes = ReadFile(file, kMost);
  return IsOurPNG(bytes) || IsOurJPEG(bytes);
} catch (const Failure&) {  // it ends too early
  return false;
}

bool IsEarlierResult(const fs::path& file, bool is_place_named) {
  if (const auto note = ReadNote(file)) return note->bytes == HashFile(file);
  if (!is_place_named && CanKeepNote(file)) return false;
  return file.extension() == ".xmp" ? HoldsOurNotes(file) : BeginsAsOurPicture(file);
}

bool IsResultOfOther(const fs::path& file, const fs::path& source) {
  const auto note = ReadNote(file);
  if (!note) return false;
  const Source own = Describe(source, file), &other = note->source;
  return own.way != other.way && own.state != other.state && !HasTakenOver(own, other);
}

bool HoldsOurNotes(const fs::path& file) {
  // Others break the line after the packet's head, and name themselves in the element.
  constexpr std::string_view kBeginning =
      "<?xpacket begin=\"\xEF\xBB\xBF\" id=\"W5M0MpCehiHzreSzNTczkc9d\"?><x:xmpmeta xmlns:x=\"adobe:ns:meta/\">";
  return platform::AsText(ReadFile(file, kBeginning.size())) == kBeginning;
}
