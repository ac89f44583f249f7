/*
 * Translates parsed fields into XMP properties, one field at a time. The GPS fields are indexed
 * beforehand, because a coordinate and its letter sit in two fields but make one property. Dates,
 * coordinates and flash bits are rebuilt in XMP's notation, while other values go on as texts. A
 * date or coordinate that can't be understood becomes an empty text, which SetProperty drops, so
 * the property keeps its former value.
 */
#include "metadata/exif/exif_to_xmp.h"

#include <algorithm>
#include <array>
#include <charconv>
#include <cmath>
#include <map>
#include <optional>

#include "metadata/metadata_text.h"
#include "metadata/xmp/xmp_namespaces.h"

namespace {

using Texts = std::vector<std::string>;

// "12" or "1234/100"; nothing for what no unsigned field can hold.
std::optional<double> ReadNumber(std::string_view text) {
  const char* end = text.data() + text.size();
  // from_chars leaves the number as it was when it finds none, so -1 marks a missing numerator and
  // fails the range check below.
  double numerator = -1, denominator = 1;
  const char* rest = std::from_chars(text.data(), end, numerator).ptr;
  if (rest != end && *rest == '/') rest = std::from_chars(rest + 1, end, denominator).ptr;
  // The negated form also refuses NaN, for which these comparisons are false. A denominator of 0
  // fails here too, before the division.
  if (rest != end || !(denominator >= 1 && numerator >= 0 && numerator <= UINT32_MAX)) return std::nullopt;
  return numerator / denominator;
}

// "2026:12:26 04:31:56" as "2026-12-26T04:31:56". EXIF leaves blank what it doesn't know, or writes zeros.
std::string MakeXmpDateOfExif(std::string_view date) {
  constexpr struct {
    size_t start, length;
    int least, most;
    const char* separator;
  } kParts[] = {{0, 4, 1, 9999, ""}, {5, 2, 1, 12, "-"},  {8, 2, 1, 31, "-"},
                {11, 2, 0, 23, "T"}, {14, 2, 0, 59, ":"}, {17, 2, 0, 59, ":"}};
  std::string result;
  for (const auto& part : kParts) {
    // The first part that is missing or out of range ends the date, and what came before is kept:
    // "2026:12:00 04:31:56" gives "2026-12".
    if (date.size() < part.start + part.length) break;
    const std::string_view digits = date.substr(part.start, part.length);
    if (digits.find_first_not_of("0123456789") != digits.npos) break;
    if (const double number = *ReadNumber(digits); number < part.least || number > part.most) break;
    result.append(part.separator).append(digits);
  }
  if (result.size() == std::size("2026-12-26T04") - 1) result.resize(result.find('T'));  // no hour without its minute
  return result;
}

// "35,41,12N", or "35,41.23N" when any of the three isn't whole. Empty for what is no place.
std::string MakeCoordinateText(const Texts& parts, const std::string& letter) {
  if (parts.size() < 3) return {};
  const std::optional<double> degrees = ReadNumber(parts[0]), minutes = ReadNumber(parts[1]),
                              seconds = ReadNumber(parts[2]);
  if (!degrees || !minutes || !seconds) return {};
  const auto whole = [](auto number) { return std::to_string(int64_t(number)); };
  if (std::ranges::all_of(std::array{*degrees, *minutes, *seconds},
                          [](double part) { return part == std::floor(part); }))
    return whole(*degrees) + "," + whole(*minutes) + "," + whole(*seconds) + letter;

  constexpr int64_t kMinute = 1'000'000, kDegree = 60 * kMinute;
  // 35, 41 and 13.8 make 2141230000 steps, which split into 35 degrees, 41 minutes and the
  // decimals 23. Rounding before the split lets seconds just under 60 carry into the minute and
  // the degree. Even with parts near UINT32_MAX the steps fit into 64 bits.
  const int64_t steps = std::llround((*degrees * 60 + *minutes + *seconds / 60) * kMinute);
  // The extra minute keeps leading zeros: 5000 becomes "1005000", then "005000", and "005" once
  // the zeros at the end are gone.
  std::string decimals = whole(kMinute + steps % kMinute).substr(1);
  while (decimals.size() > 1 && decimals.back() == '0') decimals.pop_back();
  return whole(steps / kDegree) + "," + whole(steps % kDegree / kMinute) + "." + decimals + letter;
}

void SetFlash(std::string_view text, XmpObject& xmp) {
  const std::optional<double> number = ReadNumber(text);
  if (!number) return;
  // 25 is 0011001 in bits: fired, a return of 0, mode 3, and neither of the last two flags.
  const auto bits = uint32_t(*number);
  XmpObject& flash = xmp.EditFields(XmpSchema::kEXIF, "Flash");
  flash.SetBoolean(XmpSchema::kEXIF, "Fired", bits & 1);
  flash.SetInteger(XmpSchema::kEXIF, "Return", bits >> 1 & 3);
  flash.SetInteger(XmpSchema::kEXIF, "Mode", bits >> 3 & 3);
  flash.SetBoolean(XmpSchema::kEXIF, "Function", bits >> 5 & 1);
  flash.SetBoolean(XmpSchema::kEXIF, "RedEyeMode", bits >> 6 & 1);
}

// A copyright may have two texts, the photographer's and the editor's; XMP has one for each language.
std::string JoinLines(const Texts& texts) {
  std::string joined;
  for (const std::string& text : texts) joined += (joined.empty() ? "" : "\n") + text;
  return joined;
}

void SetProperty(const ExifField& field, XmpForm form, Texts texts, XmpObject& xmp) {
  // Comes before the forms are told apart, since those below take the first text and need one that
  // isn't empty.
  std::erase(texts, "");
  if (texts.empty()) return;
  for (std::string& text : texts) text = NativeToUTF8(text);
  const std::string_view schema = GetExifSchema(field.directory), name = field.tag->name;
  if (form == XmpForm::kText) return xmp.SetText(schema, name, texts.front());
  if (form == XmpForm::kStructure) return SetFlash(texts.front(), xmp);
  if (form == XmpForm::kAlternatives)
    return xmp.SetArrayItemBySelector(schema, name, JoinLines(texts), kXmpDefaultLanguage);
  xmp.Set(schema, name, {form, std::vector<XmpValue>(texts.begin(), texts.end())});
}

// The fields of the GPS directory by their numbers: a coordinate and its letter make one property.
class GPSFields {
 public:
  explicit GPSFields(std::span<const ExifField> fields) {
    // The map points into the caller's fields, which must outlive it. A later field with the same
    // tag replaces an earlier one.
    for (const ExifField& field : fields)
      if (field.directory == ExifDirectory::kGPS && !field.texts.empty()) fields_[field.tag->number] = &field;
  }

