/*
 * Builds pattern records byte by byte or with the library's own writers, reads them back and
 * compares the results. Four readers are covered: ReadPatterns for length-prefixed lists,
 * ReadPatternSet for sets with a header and a count, ReadPatternPixels for a bare block of pixels,
 * and through them the pixel tiles. WriteIndexedRecord supplies the record that both the set test
 * and the length test depend on.
 */
#include "imaging/colors/pattern_stream.h"

#include <gtest/gtest.h>

#include "foundation/streams/read_stream.h"
#include "imaging/pixels/quads/native_quad_tiles.h"
#include "tests/imaging/record_bytes.h"
#include "tests/imaging/sample_pictures.h"

using namespace Tamarind;

namespace {

constexpr std::string_view kID = "6ba7b810-9dad-11d1-80b4-00c04fd430c8";

VDPattern MakePattern(const char* name, const ImageTileArray& pixels) {
  VDPattern pattern;
  pattern.SetName(NanoTrellis::UnicodeString(name));
  pattern.SetTile(pixels);
  return pattern;
}

// Three indexes; the palette has two colours, of which the second is transparent.
void WriteIndexedRecord(SWriteStream& out, ImageMode mode = ImageMode::kIndexed) {
  RecordBytes head;
  // The name counts its terminating zero, hence a length of 2 for "i". "\x24" is 36, the length of
  // kID.
  head.Longs({1, int32_t(mode)}).Shorts({1, 3}).Longs({2}).Shorts({'i', 0}).Text("\x24").Text(kID);
  // The palette takes 768 bytes whatever its count: 9 + 759. The count of 2 leaves out the third
  // colour, 7 7 7, so index 2 must read as black.
  if (mode == ImageMode::kIndexed) head.Text("\1\2\3\4\5\6\7\7\7").Zeros(759).Shorts({2, 1});
  out.WriteBytes(head.bytes);
  ImageTileArray indexes({0, 0, 3, 1}, RGBColorSpace::Instance(), 0, 255, true);
  for (int x = 0; x < 3; ++x) indexes.GetChannel(0).SetPixel({x, 0}, uint8_t(x));
  indexes.Write(out);
}

TEST(PatternStream, ListsComeBackFromAnyPosition) {
  VDPatternList list{MakePattern("colour", MakePicture({0, 0, 5, 3}, 1))};
  list.push_back(MakePattern("inks", MakeGrayPattern(list[0])));
  list[1].SetImageMode(ImageMode::kMultichannel);
  // The odd byte in front shows that padding is counted from the list's start and not from the
  // stream's: the list alone fills a multiple of four bytes.
  const auto bytes = WrittenBy([&](SWriteStream& out) { out.WriteByte(0), WritePatterns(out, list); });
  EXPECT_EQ(bytes.size() % 4, 1u);

  SReadStream in(bytes, std::endian::big);
  in.Skip(1);
  VDPatternList read;
  // The limit is a position in the stream; after the skipped byte it is one more than the bytes
  // left.
  ReadPatterns(in, bytes.size(), read);
  ASSERT_TRUE(read == list);
  for (size_t i = 0; i < 2; ++i) EXPECT_TRUE(read[i].GetTile() == list[i].GetTile());
}

TEST(PatternStream, SetsHoldIndexedKnownAndForeignPatterns) {
  const auto bytes = WrittenBy([&](SWriteStream& out) {
    out.WriteBytes(RecordBytes().Text("7QPT").Shorts({1}).Longs({3}).bytes);
    for (const ImageMode mode : {ImageMode::kDuotone, ImageMode::kIndexed, ImageMode::kIndexed})
      WriteIndexedRecord(out, mode);
  });
  SReadStream in(bytes, std::endian::big);
  VDPatternList list;
  ReadPatternSet(in, list);
  EXPECT_EQ(in.GetRemaining(), 0u);
  // The three records share one ID. The duotone one is passed over, yet read to its end, and the
  // second indexed one adds nothing to the first.
  ASSERT_EQ(list.size(), 1u);
  EXPECT_EQ(UUIDToString(list[0].GetID()), kID);
  EXPECT_EQ(list[0].GetImageMode(), ImageMode::kRGB);
  EXPECT_EQ(ReadQuads(list[0].GetTile(), {0, 0, 3, 1}),
            (std::vector<NativeQuad>{{3, 2, 1, 255}, {6, 5, 4, 0}, {0, 0, 0, 255}}));

  // One byte into the header the signature no longer matches.
  in.SetPosition(1);
  EXPECT_THROW(ReadPatternSet(in, list), NanoTrellis::OperationFailedException);
}

TEST(PatternStream, RecordsStayWithinTheirLength) {
  const auto record = WrittenBy([](SWriteStream& out) { WriteIndexedRecord(out); });
  // A negative length, one that cuts off the last pixel data, and one that reaches past the end of
  // the stream.
  for (const int64_t length : {int64_t{-1}, std::ssize(record) - 1, std::ssize(record) + 1}) {
    std::vector<uint8_t> bytes = RecordBytes().Longs({length}).bytes;
    bytes.insert(bytes.end(), record.begin(), record.end());
    SReadStream in(bytes, std::endian::big);
    VDPatternList list;
    EXPECT_THROW(ReadPatterns(in, bytes.size(), list), NanoTrellis::OperationFailedException) << length;
    EXPECT_TRUE(list.empty());
  }
}

TEST(PatternStream, OldPixelsHaveAlphaOnlyWhenTheyNeedIt) {
  for (const uint8_t alpha : {uint8_t{255}, uint8_t{9}}) {
    const GRect bounds{1, 2, 4, 3};
    const auto bytes = WrittenBy([&](SWriteStream& out) {
      out.WriteBytes(RecordBytes().Longs({1, 1, 2, 4, 3}).bytes);
      // The quad is in blue, green, red, alpha order, so {3, 2, 1} is Color(1, 2, 3). An alpha of
      // 255 must give an array without a mask, and 9 one with it.
      NativeQuadTiles(bounds, {3, 2, 1, alpha}).WriteToStream(out);
    });
    SReadStream in(bytes, std::endian::big);
    EXPECT_TRUE(ReadPatternPixels(in) ==
                ImageTileArray(bounds, RGBColorSpace::Instance(), Color(1, 2, 3), alpha, alpha != 255));
  }
}

}  // namespace
