#include "host/earlier_results.h"

#include <sys/xattr.h>

#include <algorithm>
#include <cerrno>
#include <cstdint>
#include <optional>
#include <string>
#include <string_view>

#include "host/file_bytes.h"
#include "host/text_hash.h"
#include "platform/text/text_bytes.h"

namespace fs = std::filesystem;

namespace {

constexpr char kAttribute[] = "user.trimwell";

std::string HashFile(const fs::path& file) { return std::to_string(HashText(platform::AsText(ReadFile(file)))); }

// Empty where there is none. Disks that keep none refuse the question, each with an error of its own.
std::optional<std::string> ReadNote(const fs::path& file) {
  std::string note(128, 0);
  const ssize_t length = getxattr(file.c_str(), kAttribute, note.data(), note.size());
  if (length < 0 && errno != ENODATA) return std::nullopt;
  note.resize(size_t(std::max<ssize_t>(length, 0)));
  return note.substr(0, note.find(' '));  // older notes say more
}

// Ours name us behind JFIF or EXIF, and hold both quantization tables in one segment. Programs that write such a
// picture anew may keep the name, but hardly any the segment. Captions are put before the name.
bool IsOurJPEG(std::span<const uint8_t> bytes, bool may_have_captions) {
  constexpr uint16_t kStart = 0xFFD8, kSettings = 0xFFEC, kTables = 0xFFDB;
  constexpr size_t kTwoTables = 130;
  BigEndianReader file(bytes);
  if (file.Get16() != kStart) return false;
  bool names_us = false;
  for (int number = 0;; ++number) {
    const uint16_t marker = file.Get16();
    const std::span<const uint8_t> content = file.GetBytes(size_t(file.Get16()) - 2);
    if (marker == kTables) return names_us && content.size() == kTwoTables;
    if (marker == kSettings && (number == 1 || may_have_captions))
      names_us = platform::AsText(content).starts_with("Copse");
  }
}

// Ours begin with the picture's size and our name. Others put the name at the end.
bool IsOurPNG(std::span<const uint8_t> bytes) {
  constexpr size_t kBeginning = 128;
  const std::string_view text = platform::AsText(bytes).substr(0, kBeginning);
  return text.starts_with("\x89PNG") && text.find("Orvane Coppice") != text.npos;
}

bool IsOurPicture(const fs::path& file, bool may_have_captions) try {
  constexpr uint64_t kMost = 1 << 20;  // all that stands before the pixels
  const Bytes bytes = ReadFile(file, kMost);
  return IsOurPNG(bytes) || IsOurJPEG(bytes, may_have_captions);
} catch (const Failure&) {  // it ends too early
  return false;
}

}  // namespace

void NoteResult(const fs::path& file) {
  const std::string note = HashFile(file);
  setxattr(file.c_str(), kAttribute, note.data(), note.size(), 0);
}

bool BeginsAsOurPicture(const fs::path& file) { return IsOurPicture(file, true); }

bool IsEarlierResult(const fs::path& file, bool is_place_named) {
  const std::optional<std::string> note = ReadNote(file);
  if (note && !note->empty()) return note == HashFile(file);
  if (note && !is_place_named) return false;
  return file.extension() == ".xmp" ? HoldsOurNotes(file) : IsOurPicture(file, false);
}

bool HoldsOurNotes(const fs::path& file) {
  // Others break the line after the packet's head, and name themselves in the element.
  constexpr std::string_view kBeginning =
      "<?xpacket begin=\"\xEF\xBB\xBF\" id=\"W5M0MpCehiHzreSzNTczkc9d\"?><x:xmpmeta xmlns:x=\"adobe:ns:meta/\">";
  return platform::AsText(ReadFile(file, kBeginning.size())) == kBeginning;
}
