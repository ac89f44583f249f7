#include "metadata/exif/exif_from_xmp.h"

#include <algorithm>
#include <charconv>

#include "metadata/fraction_text.h"
#include "metadata/xmp/xmp_namespaces.h"
#include "platform/text/ascii.h"

namespace {

using Texts = std::vector<std::string>;

// Places in the file that the XMP came from, which mean nothing in another one.
constexpr std::string_view kFilePlaces[] = {"StripOffsets", "StripByteCounts", "JPEGInterchangeFormat",
                                            "JPEGInterchangeFormatLength"};

// "2026-12-26T04:31:56+01:00" as "2026:12:26 04:31:56"; what the date leaves open is blank, as EXIF wants it.
std::string MakeExifDate(std::string_view date) {
  date = date.substr(0, date.find_first_of("+-Z", 10));  // without the time zone
  std::string result = "    :  :     :  :  ";
  for (size_t i = 0; i < std::min(date.size(), result.size()); ++i)
    if (platform::IsASCIIDigit(date[i])) result[i] = date[i];
  return result;
}

// "35,41,12N" or "35,41.2N" as degrees, minutes and seconds; nothing for other texts.
Texts MakeCoordinate(std::string_view text) {
  constexpr uint32_t kSteps = 1'000'000;  // a minute's millionth is 2 millimetres
  Texts parts;
  char separator;
  do {
    double number;
    const auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), number, std::chars_format::fixed);
    text.remove_prefix(size_t(end - text.data()));
    if (error != std::errc() || text.empty() || !(number >= 0 && number <= 180)) return {};
    parts.push_back(MakeFractionText(number, kSteps));
    separator = text.front();
    text.remove_prefix(1);
  } while (separator == ',');
  const bool has_letter = std::string_view("NSEW").find(separator) != std::string_view::npos;
  if (!has_letter || !text.empty() || parts.size() < 2 || parts.size() > 3) return {};
  parts.resize(3, "0/1");
  return parts;
}

// The field and the one before it, which holds the letter at the end of the text.
void AddCoordinate(const ExifTag& tag, std::string_view text, std::vector<ExifField>& fields) {
  constexpr std::string_view kBlanks = " \t\r\n";
  text.remove_prefix(std::min(text.find_first_not_of(kBlanks), text.size()));
  text = text.substr(0, text.find_last_not_of(kBlanks) + 1);
  const Texts parts = MakeCoordinate(text);
  if (parts.empty()) return;
  const ExifTag* letter_tag = FindExifTag(ExifDirectory::kGPS, uint16_t(tag.number - 1));
  fields.push_back({ExifDirectory::kGPS, letter_tag, {std::string(1, text.back())}});
  fields.push_back({ExifDirectory::kGPS, &tag, parts});
}

// The bits of the flash field.
Texts MakeFlash(const XmpObject& flash) {
  const auto is_true = [&](std::string_view name) { return flash.GetBoolean(XmpSchema::kEXIF, name).value_or(false); };
  const auto get_number = [&](std::string_view name) {
    return flash.GetInteger(XmpSchema::kEXIF, name).value_or(0) & 3;
  };
  const int bits = int(is_true("Fired")) | get_number("Return") << 1 | get_number("Mode") << 3 |
                   int(is_true("Function")) << 5 | int(is_true("RedEyeMode")) << 6;
  return {std::to_string(bits)};
}

Texts MakeTexts(const ExifTag& tag, const XmpValue& value) {
  if (value.form == XmpForm::kStructure) return tag.name == "Flash" ? MakeFlash(value.fields) : Texts();
  if (value.form == XmpForm::kText || value.form == XmpForm::kAlternatives) {
    std::string text = value.GetMainText();
    if (text.empty()) return {};
    if (IsExifDateTag(tag)) return {MakeExifDate(text)};
    if (tag.name == "GPSTimeStamp") {
      text = MakeExifDate(text);
      return {text.substr(11, 2), text.substr(14, 2), text.substr(17, 2)};
    }
    if (tag.name == "GPSVersionID") std::erase(text, '.');  // "2.2.0.0"
    return {text};
  }
  Texts texts;
  for (const XmpValue& item : value.items) texts.push_back(item.GetMainText());
  return texts;
}

}  // namespace

std::vector<ExifField> MakeExifFields(const XmpObject& xmp) {
  std::vector<ExifField> fields;
  for (ExifDirectory directory : {ExifDirectory::kImage, ExifDirectory::kCamera, ExifDirectory::kGPS}) {
    for (const ExifTag& tag : GetExifTags(directory)) {
      const XmpValue* value = xmp.Find(GetExifSchema(directory), tag.name);
      if (!value || std::ranges::count(kFilePlaces, tag.name) > 0) continue;
      if (directory == ExifDirectory::kGPS && IsGPSCoordinateTag(tag.number)) {
        AddCoordinate(tag, value->GetMainText(), fields);
      } else if (Texts texts = MakeTexts(tag, *value); !texts.empty()) {
        fields.push_back({directory, &tag, std::move(texts)});
      }
    }
  }
  return fields;
}
