/*
 * Checks how HDR toning settings are read from and written to versioned big-endian records, and
 * how they tone pixels. Record wraps the part that varies by version in a fixed head and tail, and
 * Read parses the bytes into settings that already hold values, so the tests can see which of them
 * a record leaves alone. The last test runs the same settings over a single plane, interleaved
 * pixels and separate planes, and expects equal results.
 */
#include "imaging/persistence/hdr_toning.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "foundation/exceptions.h"
#include "foundation/streams/memory_port.h"
#include "foundation/streams/read_stream.h"
#include "foundation/streams/write_stream.h"

namespace {

using Bytes = std::vector<uint8_t>;
using testing::ElementsAre;

// Method 2, an exposure of 30 and a gamma of 0.5 end every record.
Bytes Record(uint8_t version, const Bytes& middle) {
  // The version is the last byte of a big-endian number, which puts it at index 7, where the tests
  // below look for it.
  Bytes bytes{'h', 'd', 'r', 't', 0, 0, 0, version};
  for (const Bytes& part : {middle, Bytes{0, 0, 0, 2, 0x41, 0xF0, 0, 0, 0x3F, 0, 0, 0}})
    std::ranges::copy(part, std::back_inserter(bytes));
  return bytes;
}

void Read(const Bytes& bytes, HDRToningSettings& settings) {
  SReadStream stream(bytes, std::endian::big);
  ReadHDRToning(stream, settings);
}

// A threshold of 2, a curve called "a" from (0, 9) to (255, 200), a radius of 8.
const Bytes kNewest = Record(3, {0x40, 0, 0, 0,   0, 0,   0, 2, 0, 0, 0, 1, 0, 'a', 0, 2, 0,    2, 0, 9,
                                 0,    0, 0, 200, 0, 255, 1, 0, 0, 0, 0, 0, 0, 0,   0, 0, 0x41, 0, 0, 0});

// The exposure of 30 in the records comes back as 20, its upper limit. Version 1 leaves both the
// radius of 99 and the threshold of 3, version 2 replaces the radius with 8, and version 3
// replaces the threshold too and adds the curve.
TEST(HDRToning, OldRecordsLeaveWhatTheyLack) {
  const std::pair<Bytes, HDRToningSettings> cases[] = {
      {Record(1, {}), {2, 20, 0.5, 99, 3}},
      {Record(2, {0x41, 0, 0, 0}), {2, 20, 0.5, 8, 3}},
      {kNewest, {2, 20, 0.5, 8, 2, {2, {{{0, 9}, {255, 200, false}}}}}},
  };
  for (const auto& [bytes, expected] : cases) {
    HDRToningSettings settings{.radius = 99, .threshold = 3};
    Read(bytes, settings);
    EXPECT_TRUE(settings == expected) << "version " << int{bytes[7]};
  }
}

TEST(HDRToning, WritesWhatItRead) {
  HDRToningSettings settings;
  Read(kNewest, settings);
  MemBlockPort port;
  SWriteStream stream(port, std::endian::big);
  WriteHDRToning(settings.CopyWithExposure(0), stream);
  stream.Finish();
  Bytes expected = kNewest;
  // The record has 60 bytes, so this is index 53, the second byte of the exposure: 0x41F00000 is
  // 30 and 0x41A00000 is 20. The copy made with 0 still writes 20.
  expected[expected.size() - 7] = 0xA0;  // the exposure was limited
  EXPECT_THAT(port.GetBlock()->GetBytes(), testing::ElementsAreArray(expected));
  EXPECT_EQ(GetHDRToningRecordLength(settings), expected.size());
}

TEST(HDRToning, DamageChangesNothing) {
  // The signature, the three versions, the number of points, a level, the method.
  for (const size_t place : {0, 7, 15, 23, 25, 26, 51}) {
    Bytes bytes = kNewest;
    // At index 26 the 17 becomes the high byte of a level, giving 17 * 256 + 9 = 4361 where 255 is
    // the most. The method at index 51 comes after the curve, so settings must not be changed
    // before the whole record has been checked.
    bytes[place] = 17;
    HDRToningSettings settings;
    EXPECT_THROW(Read(bytes, settings), NanoTrellis::OperationFailedException) << place;
    EXPECT_TRUE(settings == HDRToningSettings{});
  }
}

TEST(HDRToning, TonesEveryLayoutAlike) {
  // Each case tones the value 3. Method 0 gives 0.75, which is 3 / (1 + 3); an exposure of -1
  // halves 3 to 1.5, and a gamma of 2 squares that to 2.25.
  const std::pair<HDRToningSettings, float> cases[] = {
      {{}, 3}, {{.method = 0}, 0.75f}, {{.exposure = -1, .gamma = 2}, 2.25f}};
  for (const auto& [settings, expected] : cases) {
    // The leading 7 is the component that toning must copy unchanged. The other three are equal,
    // so their weighted luminance is 3 as well when the weights add up to 1.
    const float gray[] = {7, 3, 3, 3};
    float plane = 0, pixel[4] = {}, planes[] = {3, 3, 3};
    ToneHDRPlane({{gray + 1, 4}, {&plane, 4}, 1, 1}, settings);
    ToneHDRPixels({{gray, 16}, {pixel, 16}, 1, 1}, settings, GetLuminanceWeights());
    ToneHDRPixelsInPlace({{{planes, 4}, {planes + 1, 4}, {planes + 2, 4}}}, 1, 1, settings, GetLuminanceWeights());
    const auto toned = testing::FloatNear(expected, 1e-5f);
    EXPECT_THAT(plane, toned);
    EXPECT_THAT(pixel, ElementsAre(7, toned, toned, toned));
    EXPECT_THAT(planes, testing::Each(toned));
  }
}

}  // namespace
