#include <gtest/gtest.h>

#include "foundation/byte_order.h"
#include "foundation/exceptions.h"
#include "metadata/exif/exif_reader.h"
#include "metadata/exif/exif_writer.h"
#include "tests/metadata/exif/exif_fields.h"

namespace {

using Bytes = std::vector<uint8_t>;

std::vector<ExifField> Read(const Bytes& block) {
  std::vector<NanoTrellis::StringKey> warnings;
  const std::vector<ExifField> fields = ReadExifBlock(block, warnings);
  EXPECT_TRUE(warnings.empty());
  return fields;
}

std::vector<ExifField> MakeSample() {
  return {MakeField("Make", {"abcd"}),          MakeField("Copyright", {"A", "B"}),
          MakeField("ExposureTime", {"1/125"}), MakeField("FNumber", {"2.8"}, ExifType::kDouble),
          MakeField("ExifVersion", {"0220"}),   MakeField("UserComment", {"Gr\u00FCn"}),
          MakeField("GPSVersionID", {"2200"}),  MakeField("GPSLatitude", {"35/1", "41/1", "12/1"})};
}

}  // namespace

TEST(ExifBlock, IsLaidOutAsReadersExpect) {
  EXPECT_EQ(
      WriteExifBlock({{MakeField("ExposureTime", {"1/125"})}}, std::endian::big),
      Bytes({0x4D, 0x4D, 0,    0x2A, 0, 0, 0, 8,                                 // header
             0,    1,    0x87, 0x69, 0, 4, 0, 0, 0, 1, 0, 0, 0, 26, 0, 0, 0, 0,  // leads to the camera's directory
             0,    1,    0x82, 0x9A, 0, 5, 0, 0, 0, 1, 0, 0, 0, 44, 0, 0, 0, 0, 0, 0, 0, 1, 0, 0, 0, 0x7D}));

  const Bytes block = WriteExifBlock({{MakeField("UserComment", {"Hi"}), MakeField("ExifVersion", {"0220"}),
                                       MakeField("Make", {"abcd"}), MakeField("Orientation", {"1"})}},
                                     std::endian::little);
  ASSERT_EQ(block.size(), 98u);
  EXPECT_EQ(Bytes(block.begin(), block.begin() + 22),
            Bytes({'I', 'I', 42, 0, 8, 0, 0, 0, 3, 0, 0x0F, 1, 2, 0, 5, 0, 0, 0, 50, 0, 0, 0}));
  EXPECT_EQ(Bytes(block.begin() + 50, block.begin() + 58), Bytes({'a', 'b', 'c', 'd', 0, 0, 2, 0}));
  EXPECT_EQ(Bytes(block.begin() + 86, block.end()), Bytes({'U', 'N', 'I', 'C', 'O', 'D', 'E', 0, 'H', 0, 'i', 0}));
}

// What stands in the value field of a block with one field of the main directory or the camera's.
TEST(ExifBlock, PacksTextsByType) {
  struct {
    std::string_view name;
    Texts texts;
    uint8_t count;
    Bytes big;
    Bytes little;
    std::optional<ExifType> own_type = {};
  } cases[] = {
      {"Orientation", {"1"}, 1, {0, 1, 0, 0}, {1, 0, 0, 0}},
      {"ImageWidth", {"258"}, 1, {0, 0, 1, 2}, {2, 1, 0, 0}},
      {"BitsPerSample", {"8", "9"}, 2, {0, 8, 0, 9}, {8, 0, 9, 0}},
      {"SamplesPerPixel", {"70000"}, 1, {255, 255, 0, 0}, {255, 255, 0, 0}},
      {"Make", {"abc"}, 4, {'a', 'b', 'c', 0}, {'a', 'b', 'c', 0}},
      {"ExifVersion", {"0220"}, 4, {'0', '2', '2', '0'}, {'0', '2', '2', '0'}},
      {"ComponentsConfiguration", {"1", "2", "3", "0"}, 4, {1, 2, 3, 0}, {1, 2, 3, 0}},
      {"MakerNote", {"base64,QUJD"}, 3, {'A', 'B', 'C', 0}, {'A', 'B', 'C', 0}},
      {"MakerNote", {"base64,QQ=="}, 1, {'A', 0, 0, 0}, {'A', 0, 0, 0}},
      {"Make", {" A"}, 1, {'A', 0, 0, 0}, {'A', 0, 0, 0}, ExifType::kSByte},
      {"Make", {"-2"}, 1, {255, 254, 0, 0}, {254, 255, 0, 0}, ExifType::kSShort},
      {"Make", {"-2"}, 1, {255, 255, 255, 254}, {254, 255, 255, 255}, ExifType::kSLong},
      {"Make", {"1.5"}, 1, {0x3F, 0xC0, 0, 0}, {0, 0, 0xC0, 0x3F}, ExifType::kFloat},
      {"Flash", {}, 0, {0, 0, 0, 0}, {0, 0, 0, 0}},
  };
  for (const auto& c : cases) {
    const ExifField field = MakeField(c.name, c.texts, c.own_type);
    const size_t entry = field.directory == ExifDirectory::kImage ? 10 : 28;
    const Bytes big = WriteExifBlock({{field}}, std::endian::big);
    const Bytes little = WriteExifBlock({{field}}, std::endian::little);
    EXPECT_EQ(big[entry + 7], c.count) << c.name;
    EXPECT_EQ(Bytes(&big[entry + 8], &big[entry + 12]), c.big) << c.name;
    EXPECT_EQ(Bytes(&little[entry + 8], &little[entry + 12]), c.little) << c.name;
  }
  for (const char* text : {"3", "3/", "3/1"})
    EXPECT_EQ(Read(WriteExifBlock({{MakeField("FNumber", {text})}}, std::endian::big))[0].texts, Texts{"3/1"});
  EXPECT_EQ(Read(WriteExifBlock({{MakeField("BrightnessValue", {"-3/2"})}}, std::endian::big))[0].texts, Texts{"-3/2"});
  EXPECT_EQ(Read(WriteExifBlock({{MakeField("ExifVersion", {"0\1\xE9"})}}, std::endian::big))[0].texts, Texts{"0??"});
}

