#include "metadata/exif/exif_to_xmp.h"

#include <gtest/gtest.h>

#include "metadata/exif/exif_from_xmp.h"
#include "metadata/xmp/xmp_namespaces.h"
#include "tests/metadata/exif/exif_fields.h"

namespace {

using Fields = std::vector<ExifField>;

// "Name=text", lists as {unordered}, [ordered] and (alternatives), structures as <fields>.
std::string Show(const XmpObject& xmp);
std::string Show(const XmpValue& value) {
  if (!value.IsList()) return value.form == XmpForm::kText ? value.text : "<" + Show(value.fields) + ">";
  const char* brackets = value.form == XmpForm::kList ? "{}" : value.form == XmpForm::kOrderedList ? "[]" : "()";
  std::string text;
  for (const XmpValue& item : value.items) text += (text.empty() ? "" : "|") + item.language + Show(item);
  return brackets[0] + text + brackets[1];
}
std::string Show(const XmpObject& xmp) {
  std::string text;
  for (const XmpProperty& property : xmp.GetProperties())
    text += (text.empty() ? "" : " ") + property.name + "=" + Show(property.value);
  return text;
}

XmpObject Convert(const Fields& fields) {
  XmpObject xmp;
  ExifFieldsToXMP(fields, xmp);
  return xmp;
}

Fields MakeLatitude(const Texts& parts) {
  return {MakeField("GPSLatitudeRef", {"N"}), MakeField("GPSLatitude", parts)};
}

TEST(ExifToXmp, GivesEachFieldTheFormThatXmpHasForIt) {
  const std::pair<Fields, std::string> kCases[] = {
      {{MakeField("Flash", {"89"})}, "Flash=<Fired=True Function=False Mode=3 RedEyeMode=True Return=0>"},
      {{MakeField("Flash", {"x"})}, ""},
      {{MakeField("ISOSpeedRatings", {"100", "200"})}, "ISOSpeedRatings=[100]"},
      {{MakeField("WhitePoint", {"1/2", "1/3"})}, "WhitePoint={1/2|1/3}"},
      {MakeLatitude({"35/1", "41/1", "12/1"}), "GPSLatitude={35,41,12N}"},
      {MakeLatitude({"35/1", "41/1", "1234/100"}), "GPSLatitude={35,41.205667N}"},
      {MakeLatitude({"35/1", "4123/100", "0/1"}), "GPSLatitude={35,41.23N}"},
      {MakeLatitude({"355/10", "0/1", "3/1"}), "GPSLatitude={35,30.05N}"},
      {MakeLatitude({"35/1", "41/1"}), ""},
      {MakeLatitude({"35/1", "41/0", "0/1"}), ""},
      {{MakeField("GPSLatitude", {"35/1", "41/1", "0/1"})}, "GPSLatitude=[35/1|41/1|0/1]"},
      {{MakeField("DateTime", {"2026:12:26 04:31:56"})}, "ModifyDate=2026-12-26T04:31:56"},
      {{MakeField("DateTimeOriginal", {"2026:12:26 04:  :  "})}, "DateTimeOriginal=2026-12-26"},
      {{MakeField("DateTimeDigitized", {"0000:00:00 00:00:00"})}, ""},
      {{MakeField("Artist", {"Ren\xE9"})}, "creator=[Ren\u00E9]"},
      {{MakeField("Copyright", {" Ann", "Bo"})}, "rights=(x-default Ann\nBo)"},
      {{MakeField("Make", {"first"}), MakeField("Make", {"second"}), MakeField("Model", {""})}, "Make=second"},
  };
  for (const auto& [fields, expected] : kCases) EXPECT_EQ(Show(Convert(fields)), expected);
}

TEST(ExifToXmp, FieldsComeBackButForPlacesInTheOldFile) {
  const Fields fields = {MakeField("ImageDescription", {"Gr\u00FCn"}),
                         MakeField("Software", {"tool"}),
                         MakeField("ExifVersion", {"0220"}),
                         MakeField("DateTimeDigitized", {"2026:12:26 04:31:56"}),
                         MakeField("ComponentsConfiguration", {"1", "2", "3", "0"}),
                         MakeField("Flash", {"77"}),
                         MakeField("UserComment", {"Hi"}),
                         MakeField("CFAPattern", {"02020112"}),
                         MakeField("GPSLongitudeRef", {"W"}),
                         MakeField("GPSLongitude", {"135/1", "4123/100", "0/1"}),
                         MakeField("GPSTimeStamp", {"4/1", "31/1", "56/1"})};
  Fields old_file = fields;
  for (const char* name : {"StripOffsets", "StripByteCounts", "JPEGInterchangeFormat", "JPEGInterchangeFormatLength"})
    old_file.push_back(MakeField(name, {"8"}));
  EXPECT_EQ(MakeExifFields(Convert(old_file)), fields);
}

}  // namespace
