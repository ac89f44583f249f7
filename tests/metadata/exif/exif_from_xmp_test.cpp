#include "metadata/exif/exif_from_xmp.h"

#include <gtest/gtest.h>

#include "metadata/xmp/xmp_namespaces.h"

namespace {

using Texts = std::vector<std::string>;

Texts FindTexts(const XmpObject& xmp, std::string_view name) {
  for (const ExifField& field : MakeExifFields(xmp))
    if (field.tag->name == name) return field.texts;
  return {};
}

XmpObject MakeXmp(std::string_view schema, std::string_view name, const XmpValue& value) {
  XmpObject xmp;
  xmp.Set(schema, name, value);
  return xmp;
}

}  // namespace

TEST(ExifFromXmp, ConvertsTextsAsEachFieldWantsThem) {
  using namespace XmpSchema;
  XmpObject flash;
  flash.SetText(kEXIF, "Fired", "True");
  flash.SetText(kEXIF, "Return", "2");
  flash.SetText(kEXIF, "Mode", "1");
  flash.SetText(kEXIF, "Function", "False");
  flash.SetText(kEXIF, "RedEyeMode", "True");
  const XmpValue languages(XmpForm::kAlternatives, {XmpValue("mine", "x-default"), XmpValue("meins", "de")});
  struct {
    std::string_view schema, property;
    XmpValue value;
    std::string_view field;
    Texts texts;
  } cases[] = {
      {kTIFF, "Make", XmpValue("camera"), "Make", {"camera"}},
      {kTIFF, "Foo", XmpValue("x"), "Foo", {}},
      {kTIFF, "Software", XmpValue("x"), "Software", {"x"}},
      {kBasic, "CreatorTool", XmpValue("x"), "Software", {"x"}},
      {kDublinCore, "rights", languages, "Copyright", {"mine"}},
      {kEXIF,
       "ISOSpeedRatings",
       {XmpForm::kOrderedList, {XmpValue("100"), XmpValue("200")}},
       "ISOSpeedRatings",
       {"100", "200"}},
      {kBasic, "ModifyDate", XmpValue("2026-12-26T04:31:56+01:00"), "DateTime", {"2026:12:26 04:31:56"}},
      {kEXIF, "DateTimeOriginal", XmpValue("2026-12-26T04:31-01:00"), "DateTimeOriginal", {"2026:12:26 04:31:  "}},
      {kEXIF, "Flash", XmpValue(flash), "Flash", {"77"}},
      {kEXIF, "GPSLatitude", XmpValue(" 35,41,12N "), "GPSLatitude", {"35/1", "41/1", "12/1"}},
      {kEXIF, "GPSLatitude", XmpValue("35,41,12N"), "GPSLatitudeRef", {"N"}},
      {kEXIF, "GPSLongitude", XmpValue("135,41.5W"), "GPSLongitude", {"135/1", "83/2", "0/1"}},
      {kEXIF, "GPSLongitude", XmpValue("135,41.5W"), "GPSLongitudeRef", {"W"}},
      {kEXIF, "GPSTimeStamp", XmpValue("2026-12-26T04:31:56Z"), "GPSTimeStamp", {"04", "31", "56"}},
      {kEXIF, "GPSVersionID", XmpValue("2.2.0.0"), "GPSVersionID", {"2200"}},
  };
  for (const auto& c : cases) EXPECT_EQ(FindTexts(MakeXmp(c.schema, c.property, c.value), c.field), c.texts) << c.field;
}

TEST(ExifFromXmp, LeavesOutCoordinatesThatAreNone) {
  for (const char* text :
       {"", "35", "35N", "35,41,12", "35,41,12,1N", "35,41,12x", "-35,41,12N", "35,41,12NN", "x,y,zN"})
    EXPECT_TRUE(MakeExifFields(MakeXmp(XmpSchema::kEXIF, "GPSLatitude", XmpValue(text))).empty()) << text;
}
