#pragma once

#include <cstddef>
#include <cstdint>
#include <span>
#include <string>
#include <string_view>
#include <vector>

// An EXIF block holds directories of fields. The first one describes the picture file; its entries with these numbers
// lead to the others.
enum class ExifDirectory : uint16_t { kImage = 0, kCamera = 0x8769, kGPS = 0x8825 };

enum class ExifType : uint16_t {
  kByte = 1,
  kASCII = 2,
  kShort = 3,
  kLong = 4,
  kRational = 5,
  kSByte = 6,
  kUndefined = 7,
  kSShort = 8,
  kSLong = 9,
  kSRational = 10,
  kFloat = 11,
  kDouble = 12,
};

size_t GetExifTypeSize(ExifType type);  // bytes of one value; 0 for a type that doesn't exist

enum class ExifForm {
  kSingle,      // one text; a run of bytes is written as one digit each: "2200"
  kList,        // a text for each value
  kCharacters,  // one text, whose characters are the bytes
};

struct ExifTag {
  uint16_t number;
  std::string_view name;  // which its XMP property has, too
  ExifType type;
  ExifForm form = ExifForm::kSingle;
};

inline constexpr uint16_t kMakerNoteTag = 0x927C;
inline constexpr uint16_t kUserCommentTag = 0x9286;

std::span<const ExifTag> GetExifTags(ExifDirectory directory);
const ExifTag* FindExifTag(ExifDirectory directory, uint16_t number);  // null for one that we don't know

// What stands in a block, as texts: whole numbers, fractions such as "1/125", or the text itself.
struct ExifField {
  ExifDirectory directory;
  const ExifTag* tag;
  std::vector<std::string> texts;

  friend bool operator==(const ExifField&, const ExifField&) = default;
};
