#include "formats/jpeg/codec/jpeg_extension.h"

#include <gtest/gtest.h>

#include "formats/jpeg/codec/jpeg_decoder.h"
#include "tests/formats/jpeg/codec/sample_pictures.h"

namespace {

using Bytes = std::vector<uint8_t>;

std::optional<JpegExtension> ReadRecords(const Bytes& records) {
  Bytes content = MakeExtensionSegment({});
  content.insert(content.end(), records.begin(), records.end());
  return ReadExtensionSegment(std::span(content).subspan(4));
}

TEST(JpegExtension, SaysHowColourWasTreated) {
  constexpr uint32_t kBlended = JpegExtension::kBlendedChroma, kPrecise = JpegExtension::kPreciseChroma;
  const struct {
    int components;
    JpegSettings settings;
    uint32_t flags;
    JpegColors colors;
  } kCases[] = {
      {3, {.sampling = {{{2, 2}}}}, kBlended | kPrecise, JpegColors::kYCbCr},
      {3, {.sampling = {{{3, 1}}}}, kBlended, JpegColors::kYCbCr},
      {3, {.blend_chroma = false, .precise_chroma = false}, 0, JpegColors::kYCbCr},
      {1, {.colors = JpegColors::kYCbCr}, kBlended, JpegColors::kAsStored},
      {4, {}, kBlended, JpegColors::kAsStored},
      {4, {.colors = JpegColors::kYCbCr}, kBlended | kPrecise, JpegColors::kYCCK},
  };
  for (const auto& row : kCases) {
    const Bytes file = Encode(MakePicture(1, 1), row.settings, row.components);
    const JpegExtension extension = JpegDecoder(file).GetExtension().value();
    EXPECT_EQ(extension.version, 100);
    EXPECT_EQ(extension.flags, row.flags) << &row - kCases;
    EXPECT_EQ(extension.colors, row.colors) << &row - kCases;
  }
  const Bytes without = Encode(MakePicture(1, 1), {.progressive_level = 1, .has_extension = false});
  EXPECT_FALSE(JpegDecoder(without).GetExtension());
}

TEST(JpegExtension, TellsWhereMarkedScansEnd) {
  const struct {
    int components, level;
    size_t scans;
    std::vector<int> marked;
  } kCases[] = {{1, 1, 3, {0, 1, 2}}, {1, 2, 4, {1, 2, 3}},   {1, 3, 6, {1, 2, 4, 5}},    {1, 4, 5, {1, 2, 3, 4}},
                {3, 1, 7, {2, 3, 6}}, {3, 2, 10, {3, 6, 9}},  {3, 3, 14, {3, 6, 10, 13}}, {3, 4, 13, {3, 6, 9, 12}},
                {4, 1, 9, {2, 4, 8}}, {4, 2, 13, {4, 8, 12}}, {4, 3, 18, {4, 8, 13, 17}}, {4, 4, 17, {4, 8, 12, 16}}};
  for (const auto& [components, level, scans, marked] : kCases) {
    SCOPED_TRACE(testing::Message() << components << " " << level);
    const Bytes file = Encode(MakePicture(20, 20), {.progressive_level = level, .extension_text = "text"}, components);
    std::vector<size_t> ends = FindMarkers(file, JpegMarker::kScan, JpegMarker::kScan);
    ASSERT_EQ(ends.size(), scans);
    ends.push_back(file.size() - 2);
    std::vector<JpegExtension::ScanMark> expected;
    for (const int scan : marked) expected.push_back({uint8_t(scan), uint32_t(ends[scan + 1])});
    const JpegExtension extension = JpegDecoder(file).GetExtension().value();
    EXPECT_EQ(extension.marks, expected);
    EXPECT_EQ(extension.text, "text");
  }
}

TEST(JpegExtension, PassesUnknownRecordsAndRefusesDamagedOnes) {
  EXPECT_EQ(ReadRecords({0, 2, 9, 0, 2, 4, 4, 4, 0, 1, 'a', 4, 0, 9})->text, "a");

  Bytes many_marks = {3, 0, 166, 33}, long_text = {4, 0x80, 0};
  many_marks.resize(3 + 166);
  long_text.resize(3 + 0x8000);
  for (const Bytes& records : {Bytes{9, 0, 2, 0}, Bytes{3, 0, 5, 1, 0, 0, 0, 0}, many_marks, long_text})
    EXPECT_THROW(ReadRecords(records), JpegError) << records.size();

  Bytes late = Encode(MakePicture(8, 8), {.progressive_level = 1});
  const Bytes segment = MakeExtensionSegment({});
  late.insert(late.begin() + ptrdiff_t(FindMarkers(late, JpegMarker::kScan, JpegMarker::kScan)[1]), segment.begin(),
              segment.end());
  EXPECT_THROW(Decode(late), JpegError);
}

}  // namespace
