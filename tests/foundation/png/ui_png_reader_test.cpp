/*
 * Tests the PNG reader against small files made in memory with libpng. Encode writes a 9 by 9
 * picture whose samples come from Sample, Decode reads it into a quad buffer, and the tests
 * compare pixels with the same formula. Other cases damage single header bytes or use unsupported
 * colour types and look for the matching message key. The last test writes rows straight into a
 * buffer.
 */
#include "foundation/png/ui_png_reader.h"

#include <gmock/gmock.h>
#include <png.h>

#include "foundation/exceptions.h"
#include "foundation/streams/memory_port.h"

namespace {

constexpr int kSide = 9;

struct Kind {
  int color_type = PNG_COLOR_TYPE_RGBA;
  int depth = 8;
  int interlace = PNG_INTERLACE_NONE;
  // Zero leaves the gAMA chunk out of the file.
  double gamma = 0;
};

// Wraps modulo 256. At (0, 0) the four channels are 0, 64, 128 and 192, so swapped channels are
// noticed.
uint8_t Sample(int x, int y, int index) { return uint8_t(x * 23 + y * y * 5 + index * 64); }

std::vector<uint8_t> Encode(const Kind& kind) {
  std::vector<uint8_t> file;
  png_structp png = png_create_write_struct(PNG_LIBPNG_VER_STRING, nullptr, nullptr, nullptr);
  png_infop info = png_create_info_struct(png);
  png_set_write_fn(
      png, &file,
      [](png_structp from, png_bytep bytes, size_t count) {
        std::copy_n(bytes, count, std::back_inserter(*static_cast<std::vector<uint8_t>*>(png_get_io_ptr(from))));
      },
      nullptr);
  png_set_compression_buffer_size(png, 40);  // several IDAT chunks
  png_set_IHDR(png, info, kSide, kSide, kind.depth, kind.color_type, kind.interlace, 0, 0);
  png_color palette[256] = {};
  if (kind.color_type == PNG_COLOR_TYPE_PALETTE) png_set_PLTE(png, info, palette, 256);
  if (kind.gamma > 0) png_set_gAMA(png, info, kind.gamma);
  // Eight bytes are enough for a pixel of four channels with 16 bits each.
  uint8_t bytes[kSide][kSide * 8] = {};
  png_bytep rows[kSide];
  const int samples = png_get_channels(png, info), step = kind.depth == 16 ? 2 : 1;
  for (int y = 0; y < kSide; ++y) {
    rows[y] = bytes[y];
    // With 16 bits only the first, high byte of a sample is set and the low one stays 0, so the
    // reader's 8-bit result can be compared with Sample directly.
    for (int i = 0; i < kSide * samples; ++i) bytes[y][i * step] = Sample(i / samples, y, i % samples);
  }
  png_set_rows(png, info, rows);
  png_write_png(png, info, 0, nullptr);
  png_destroy_write_struct(&png, &info);
  return file;
}

NativeQuadBuffer Decode(std::vector<uint8_t> file) {
  StaticRamFile port(file);
  NativeQuadBuffer picture;
  ReadPNGToNativeQuadBuffer(port, picture);
  return picture;
}

TEST(UIPngReader, ReadsColourInEveryForm) {
  for (const Kind kind : {Kind{},
                          {PNG_COLOR_TYPE_RGBA, 8, PNG_INTERLACE_ADAM7},
                          {PNG_COLOR_TYPE_RGB, 8, 0, 0.4545},
                          {PNG_COLOR_TYPE_RGB, 16, PNG_INTERLACE_ADAM7}}) {
    const NativeQuadBuffer picture = Decode(Encode(kind));
    ASSERT_EQ(picture.GetBounds(), GRect::FromSize(kSide, kSide));
    for (int y = 0; y < kSide; ++y) {
      for (int x = 0; x < kSide; ++x) {
        const uint8_t alpha = kind.color_type == PNG_COLOR_TYPE_RGBA ? Sample(x, y, 3) : 255;
        ASSERT_EQ(picture.At({x, y}), (NativeQuad{Sample(x, y, 2), Sample(x, y, 1), Sample(x, y, 0), alpha}));
      }
    }
  }
}

TEST(UIPngReader, BrightensLinearColoursButNotAlpha) {
  // The file's red 0, green 64 and blue 128 are linear; 255 * (64 / 255) ^ (1 / 2.2) is about 136,
  // and 128 gives 186 likewise. Alpha 192 stays.
  EXPECT_EQ(Decode(Encode({.gamma = 1})).At({0, 0}), (NativeQuad{186, 136, 0, 192}));
}

TEST(UIPngReader, SaysWhatItRefuses) {
  // Byte 1 belongs to the signature. In the header chunk, 24 is the depth, 25 the colour type and
  // 28 the interlace method; 22 is the third byte of the height, so 0x30 turns 9 into 0x3009. The
  // chunk's checksum is not renewed.
  const auto with_byte = [](size_t index, uint8_t value) {
    std::vector<uint8_t> file = Encode({});
    file[index] = value;
    return file;
  };
  const std::pair<std::vector<uint8_t>, const char*> cases[] = {
      {Encode({PNG_COLOR_TYPE_GRAY, 1}), "BitmapUnimplemented"},
      {Encode({PNG_COLOR_TYPE_GRAY}), "GrayScaleUnimplemented"},
      {Encode({PNG_COLOR_TYPE_GA}), "GrayscaleAlpha"},
      {Encode({PNG_COLOR_TYPE_PALETTE}), "PaletteColor"},
      {with_byte(1, 'Q'), "BadPNGSignature"},
      {with_byte(24, 3), "BadPNGBitDepth"},
      {with_byte(28, 2), "BadPNGInterlace"},
      {with_byte(25, 5), "BadPNGFile"},
      {with_byte(22, 0x30), "BadPNGFile"}};
  for (const auto& [file, key] : cases) {
    try {
      Decode(file);
      ADD_FAILURE() << key;
    } catch (const NanoTrellis::StringException& failure) {
      EXPECT_THAT(failure.GetMessageKey().GetKeyText(), testing::HasSubstr(key));
    }
  }
}

TEST(NativeQuadBuffer, DropsWhatLiesOutside) {
  NativeQuadBuffer picture;
  picture.Allocate({5, 5, 6, 6});
  const NativeQuad source[] = {{1}, {2}, {3}, {4}};
  // The picture holds only pixel (5, 5), which is the fourth of this 2 by 2 source with rows of 8
  // bytes.
  picture.WriteNativeRows({4, 4, 6, 6}, &source[0].blue, false, 8);
  EXPECT_EQ(picture.At({5, 5}), (NativeQuad{4, 0, 0, 255}));
}

}  // namespace
