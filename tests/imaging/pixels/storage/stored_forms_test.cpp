#include <gtest/gtest.h>

#include "foundation/streams/read_stream.h"
#include "imaging/pixels/storage/stored_rows.h"
#include "tests/imaging/record_bytes.h"
#include "tests/imaging/sample_pictures.h"

using namespace Tamarind;

namespace {

const ColorSpace* const kRGB = RGBColorSpace::Instance();

std::vector<uint8_t> Write(const ImageTileArray& picture) {
  return WrittenBy([&](SWriteStream& out) { picture.Write(out); });
}

ImageTileArray Read(const std::vector<uint8_t>& bytes) {
  SReadStream in(bytes, std::endian::big);
  ImageTileArray picture(kRGB);
  picture.Read(in);
  EXPECT_EQ(in.GetRemaining(), 0u);
  return picture;
}

TEST(TileArrayRecord, ComesBack) {
  ImageTileArray tall({0, 0, 9, 20000}, kRGB, 7, 255, true);  // one band packs, the other doesn't
  tall.CopyFrom(MakePicture({0, 0, 9, 4000}, 1), {0, 0, 9, 4000}, {0, 16000});
  for (const ImageTileArray& picture :
       {ImageTileArray(kRGB), MakePicture({-3, 5, 140, 9}, 2), MakePicture({0, 0, 2, 2}, 3, false), tall}) {
    EXPECT_TRUE(Read(Write(picture)) == picture) << picture.GetBounds().Height();
    EXPECT_EQ(Read(Write(picture)).HasAlpha(), picture.HasAlpha());
  }
}

TEST(TileArrayRecord, HasItsLayout) {
  RecordBytes expected;
  expected.Longs({3, 217, 2, 1, 3, 5, 24});
  for (int i = 0; i < 3; ++i) expected.Longs({1, 27, 8, 2, 1, 3, 5}).Shorts({8}).Text("\1").Shorts({2, 0xFD07});
  expected.Zeros(4 * 23);
  EXPECT_EQ(Write(ImageTileArray({1, 2, 5, 3}, kRGB, 7, 0, false)), expected.bytes);
}

TEST(TileArrayRecord, NarrowsDeepSamples) {
  RecordBytes record;
  record.Longs({3, 106, 0, 0, 1, 2, 2});
  record.Longs({1, 27, 16, 0, 0, 1, 2}).Shorts({16}).Zeros(1).Shorts({16384, 65535});
  record.Longs({1, 31, 32, 0, 0, 1, 2}).Shorts({32}).Zeros(1).Longs({0x3E800000, 0xBF800000});  // 0.25, -1
  record.Zeros(12);
  EXPECT_EQ(ReadQuads(Read(record.bytes), {0, 0, 2, 1}),
            (std::vector<NativeQuad>{{255, 64, 128, 255}, {255, 0, 255, 255}}));

  uint8_t row[] = {0x80, 0, 0xFF, 0xFF};
  ConvertRowsTo8Bit(16, {0, 0, 2, 1}, row, 4, 65535);
  EXPECT_EQ((std::array{row[0], row[1]}), (std::array<uint8_t, 2>{128, 255}));
}

TEST(TileArrayRecord, RefusesDamage) {
  const std::vector<uint8_t> sound = Write(ImageTileArray({1, 2, 5, 3}, kRGB, 7, 0, false));
  const struct {
    const char* what;
    size_t at;
    uint8_t value;
  } cases[] = {{"version", 3, 2},     {"short length", 7, 15}, {"cut length", 7, 100}, {"long length", 4, 1},
               {"huge side", 21, 1},  {"slot count", 24, 1},   {"slot length", 32, 1}, {"short slot", 35, 26},
               {"depth", 39, 1},      {"other bounds", 43, 0}, {"method", 58, 2},      {"row size", 60, 1},
               {"long run", 61, 0xFC}};
  for (const auto& c : cases) {
    std::vector<uint8_t> bytes = sound;
    bytes[c.at] = c.value;
    EXPECT_THROW(Read(bytes), NanoTrellis::OperationFailedException) << c.what;
  }
}

TEST(ChannelBitSet, IsStoredAsIndexes) {
  const auto bytes = RecordBytes().Longs({63, 64, 0, 2}).bytes;
  SReadStream in(bytes, std::endian::big);
  ChannelBitSet set;
  set.Read(in, bytes.size());
  EXPECT_EQ(WrittenBy([&](SWriteStream& out) { set.Write(out); }), RecordBytes().Longs({0, 2, 63}).bytes);
}

}  // namespace