  bool HasPair(int coordinate) const {
    // The letter has the tag number just before that of its coordinate.
    return IsGPSCoordinateTag(coordinate) && fields_.contains(coordinate) && fields_.contains(coordinate - 1);
  }
  // To be called after HasPair has said yes; without the letter's field, at() throws.
  const std::string& GetLetter(int coordinate) const { return fields_.at(coordinate - 1)->texts.front(); }

 private:
  std::map<int, const ExifField*> fields_;
};

}  // namespace

void ExifFieldsToXMP(std::span<const ExifField> fields, XmpObject& xmp) {
  const GPSFields gps(fields);
  for (const ExifField& field : fields) {
    const ExifTag& tag = *field.tag;
    const bool is_gps = field.directory == ExifDirectory::kGPS;
    // A letter whose coordinate is there is passed over, as the coordinate takes it along. A
    // letter on its own goes on and is set under its own tag.
    if (field.texts.empty() || (is_gps && gps.HasPair(tag.number + 1))) continue;
    if (is_gps && gps.HasPair(tag.number)) {
      SetProperty(field, XmpForm::kList, {MakeCoordinateText(field.texts, gps.GetLetter(tag.number))}, xmp);
    } else if (IsExifDateTag(tag)) {
      SetProperty(field, tag.xmp_form, {MakeXmpDateOfExif(field.texts.front())}, xmp);
    } else {
      SetProperty(field, tag.xmp_form, tag.name == "ISOSpeedRatings" ? Texts{field.texts.front()} : field.texts, xmp);
    }
  }
}
