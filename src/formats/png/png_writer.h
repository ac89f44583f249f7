#pragma once

#include <array>
#include <cstdint>
#include <functional>
#include <span>
#include <string_view>

#include "foundation/png/png_scanlines.h"
#include "foundation/streams/write_stream.h"
#include "foundation/text/unicode_string.h"
#include "foundation/values/native_quad.h"
#include "framework/core/progress_scope.h"

// What a PNG file can hold; we write 8 bits a sample.
enum class PngColorType : uint8_t { kGray = 0, kRGB = 2, kPalette = 3, kGrayAlpha = 4, kRGBA = 6 };

constexpr size_t GetSampleCount(PngColorType type) {
  constexpr uint8_t kCounts[] = {1, 0, 3, 1, 2, 0, 4};
  return kCounts[size_t(type)];
}

// Keywords of texts.
inline constexpr std::string_view kPngCaptionKeyword = "ALTTag";
inline constexpr std::string_view kPngDescriptionKeyword = "Description";
inline constexpr std::string_view kPngCopyrightKeyword = "Copyright";
inline constexpr std::string_view kPngXmpKeyword = "XML:com.adobe.xmp";  // as the XMP standard has it

struct PngPicture {
  int32_t width = 0;
  int32_t height = 0;
  PngColorType color_type = PngColorType::kRGB;
  bool interlaced = false;

  size_t GetPixelBytes() const { return GetSampleCount(color_type); }
};

// Writes a PNG file chunk by chunk; the stream's byte order must be big-endian.
class PngWriter {
 public:
  explicit PngWriter(SWriteStream& out) : out_(out) {}

  void WriteHeader(const PngPicture& picture);  // the signature and what the picture is like
  void WriteResolution(uint32_t pixels_per_meter);
  void WriteChunk(std::string_view type, std::span<const uint8_t> data);
  // A text in Mac OS Roman, and one in UTF-8. Neither writes anything for an empty text.
  void WriteText(std::string_view keyword, const NanoTrellis::UnicodeString& text);
  void WriteInternationalText(std::string_view keyword, std::string_view utf8);
  void WritePalette(std::span<const NativeQuad> colors);
  void WriteTransparentIndex(int index);  // all colours before it are opaque

  // Fills `pixels` with one row of the picture. Called for any row, in any order, from several threads.
  using RowSource = std::function<void(int32_t y, uint8_t* pixels)>;
  void WritePixels(const PngPicture& picture, const RowSource& source, LProgressScope& progress);

  void WriteEnd() { WriteChunk("IEND", {}); }

 private:
  SWriteStream& out_;
};
