#include "host/earlier_results.h"

#include <sys/xattr.h>

#include <array>
#include <charconv>
#include <cstdint>
#include <optional>
#include <string>
#include <string_view>

#include "host/file_bytes.h"
#include "platform/file_tree.h"
#include "platform/text/text_bytes.h"

namespace fs = std::filesystem;

namespace {

constexpr char kAttribute[] = "user.trimwell";

struct Note {
  int64_t written;  // the file's time of change, in nanoseconds
  uint64_t source;
};

// FNV-1a. The path itself would tell about its user wherever the file is copied to.
uint64_t NumberSource(const fs::path& source) {
  const fs::path path = fs::weakly_canonical(source);
  uint64_t hash = 0xCBF29CE484222325;
  for (const char c : path.native()) hash = (hash ^ uint8_t(c)) * 0x100000001B3;
  return hash;
}

std::optional<Note> ReadNote(const fs::path& file) {
  std::array<char, 64> text;
  const ssize_t length = getxattr(file.c_str(), kAttribute, text.data(), text.size());
  if (length < 0) return std::nullopt;
  Note note = {};
  const char* const end = text.data() + length;
  const char* const blank = std::from_chars(text.data(), end, note.written).ptr;
  if (blank != end) std::from_chars(blank + 1, end, note.source);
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
  const Bytes bytes = ReadFile(file);
  return IsOurPNG(bytes) || IsOurJPEG(bytes);
} catch (const Failure&) {  // it ends too early
  return false;
}

}  // namespace

void MarkAsResult(const fs::path& file, const fs::path& source) try {
  const std::string text =
      std::to_string(platform::GetEntryInfo(file).modified_nanoseconds) + ' ' + std::to_string(NumberSource(source));
  setxattr(file.c_str(), kAttribute, text.data(), text.size(), 0);
} catch (const std::exception&) {  // the file is written all the same
}

bool IsEarlierResult(const fs::path& file) {
  if (const auto note = ReadNote(file)) return note->written == platform::GetEntryInfo(file).modified_nanoseconds;
  return file.extension() == ".xmp" ? HoldsOurNotes(file) : IsOurPicture(file);
}

bool IsResultOfOther(const fs::path& file, const fs::path& source) {
  const auto note = ReadNote(file);
  return note && note->source != NumberSource(source);
}

bool HoldsOurNotes(const fs::path& file) {
  // Others break the line after the packet's head, and name themselves in the element.
  constexpr std::string_view kBeginning =
      "<?xpacket begin=\"\xEF\xBB\xBF\" id=\"W5M0MpCehiHzreSzNTczkc9d\"?><x:xmpmeta xmlns:x=\"adobe:ns:meta/\">";
  return platform::AsText(ReadFile(file, kBeginning.size())) == kBeginning;
}
