#include "foundation/png/ui_png_reader.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <numeric>
#include <vector>

#include "foundation/exceptions.h"
#include "foundation/png/png_row_reader.h"
#include "foundation/streams/read_stream.h"
#include "foundation/text/four_char_code.h"

using NanoTrellis::ThrowOperationFailedText;

namespace {

constexpr const char* kBadFile = "$$$/Err/Trellis/PNGReader/BadPNGFile=The PNG file could not be parsed.";
constexpr uint32_t kMaxSide = 16'384;
constexpr size_t kChecksumBytes = 4;

enum class ColorType : uint8_t { kGray = 0, kRGB = 2, kPalette = 3, kGrayAlpha = 4, kRGBA = 6 };

struct Header {
  int32_t width = 0;
  int32_t height = 0;
  uint8_t bit_depth = 0;
  ColorType color_type{};
  bool interlaced = false;

  bool HasAlpha() const { return color_type == ColorType::kRGBA; }
  size_t GetSampleCount() const { return HasAlpha() ? 4 : 3; }
  size_t GetPixelBytes() const { return GetSampleCount() * bit_depth / 8; }
};

struct Chunk {
  uint32_t size;
  uint32_t type;
};

using GammaTable = std::array<uint8_t, 256>;

Chunk ReadChunkStart(SReadStream& stream) {
  const uint32_t size = stream.ReadULong();
  if (size > INT32_MAX) ThrowOperationFailedText(kBadFile);
  return {size, stream.ReadOSType()};
}

void RequireColor(const Header& header) {
  switch (header.color_type) {
    case ColorType::kGray:
      ThrowOperationFailedText(
          header.bit_depth == 1
              ? "$$$/Err/Trellis/PNGFormat/BitmapUnimplemented=PNG bitmaps are not yet supported."
              : "$$$/Err/Trellis/PNGFormat/GrayScaleUnimplemented=PNG grayscale images are not yet supported.");
    case ColorType::kGrayAlpha:
      ThrowOperationFailedText(
          "$$$/Err/Trellis/PNGFormat/GrayscaleAlphaUnimplemented="
          "PNG grayscale-with-alpha files are not yet supported.");
    case ColorType::kPalette:
      ThrowOperationFailedText(
          header.bit_depth > 8
              ? kBadFile
              : "$$$/Err/Trellis/PNGFormat/PaletteColor=PNG indexed color images are not yet supported.");
    case ColorType::kRGB:
    case ColorType::kRGBA:
      if (header.bit_depth >= 8) return;
  }
  ThrowOperationFailedText(kBadFile);
}

Header ReadHeader(SReadStream& stream) {
  std::array<uint8_t, kPngSignature.size()> signature;
  stream.ReadBytes(signature);
  if (signature != kPngSignature)
    ThrowOperationFailedText("$$$/Err/Trellis/PNGReader/BadPNGSignature=The internal file signature is incorrect.");
  if (ReadChunkStart(stream).type != FourCC("IHDR")) ThrowOperationFailedText(kBadFile);

  const uint32_t width = stream.ReadULong(), height = stream.ReadULong();
  if (width == 0 || std::max(width, height) > kMaxSide) ThrowOperationFailedText(kBadFile);
  const uint8_t bit_depth = stream.ReadByte();
  if (!std::has_single_bit(bit_depth) || bit_depth > 16)
    ThrowOperationFailedText("$$$/Err/Trellis/PNGReader/BadPNGBitDepth=The image has an invalid bit depth.");
  const auto color_type = ColorType(stream.ReadByte());
  stream.Skip(2);  // the methods of compression and filtering, of which there is one each
  const uint8_t interlace = stream.ReadByte();
  if (interlace > 1)
    ThrowOperationFailedText("$$$/Err/Trellis/PNGReader/BadPNGInterlace=The image has an unknown interlace type.");
  stream.Skip(kChecksumBytes);
  return {int32_t(width), int32_t(height), bit_depth, color_type, interlace == 1};
}

// `gamma` counts in 100,000ths; pictures for the usual screen, and those without a gamma, stay as they are.
GammaTable MakeGammaTable(uint32_t gamma) {
  constexpr int64_t kUsual = 45'000, kTolerance = 1'000;
  constexpr double kScreenGamma = 2.2;
  GammaTable table;
  std::iota(table.begin(), table.end(), 0);
  if (gamma == 0 || std::abs(gamma - kUsual) < kTolerance) return table;
  const double exponent = 1 / (gamma / 100'000.0 * kScreenGamma);
  for (uint8_t& level : table) level = uint8_t(std::pow(level / 255.0, exponent) * 255 + 0.5);
  return table;
}

// What follows the header, up to the end of the pixels.
struct Body {
  uint32_t gamma = 0;
  std::vector<uint8_t> data;
};

Body ReadBody(SReadStream& stream) {
  Body body;
  Chunk chunk = ReadChunkStart(stream);
  for (; chunk.type != FourCC("IDAT"); chunk = ReadChunkStart(stream)) {
    const uint64_t end = stream.GetPosition() + chunk.size + kChecksumBytes;
    if (chunk.type == FourCC("gAMA")) body.gamma = stream.ReadULong();
    stream.SetPosition(end);
  }
  for (; chunk.type == FourCC("IDAT"); chunk = ReadChunkStart(stream)) {
    const std::vector<uint8_t> piece = stream.ReadBlock(chunk.size);
    body.data.insert(body.data.end(), piece.begin(), piece.end());
    if (stream.GetRemaining() < kChecksumBytes + sizeof(Chunk)) break;  // the closing chunk isn't needed
    stream.Skip(kChecksumBytes);
  }
  return body;
}

// Puts the pixels of a scanline at their places in a whole row of 8-bit samples; 16 bits keep their first byte.
void PlacePixels(const Header& header, const GammaTable& gamma, const PngScanline& line, const uint8_t* from,
                 uint8_t* row) {
  const size_t samples = header.GetSampleCount(), sample_bytes = header.bit_depth / 8;
  for (int32_t i = 0; i < line.pixels; ++i) {
    uint8_t* const to = row + size_t(line.pass->first_column + i * line.pass->column_step) * samples;
    for (size_t sample = 0; sample < samples; ++sample, from += sample_bytes)
      to[sample] = sample < 3 ? gamma[*from] : *from;
  }
}

class NativeQuadBufferDataHandler : public Trellis::IPNGDataHandler {
 public:
  explicit NativeQuadBufferDataHandler(NativeQuadBuffer& buffer) : buffer_(buffer) {}

  void BeginImage(int32_t width, int32_t height, bool) override { buffer_.Allocate(GRect::FromSize(width, height)); }
  void WriteRows(const GRect& area, const uint8_t* source, bool has_alpha, size_t row_bytes,
                 size_t pixel_step) override {
    buffer_.WriteRows(area, source, has_alpha, row_bytes, pixel_step);
  }

 private:
  NativeQuadBuffer& buffer_;
};

}  // namespace

void ReadPNGImage(SReadStream& stream, Trellis::IPNGDataHandler& handler, bool* has_alpha) {
  const Header header = ReadHeader(stream);
  RequireColor(header);
  const Body body = ReadBody(stream);
  const GammaTable gamma = MakeGammaTable(body.gamma);
  const size_t pixel_bytes = header.GetPixelBytes();
  PngRowReader rows(body.data, header.height, size_t(header.width) * pixel_bytes, pixel_bytes, kBadFile);
  handler.BeginImage(header.width, header.height, header.HasAlpha());

  // The passes of an interlaced picture each fill gaps all over it, so it is handed over whole.
  const size_t row_bytes = size_t(header.width) * header.GetSampleCount();
  std::vector<uint8_t> pixels(row_bytes * size_t(header.interlaced ? header.height : 1));
  const auto deliver = [&](int32_t top, int32_t bottom) {
    handler.WriteRows({0, top, header.width, bottom}, pixels.data(), header.HasAlpha(), row_bytes,
                      header.GetSampleCount());
  };
  for (const PngScanline& line : ListScanlines(header.width, header.height, header.interlaced)) {
    const std::vector<uint8_t>& row = rows.Read(line.pass, size_t(line.pixels) * pixel_bytes);
    PlacePixels(header, gamma, line, row.data(), &pixels[header.interlaced ? size_t(line.row) * row_bytes : 0]);
    if (!header.interlaced) deliver(line.row, line.row + 1);
  }
  if (header.interlaced) deliver(0, header.height);
  if (has_alpha) *has_alpha = header.HasAlpha();
}

void ReadPNGToNativeQuadBuffer(FilePort& port, NativeQuadBuffer& buffer, bool* has_alpha) {
  SReadStream stream(port, std::endian::big);
  NativeQuadBuffer picture;
  NativeQuadBufferDataHandler handler(picture);
  ReadPNGImage(stream, handler, has_alpha);
  buffer = std::move(picture);
}
