/*
 * Checks the coding of file data: PackBits rows, TIFF predictors, half and 24-bit floats, samples
 * of a few bits, and helpers for matte alpha and buffer sizes. Encode and Decode wrap the row
 * coder for the PackBits tests. ReadAsTIFF gives an outside judgement, as it wraps a strip in a
 * temporary file, has ImageMagick's convert turn it into grey bytes and returns them, so the test
 * that uses it needs convert on the path.
 */
#include "imaging/suites/file/file_suite.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>
#include <unistd.h>
#include <zlib.h>

#include <bit>
#include <cmath>
#include <cstdio>
#include <filesystem>
#include <fstream>
#include <random>
#include <vector>

#include "imaging/suites/file/packbits.h"

namespace {

using namespace FileSuite;
using testing::ElementsAre;
using Bytes = std::vector<uint8_t>;

// Coding takes two passes: the first measures the row, the second writes it into a buffer of just
// that size. Both have to choose the same packets, which the check of the end pointer enforces.
Bytes Encode(const Bytes& row) {
  uint32_t size = 0;
  PackBitsRowSizes(row.data(), &size, 1, int32_t(row.size()), 0);
  EXPECT_LE(size, MaxPackBitsSize(std::ssize(row)));
  Bytes packed(size);
  uint8_t* end = packed.data();
  PackBitsEncodeRows(row.data(), &end, 1, int32_t(row.size()), 0);
  EXPECT_EQ(end, packed.data() + size);
  return packed;
}

// The row must already have its decoded length, as its size tells the decoder how many bytes to
// produce. The last argument bounds the source, so that cut input gives false.
bool Decode(const Bytes& packed, Bytes& row) {
  const uint8_t* source = packed.data();
  return PackBitsDecodeRows(&source, row.data(), 1, int32_t(row.size()), 0, source + packed.size());
}

template <class Element>
std::vector<Element> MakeRuns(size_t count, unsigned seed) {
  // About one run in 40 is 150 long, more than the 128 bytes a packet can repeat; the others are 1
  // to 3 long, where the choice between a run and a literal is closest.
  std::minstd_rand random(seed);
  std::vector<Element> row;
  while (row.size() < count) row.insert(row.end(), random() % 40 == 0 ? 150 : 1 + random() % 3, Element(random()));
  // The last run may overshoot the count and is cut here.
  row.resize(count);
  return row;
}

// What ImageMagick's libtiff reads, as bytes, from a grey TIFF file with this one strip.
Bytes ReadAsTIFF(const Bytes& strip, uint32_t width, uint32_t height, uint32_t bits, uint32_t compression,
                 uint32_t predictor) {
  // TIFF wants the tags in ascending order. The strip offset (273) is 8 because the strip follows
  // the eight-byte header. Without a predictor, tag 284 with value 1 takes the place of 317, which
  // keeps both the order and the number of entries. Samples of 32 bits are marked as floats by the
  // 3 in tag 339.
  const std::vector<std::array<uint32_t, 2>> tags = {{256, width},
                                                     {257, height},
                                                     {258, bits},
                                                     {259, compression},
                                                     {262, 1},
                                                     {273, 8},
                                                     {277, 1},
                                                     {278, height},
                                                     {279, uint32_t(strip.size())},
                                                     {predictor == 1 ? 284u : 317u, predictor},
                                                     {339, bits == 32 ? 3u : 1u}};
  const auto path = std::filesystem::temp_directory_path() / ("strip-" + std::to_string(getpid()) + ".tif");
  std::ofstream file(path, std::ios::binary);
  // Writes the low byte first on any machine, to match the byte order that the header announces.
  const auto put = [&file](size_t value, int bytes) {
    for (int i = 0; i < bytes; ++i) file.put(char(value >> 8 * i));
  };
  put(0x2A4949, 4);
  // The directory comes right after the header and the strip, so the strip's length has to be
  // known here.
  put(8 + strip.size(), 4);
  for (const uint8_t byte : strip) put(byte, 1);
  put(tags.size(), 2);
  // An entry takes 12 bytes: the tag, type 4 for a 32-bit number, a count of one and the value
  // itself.
  for (const auto& [tag, value] : tags) put(tag, 2), put(4, 2), put(1, 4), put(value, 4);
  put(0, 4);
  // Closing flushes the stream; convert could otherwise read an incomplete file.
  file.close();

  Bytes pixels(width * height);
  FILE* pipe = popen(("convert " + path.string() + " -depth 8 gray:-").c_str(), "r");
  // A short read shrinks the result, so that a failed conversion can't pass as a picture padded
  // with zeros.
  pixels.resize(std::fread(pixels.data(), 1, pixels.size(), pipe));
  EXPECT_EQ(pclose(pipe), 0);
  std::filesystem::remove(path);
  return pixels;
}

Bytes Deflate(const void* data, size_t size) {
  Bytes packed(compressBound(size));
  // On input this is the room in the buffer; compress replaces it with the length used.
  uLongf length = packed.size();
  compress(packed.data(), &length, static_cast<const uint8_t*>(data), size);
  packed.resize(length);
  return packed;
}

TEST(PackBits, ChoosesItsPackets) {
  // A header n up to 127 announces n + 1 literal bytes, and a negative n repeats the next byte 1 -
  // n times: 0xFE is -2, hence three.
  EXPECT_THAT(Encode({1, 2, 2, 2, 3}), ElementsAre(0, 1, 0xFE, 2, 0, 3));
  EXPECT_THAT(Encode({7, 7, 8}), ElementsAre(0xFF, 7, 0, 8));
  // A pair between literals stays literal: five bytes, where splitting it out would take six.
  EXPECT_THAT(Encode({1, 2, 2, 3}), ElementsAre(3, 1, 2, 2, 3));
  // 300 is 128 + 128 + 44; 0x81 is -127 and 0xD5 is -43.
  EXPECT_THAT(Encode(Bytes(300, 9)), ElementsAre(0x81, 9, 0x81, 9, 0xD5, 9));
  for (const int32_t width : {0, 1, 128, 129, 300}) {
    uint32_t size = 0;
    PackBitsConstantSizes(&size, 1, width);
    Bytes packed(size);
    uint8_t* end = packed.data();
    PackBitsConstantRows(9, &end, 1, width);
    EXPECT_EQ(packed, Encode(Bytes(size_t(width), 9))) << width;
  }
}

TEST(PackBits, ComesBackWholeOrFails) {
  const Bytes row = MakeRuns<uint8_t>(700, 1), packed = Encode(row);
  const auto deep_row = MakeRuns<uint16_t>(700, 2);
  Bytes deep_packed(2000);
  const uint16_t* next = deep_row.data();
  uint8_t* end = deep_packed.data();
  PackBitsEncode16(next, end, 700);

  // Tries each possible cut, from nothing to the whole: all but the last must be refused, by both
  // decoders.
  for (size_t size = 0; size <= packed.size(); ++size) {
    const Bytes cut(packed.begin(), packed.begin() + ptrdiff_t(size));
    Bytes by_rows(700), counted(700);
    EXPECT_EQ(Decode(cut, by_rows), size == packed.size());
    EXPECT_EQ(PackBitsDecodeCounted(cut.data(), counted.data(), int32_t(size), 700), size == packed.size());
    EXPECT_TRUE(size < packed.size() || (by_rows == row && counted == row));
  }
  // The encoder has moved end past its last byte, so this loop also finishes with the complete
  // data.
  for (uint8_t* cut_end = deep_packed.data(); cut_end <= end; ++cut_end) {
    std::vector<uint16_t> result(700);
    const uint8_t* source = deep_packed.data();
    uint16_t* destination = result.data();
    EXPECT_EQ(PackBitsDecode16(source, destination, 700, cut_end), cut_end == end);
    EXPECT_TRUE(cut_end < end || (result == deep_row && source == end));
  }
}

TEST(PackBits, DecodersDifferOnOddPackets) {
  Bytes row(2);
  // This decoder skips 0x80 as an empty packet and goes on with the literal 6.
  EXPECT_TRUE(Decode({0, 5, 0x80, 0, 6}, row));
  EXPECT_THAT(row, ElementsAre(5, 6));
  // A literal of three doesn't fit a row of two and fails, rather than being cut.
  EXPECT_FALSE(Decode({2, 1, 2, 3}, row));

  // The counted decoder takes 0x80 as -128, a run of 129, and refuses it when there is room for
  // 128. The 16-bit decoder takes it as a run too, but cuts it to the two samples wanted.
  const uint8_t long_run[] = {0x80, 7, 7};
  EXPECT_TRUE(PackBitsDecodeCounted(long_run, Bytes(129).data(), 2, 129));
  EXPECT_FALSE(PackBitsDecodeCounted(long_run, Bytes(128).data(), 2, 128));
  uint16_t pair[2], *destination = pair;
  const uint8_t* source = long_run;
  EXPECT_TRUE(PackBitsDecode16(source, destination, 2, long_run + 3));
  EXPECT_THAT(pair, ElementsAre(0x707, 0x707));
}

TEST(FileSuite, WritesWhatTIFFReadersRead) {
  const Bytes pixels = MakeRuns<uint8_t>(900, 3);
  Bytes strip;
  // Rows are packed one by one, as TIFF allows no packet to cross a row's end.
  for (auto row = pixels.begin(); row != pixels.end(); row += 300)
    std::ranges::copy(Encode({row, row + 300}), back_inserter(strip));
  EXPECT_EQ(ReadAsTIFF(strip, 300, 3, 8, 32773, 1), pixels);

  Bytes differences = pixels;
  DifferenceRows(differences.data(), 3, 300, 1);
  EXPECT_EQ(ReadAsTIFF(Deflate(differences.data(), 900), 300, 3, 8, 8, 2), pixels);

  std::vector<float> floats;
  for (const uint8_t pixel : pixels) floats.push_back(float(pixel) / 255);
  const std::vector<float> original = floats;
  // One row of 300 floats at four bytes each.
  Bytes scratch(1200);
  FloatPredictorEncode(reinterpret_cast<uint8_t*>(floats.data()), 3, 300, 1, 4, scratch.data());
  EXPECT_EQ(ReadAsTIFF(Deflate(floats.data(), 3600), 300, 3, 32, 8, 3), pixels);
  FloatPredictorDecode(reinterpret_cast<uint8_t*>(floats.data()), 3, 300, 1, 4, scratch.data());
  EXPECT_EQ(floats, original);
}

uint16_t ToHalf(float value) {
  uint16_t half = 0;
  FloatToHalfRect(&value, &half, 1, 1, 0, 0, 4, 2);
  return half;
}

float FromHalf(uint16_t half) {
  float value = 0;
  HalfToFloatRect(&half, &value, 1, 1, 0, 0, 2, 4);
  return value;
}

TEST(FileSuite, HalvesRoundToNearestAndTiesAwayFromZero) {
  for (uint16_t half = 0; half < 0x7C00; ++half) {
    // Below 1024 there is no implicit leading bit and a step is 2^-24. Above, 0x3C00 for example
    // gives 1024 * 2^(15 - 25), which is 1.
    const float exact =
        half < 1024 ? std::ldexp(float(half), -24) : std::ldexp(float(1024 + half % 1024), half / 1024 - 25);
    // The largest finite half is 65504 and its successor is infinity, so the mean would be
    // infinite; 65520 is halfway to 65536, the next value the step of 32 would reach.
    const float tie = half == 0x7BFF ? 65520 : (exact + FromHalf(half + 1)) / 2;
    ASSERT_EQ(FromHalf(half), exact);
    ASSERT_EQ(ToHalf(-exact), half | 0x8000);
    ASSERT_EQ(ToHalf(std::nextafter(tie, 0.0f)), half);
    ASSERT_EQ(ToHalf(tie), half + 1);
  }
  EXPECT_EQ(FromHalf(ToHalf(1e30f)), INFINITY);
  // This NaN has just its lowest bit set, which narrowing to ten mantissa bits would drop, leaving
  // infinity.
  EXPECT_TRUE(std::isnan(FromHalf(ToHalf(std::bit_cast<float>(0x7F800001)))));
}

TEST(FileSuite, FloatsOf24BitsAreCut) {
  // Near 1.5 the 16 mantissa bits are 2^-16 apart, so the extra 2^-17 is cut off. 1e-30 falls
  // below the range and becomes 0, 1e30 above it and becomes infinity.
  float values[] = {1, -1.5f - 0x1p-17f, 1e-30f, 1e30f, NAN};
  Float24 small[5];
  FloatToFloat24Rect(values, small, 1, 5, 0, 0, 4, 3);
  EXPECT_THAT(small[1].bytes, ElementsAre(0, 0x80, 0x80 | 63));
  Float24ToFloatRect(small, values, 1, 5, 0, 0, 3, 4);
  EXPECT_THAT(values, ElementsAre(1, -1.5f, 0, INFINITY, testing::IsNan()));
}

TEST(FileSuite, PacksAndUnpacksSmallSamples) {
  const uint8_t packed[] = {0xF0, 0x1B, 0xFF};
  uint8_t samples[3], bytes[2] = {};
  // Takes every second nibble, F, 1 and F, and scales 15 to 255, so 1 becomes 17.
  UnpackSamples<4>(packed, samples, 1, 3, 0, 2, 0, 0, true);
  EXPECT_THAT(samples, ElementsAre(255, 17, 255));
  UnpackSamples<1>(packed, samples, 1, 3, 3, 1, 0, 0, true);
  EXPECT_THAT(samples, ElementsAre(255, 0, 0));
  // Starts at the sixth two-bit sample, inside 0x1B, and leaves the values unscaled.
  UnpackRow<2>(packed, samples, 3, 5);
  EXPECT_THAT(samples, ElementsAre(1, 2, 3));
  PackRow<4>(samples, bytes, 3);
  EXPECT_THAT(bytes, ElementsAre(0x12, 0x30));

  const uint8_t twelve_bits[] = {0, 0x0F, 0xFF};
  uint16_t deep[2];
  Unpack12Bit(twelve_bits, deep, 1, 2, 0, 1, 0, 0);
  EXPECT_THAT(deep, ElementsAre(0, 32768));

  // 0x7C30 holds 31, 1 and 16 in five bits each. Repeating the high bits below gives 255, 8 and
  // 132 (16 * 8 + 4).
  const uint8_t word[] = {0x7C, 0x30};
  UnpackRGB555(word, samples, samples + 1, samples + 2, 1);
  EXPECT_THAT(samples, ElementsAre(255, 8, 132));
  PackRGB555(samples, samples + 1, samples + 2, bytes, 1);
  EXPECT_THAT(bytes, ElementsAre(0x7C, 0x30));
}

TEST(FileSuite, FindsTheOpacityOfAPictureDrawnTwice) {
  const uint8_t over_black[] = {0, 255, 255, 255, 0, 100, 50, 0};
  // The planes come in as the picture over white and leave as the picture over black. The second
  // pixel differs by 127 in each channel, so its alpha is 255 - 127 = 128.
  uint8_t red[] = {255, 227}, green[] = {255, 177}, blue[] = {255, 127}, alpha[2];
  bool transparent = false, gray = true, black_white = true;
  SplitMatteAlpha(over_black, red, green, blue, alpha, 1, 2, 8, 2, transparent, gray, black_white);
  EXPECT_THAT(alpha, ElementsAre(255, 128));
  EXPECT_THAT(green, ElementsAre(255, 50));
  EXPECT_TRUE(transparent && !gray && !black_white);
  EXPECT_TRUE(TestEqualChannels(over_black, 1, 1, 0) && !TestEqualChannels(over_black, 2, 1, 4));
  EXPECT_TRUE(TestBlackWhiteChannel(over_black, 1, 1, 0) && !TestFirstByteSet(over_black, 1, 2, 0));
}

TEST(FileSuite, ChoosesBufferSizes) {
  EXPECT_THAT((std::array{ChooseBufferSize(100, 0), ChooseBufferSize(-1, 1 << 30), ChooseBufferSize(50000, 0)}),
              ElementsAre(1024, 65536, 32768));
}

TEST(FileSuite, ShiftsFlipsAndNarrowsSamples) {
  const uint8_t bits[] = {1, 0, 1};
  Bytes samples{0x81, 3, 0};
  // Each sample moves up one bit and takes the new bit below: 0x81 loses its top bit and becomes
  // 3. The flip then touches the first and third samples.
  ShiftInBitPlane(bits, samples.data(), 1, 3, 3);
  FlipSignBit8(samples.data(), 2, 2);
  EXPECT_THAT(samples, ElementsAre(0x83, 6, 0x81));

  const double doubles[] = {0.1, 7, -2};
  float floats[2];
  // The steps are in bytes, so 16 passes over the 7.
  DoubleToFloatRect(doubles, floats, 1, 2, 0, 0, 16, 4);
  EXPECT_THAT(floats, ElementsAre(0.1f, -2));
}

}  // namespace
