#include "imaging/pixels/quads/native_quad_tiles.h"

#include <gtest/gtest.h>

#include "foundation/streams/read_stream.h"
#include "tests/imaging/record_bytes.h"
#include "tests/imaging/sample_pictures.h"

using Tamarind::Channel;

namespace {

constexpr NativeQuad kRed{.red = 255, .alpha = 255};

std::vector<uint8_t> Write(const NativeQuadTiles& picture) {
  return WrittenBy([&](SWriteStream& out) { picture.WriteToStream(out); });
}

NativeQuadTiles Read(const std::vector<uint8_t>& bytes) {
  SReadStream in(bytes, std::endian::big);
  NativeQuadTiles picture;
  picture.ReadFromStream(in);
  return picture;
}

TEST(NativeQuadTiles, KnowsWhereItIsOpaque) {
  NativeQuadTiles picture({-5, 0, 300, 200}, {});
  const NativeQuadTiles copy = picture;
  picture.FillRect({10, 10, 200, 20}, {.alpha = 127});
  picture.SetPixel({250, 150}, kRed);
  EXPECT_TRUE(copy.IsTransparent());
  EXPECT_EQ(picture.GetHighAlphaBounds(), (GRect{250, 150, 251, 151}));
  EXPECT_TRUE(picture.IsTransparentIn({0, 0, 250, 200}, 127));
  EXPECT_FALSE(picture.IsTransparentIn({0, 0, 250, 200}, 126));
  picture.TrimToAlpha();
  EXPECT_EQ(picture.GetBounds(), (GRect{10, 10, 251, 151}));
  EXPECT_EQ(picture.GetPixel({250, 150}), kRed);
  picture.SetComponentFromChannel(Channel(), Tamarind::kAlphaChannel);
  picture.TrimToAlpha();
  EXPECT_TRUE(picture.IsEmpty());
}

TEST(NativeQuadTiles, TakesChannelsAndOtherPictures) {
  NativeQuadTiles picture({0, 0, 4, 1}, {});
  picture.WriteIndexedChannel(Channel({7, 7, 9, 9}, 1), std::array{NativeQuad{}, kRed}, {7, 7, 8, 8}, {0, 0});
  picture.WriteGrayChannel(Channel({0, 0, 1, 1}, 9), {0, 0, 1, 1}, {1, 0});
  picture.CopyFrom(picture, {0, 0, 2, 1}, {2, 0});
  picture.ProcessTiles({3, 0, 9, 9}, [](const GRect&, NativeQuad* pixels, ptrdiff_t) { return ++pixels->blue; });
  std::vector<NativeQuad> seen;
  picture.VisitTiles({0, 0, 9, 9}, [&](const GRect& piece, const NativeQuad* pixels, ptrdiff_t) {
    seen.assign(pixels, pixels + piece.Width());
    return true;
  });
  EXPECT_EQ(seen, (std::vector<NativeQuad>{kRed, {9, 9, 9, 255}, kRed, {10, 9, 9, 255}}));
}

TEST(NativeQuadTiles, ComesBackFromItsRecord) {
  NativeQuadTiles picture({1, 2, 201, 132}, {3, 2, 1, 4});
  RecordBytes constant;
  constant.Longs({1, 1, 2, 201, 132, 4});
  for (int i = 0; i < 4; ++i) constant.Longs({1, 0x04010203, 0});
  EXPECT_EQ(Write(picture), constant.bytes);

  const GRect noise{1, 2, 140, 130};  // a tile of raw planes, and one of packed ones
  picture.WritePixels(noise, ReadQuads(MakePicture(noise, 1), noise).data(), noise.Width() * 4);
  EXPECT_TRUE(Read(Write(picture)).Equals(picture));
  EXPECT_TRUE(Read(Write({})).IsEmpty());
}

TEST(NativeQuadTiles, RefusesDamagedRecords) {
  const RecordBytes cases[] = {RecordBytes().Longs({2, 0, 0, 1, 1, 1, 1, 0, 0}),
                               RecordBytes().Longs({1, 0, 0, 1, 1, 2, 1, 0, 0, 1, 0, 0}),
                               RecordBytes().Longs({1, INT32_MIN, INT32_MIN, INT32_MAX, INT32_MAX, 0}),
                               RecordBytes().Longs({1, 0, 0, 30000, 30000, 235 * 235}),
                               RecordBytes().Longs({1, 0, 0, 1, 1, 1, 3, 0, 0}),
                               RecordBytes().Longs({1, 0, 0, 1, 1, 1, 2, 3, INT32_MAX}),
                               RecordBytes().Longs({1, 0, 0, 1, 1, 1, 2, 3, 4, 0}),
                               RecordBytes().Longs({1, 0, 0, 1, 1, 1, 2, 4, 4, 0})};
  for (const RecordBytes& record : cases)
    EXPECT_THROW(Read(record.bytes), NanoTrellis::OperationFailedException) << &record - cases;
}

}  // namespace
