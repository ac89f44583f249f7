#pragma once

#include <cstddef>
#include <cstdint>
#include <optional>
#include <span>
#include <string>
#include <string_view>
#include <vector>

#include "metadata/xmp/xmp_object.h"

// An EXIF block holds directories of fields. The first one describes the picture file; entries with these numbers lead
// to the others.
enum class ExifDirectory : uint16_t { kImage = 0, kCamera = 0x8769, kGPS = 0x8825, kInteroperability = 0xA005 };

inline constexpr size_t kExifEntrySize = 12;
inline constexpr size_t kExifInlineSize = 4;  // values up to this size stand in the entry itself

bool IsIFDPointerTag(uint16_t number);
std::string_view GetExifSchema(ExifDirectory directory);  // of the XMP properties of its fields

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
  kRecord,      // one text for bytes that hold big-endian numbers; see exif_binary.h
};

struct ExifTag {
  uint16_t number;
  std::string_view name;  // which its XMP property has, too
  ExifType type;
  ExifForm form = ExifForm::kSingle;
  XmpForm xmp_form = XmpForm::kText;  // the item of alternatives is the one for every language
};

inline constexpr uint16_t kMakerNoteTag = 0x927C;
inline constexpr uint16_t kUserCommentTag = 0x9286;
inline constexpr uint16_t kCFAPatternTag = 0xA302;
inline constexpr uint16_t kDeviceSettingsTag = 0xA40B;

// Coordinates stand in the GPS directory. The tag before each holds its letter: N, S, E or W.
constexpr bool IsGPSCoordinateTag(int number) { return number == 2 || number == 4 || number == 20 || number == 22; }
constexpr bool IsExifDateTag(const ExifTag& tag) { return tag.name.starts_with("DateTime"); }

std::span<const ExifTag> GetExifTags(ExifDirectory directory);  // without tags of its own: those of the first
// Null for one that we don't know.
const ExifTag* FindExifTag(ExifDirectory directory, uint16_t number);
const ExifTag* FindExifTag(ExifDirectory directory, std::string_view name);

// What stands in a block, as texts: whole numbers, fractions such as "1/125", or the text itself.
struct ExifField {
  ExifDirectory directory;
  const ExifTag* tag;
  std::vector<std::string> texts;
  std::optional<ExifType> own_type = {};  // where it isn't that of the tag

  ExifType GetType() const { return own_type.value_or(tag->type); }

  friend bool operator==(const ExifField&, const ExifField&) = default;
};