TEST(ExifBlock, ReadsWhatItWrote) {
  for (std::endian order : {std::endian::big, std::endian::little})
    EXPECT_EQ(Read(WriteExifBlock(MakeSample(), order)), MakeSample());
}

TEST(ExifBlock, RecordsKeepTheirNumbersInEitherByteOrder) {
  const struct {
    std::string_view name;
    std::string text;
    Bytes big;
    Bytes little;
  } cases[] = {
      {"CFAPattern", "02020112", {0, 2, 0, 2, 0, 1, 1, 2}, {2, 0, 2, 0, 0, 1, 1, 2}},
      {"OECF",
       "base64,AAEAAUEA/////gAAAAM=",
       {0, 1, 0, 1, 'A', 0, 255, 255, 255, 254, 0, 0, 0, 3},
       {1, 0, 1, 0, 'A', 0, 254, 255, 255, 255, 3, 0, 0, 0}},
      {"DeviceSettingDescription",
       "base64,AAEAAv7/AEEAAA==",
       {0, 1, 0, 2, 0xFE, 0xFF, 0, 'A', 0, 0},
       {1, 0, 2, 0, 0xFF, 0xFE, 'A', 0, 0, 0}},
      {"SpatialFrequencyResponse", "base64,AAEAAUEA", {0, 1, 0, 1, 'A', 0}, {0, 1, 0, 1, 'A', 0}},  // lacks its cell
  };
  constexpr ptrdiff_t kValueOffset = 44;
  for (const auto& c : cases) {
    const std::vector<ExifField> fields = {MakeField(c.name, {c.text})};
    for (std::endian order : {std::endian::big, std::endian::little}) {
      const Bytes block = WriteExifBlock(fields, order);
      EXPECT_EQ(Bytes(block.begin() + kValueOffset, block.end()), order == std::endian::big ? c.big : c.little);
      EXPECT_EQ(Read(block), fields) << c.name;
    }
  }
}

TEST(ExifBlock, DirectoriesMayBeEmptyOrStandAlone) {
  const Bytes block = WriteExifBlock({}, std::endian::big, {ExifDirectory::kInteroperability});
  EXPECT_EQ(Bytes(block.begin() + 26, block.end()),
            Bytes({0, 1, 0xA0, 5, 0, 4, 0, 0, 0, 1, 0, 0, 0, 44, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0}));
  EXPECT_TRUE(Read(block).empty());

  const ExifField fields[] = {MakeField("Make", {"a"}), MakeField("ExposureTime", {"1/125"}),
                              MakeField("GPSStatus", {"A"})};
  EXPECT_EQ(WriteExifIFD(fields, std::endian::little),
            Bytes({1, 0, 0x9A, 0x82, 5, 0, 1, 0, 0, 0, 18, 0, 0, 0, 0, 0, 0, 0, 1, 0, 0, 0, 125, 0, 0, 0}));
  EXPECT_EQ(WriteGPSIFD(fields, std::endian::big), Bytes({0, 1, 0, 9, 0, 2, 0, 0, 0, 2, 'A', 0, 0, 0, 0, 0, 0, 0}));
}

TEST(ExifBlock, SurvivesDamage) {
  const Bytes block = WriteExifBlock(MakeSample(), std::endian::big);
  std::vector<NanoTrellis::StringKey> warnings;
  const auto read = [&](const Bytes& bytes) {
    try {
      warnings.clear();
      return ReadExifBlock(bytes, warnings).size();
    } catch (const NanoTrellis::OperationFailedException&) {
      return size_t(0);
    }
  };
  for (size_t length = 0; length < block.size(); ++length) {
    EXPECT_LT(read(Bytes(block.begin(), block.begin() + long(length))), MakeSample().size()) << length;
    for (uint8_t value : {0, 8, 0x7F, 0xFF}) {
      Bytes damaged = block;
      damaged[length] = value;
      EXPECT_LE(read(damaged), 2 * MakeSample().size());
    }
  }

  Bytes endless = block;
  StoreBig(&endless[8 + 2 + 4 * 12], 8u);  // the next directory is this one
  EXPECT_EQ(read(endless), MakeSample().size());

  Bytes overlong = WriteExifBlock({{MakeField("Make", {"a"}), MakeField("Model", {"b"})}}, std::endian::big);
  StoreBig(&overlong[14], 0xFFFFFFFFu);  // the count of the first entry
  EXPECT_EQ(read(overlong), 1u);
  EXPECT_EQ(warnings.size(), 1u);
}
