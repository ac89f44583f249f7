#include "host/earlier_results.h"

#include <sys/xattr.h>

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

// Paths would tell about their user wherever a result is copied to.
struct Source {
  uint64_t path = 0;           // as the user names it: a link may lead to another picture each day
  uint64_t state = 0;          // its size and time of change, which stay when it is moved
  std::string temporary_name;  // below the folder for temporary files, if it lies there
};

struct Note {
  uint64_t bytes = 0;  // of the result
  Source source;
};

Source Describe(const fs::path& source) {
  std::error_code error;  // it may be gone by now
  const auto time = fs::last_write_time(source, error).time_since_epoch().count();
  const fs::path temporary = fs::weakly_canonical(fs::temp_directory_path(error), error);
  const std::string below = fs::weakly_canonical(source, error).lexically_relative(temporary);
  return {.path = HashText(fs::absolute(source).lexically_normal().native()),
          .state = HashText(std::to_string(fs::file_size(source, error)) + ' ' + std::to_string(time)),
          .temporary_name = below.starts_with("..") ? "" : below};
}

// Scripts work in a fresh folder each time, and remove it.
bool HasTakenOver(const std::string& name, const std::string& former) {
  std::error_code error;
  return !name.empty() && !former.empty() && fs::path(name).filename() == fs::path(former).filename() &&
         !fs::exists(fs::temp_directory_path(error) / former, error);
}

uint64_t HashFile(const fs::path& file) { return HashText(platform::AsText(ReadFile(file))); }

std::optional<Note> ReadNote(const fs::path& file) {
  std::string text(4096, 0);
  const ssize_t length = getxattr(file.c_str(), kAttribute, text.data(), text.size());
  if (length < 0) return std::nullopt;
  std::istringstream words(text.substr(0, size_t(length)));
  Note note;
  words >> note.bytes >> note.source.path >> note.source.state >> std::ws;
  std::getline(words, note.source.temporary_name);
  return note;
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

bool IsOurPicture(const fs::path& file) try {
  constexpr uint64_t kMost = 1 << 20;  // all that stands before the pixels
  const Bytes bytes = ReadFile(file, kMost);
  return IsOurPNG(bytes) || IsOurJPEG(bytes);
} catch (const Failure&) {  // it ends too early
  return false;
}

}  // namespace

void MarkAsResult(const fs::path& file, const fs::path& source) try {
  const Source from = Describe(source);
  std::ostringstream words;
  words << HashFile(file) << ' ' << from.path << ' ' << from.state << ' ' << from.temporary_name;
  const std::string text = words.str();
  setxattr(file.c_str(), kAttribute, text.data(), text.size(), 0);
} catch (const std::exception&) {  // the file is written all the same
}

bool IsEarlierResult(const fs::path& file) {
  if (const auto note = ReadNote(file)) return note->bytes == HashFile(file);
  return file.extension() == ".xmp" ? HoldsOurNotes(file) : IsOurPicture(file);
}

bool IsResultOfOther(const fs::path& file, const fs::path& source) {
  const auto note = ReadNote(file);
  if (!note) return false;
  const Source own = Describe(source), &other = note->source;
  return own.path != other.path && own.state != other.state && !HasTakenOver(own.temporary_name, other.temporary_name);
}

bool HoldsOurNotes(const fs::path& file) {
  // Others break the line after the packet's head, and name themselves in the element.
  constexpr std::string_view kBeginning =
      "<?xpacket begin=\"\xEF\xBB\xBF\" id=\"W5M0MpCehiHzreSzNTczkc9d\"?><x:xmpmeta xmlns:x=\"adobe:ns:meta/\">";
  return platform::AsText(ReadFile(file, kBeginning.size())) == kBeginning;
}
