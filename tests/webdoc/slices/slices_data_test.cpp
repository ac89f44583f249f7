#include "webdoc/slices/slices_data.h"

#include <gmock/gmock.h>

#include "foundation/exceptions.h"
#include "foundation/streams/memory_port.h"
#include "foundation/streams/read_stream.h"
#include "foundation/streams/write_stream.h"
#include "tests/webdoc/slices/slice_fixtures.h"

using testing::ElementsAre;
using Vireo::Slice;
using Vireo::SliceList;

namespace {

std::vector<uint8_t> Write(const SliceList& list) {
  MemBlockPort port;
  SWriteStream stream(port, std::endian::big);
  WriteSlicesData(list, stream);
  stream.Finish();
  std::span<const uint8_t> bytes = port.GetBlock()->GetBytes();
  return {bytes.begin(), bytes.end()};
}

SliceList Read(std::span<const uint8_t> bytes) {
  SReadStream stream(bytes, std::endian::big);
  return ReadSlicesData(stream);
}

SliceList MakeSample() {
  Slice slice = MakeUserSlice(7, {10, 10, 60, 60});
  slice.SetName(u"Logo é");
  slice.SetURL(u"a.html");
  slice.SetBGColorType(ESliceBGColorType::kColor);
  slice.SetBGColor({.blue = 3, .green = 2, .red = 1, .alpha = 255});
  Slice text = MakeUserSlice(8, {60, 0, 100, 10}, ESliceType::kNoImage);
  text.SetCellText(u"Hello");
  SliceList list = MakeList(kPage, {slice, text});
  list.SetBaseName(u"Page");
  return list;
}

TEST(SlicesData, KeepsEverything) {
  WithSliceLists off(false);
  SliceList list = MakeSample();
  std::vector<uint8_t> bytes = Write(list);
  EXPECT_EQ(bytes[3], 6);
  EXPECT_TRUE(list.IsEqual(Read(bytes), true));

  Slice hidden = *list.FindSlice(SliceID(7));
  hidden.SetVisible(false);
  list.UpdateSlice(hidden);
  bytes = Write(list);
  EXPECT_EQ(bytes[3], 8);
  EXPECT_TRUE(list.IsEqual(Read(bytes), true));
}

// One slice in the oldest form, byte by byte.
const std::vector<uint8_t> kOldData = {
    0, 0,    0,    5,                                                     // version
    0, 0,    0,    0,    0, 0,   0, 0, 0, 0, 0, 100, 0, 0, 0, 80,         // top, left, bottom, right
    0, 0,    0,    1,    0, 'P',                                          // base name
    0, 0,    0,    1,                                                     // one slice:
    0, 0,    0,    9,    0, 0,   0, 4, 1,                                 // ID, group, made by the user
    0, 0,    0,    0,    0, 0,   0, 1,                                    // no name, an image
    0, 0,    0,    10,   0, 0,   0, 0, 0, 0, 0, 80,  0, 0, 0, 100,        // left, top, right, bottom
    0, 0,    0,    1,    0, 'u', 0, 0, 0, 0, 0, 0,   0, 0, 0, 0,   0, 0,  // link "u"; no target, message, text
    0,                                                                    // text is no HTML, which doesn't count
    0, 0,    0,    0,    0, 0,   0, 0, 0, 0, 0, 0,                        // no cell text, alignments
    0, 0xFF, 0xFF, 0xFF,                                                  // matte
};

TEST(SlicesData, ReadsTheOldestForm) {
  SliceList list = Read(kOldData);
  EXPECT_EQ(list.GetBounds(), (GRect{0, 0, 80, 100}));
  EXPECT_EQ(list.GetBaseName(), u"P");
  EXPECT_THAT(BoundsOf(list.GetCells()), ElementsAre(GRect{0, 0, 10, 100}, GRect{10, 0, 80, 100}));
  const Slice* slice = list.FindSlice(SliceID(9));
  ASSERT_TRUE(slice);
  EXPECT_EQ(slice->GetOrigin(), ESliceOrigin::kUser);
  EXPECT_EQ(slice->GetURL(), u"u");
  EXPECT_EQ(slice->GetBGColorType(), ESliceBGColorType::kMatte);
  EXPECT_TRUE(slice->GetCellTextIsHTML());
}

TEST(SlicesData, NamedValuesCountMoreThanTheRecord) {
  SliceList list = MakeSample();
  std::vector<uint8_t> bytes = Write(list);
  bytes[11] = 50;  // the record's left edge
  EXPECT_TRUE(list.IsEqual(Read(bytes), true));
}

TEST(SlicesData, UnknownVersionFails) {
  for (uint8_t version : {4, 9})
    EXPECT_THROW(Read(std::vector<uint8_t>{0, 0, 0, version, 0, 0, 0, 0}), NanoTrellis::OperationFailedException);
}

// Wherever the data breaks off, it gives the slices before that point or a clear failure.
TEST(SlicesData, SurvivesDamage) {
  std::vector<uint8_t> bytes = Write(MakeSample());
  int read = 0;
  for (size_t length = 0; length < bytes.size(); ++length) {
    try {
      SliceList list = Read(std::span(bytes).first(length));
      EXPECT_FALSE(list.GetCells().empty());
      ++read;
    } catch (const NanoTrellis::BaseException&) {
    }
  }
  EXPECT_GT(read, 0);
  for (size_t i = 0; i < bytes.size(); ++i) {
    std::vector<uint8_t> altered = bytes;
    altered[i] ^= 0x81;
    try {
      Read(altered);
    } catch (const NanoTrellis::BaseException&) {
    }
  }
}

TEST(LayerSliceLinks, ThatEndEarlyCountAsFarAsTheyGo) {
  Vireo::SliceList slices = MakeList(kPage, {MakeUserSlice(1, kPage)});
  const uint8_t links[] = {0, 0, 0, 3, 0, 0, 0, 99, 0, 0, 0, 5, 0, 0, 0, 1, 0, 0, 0, 6, 0, 0, 0, 1, 0};
  SReadStream stream(links, std::endian::big);
  ReadLayerSliceLinks(slices, stream);
  EXPECT_EQ(slices.GetCells().at(0).GetAssociatedLayer(), LayerID(6));
}

}  // namespace
