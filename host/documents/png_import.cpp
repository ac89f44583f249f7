#include "host/documents/png_import.h"

#include <png.h>

#include <bit>
#include <charconv>
#include <csetjmp>
#include <cstring>

#include "host/big_endian.h"
#include "host/documents/color_conversion.h"
#include "host/documents/exif_block.h"
#include "host/documents/picture_texts.h"
#include "host/documents/png_pixels.h"
#include "host/failure.h"
#include "host/interrupt.h"
#include "platform/colors/color_engine.h"
#include "platform/png_prediction.h"

namespace {

// The library makes room for whatever length a chunk promises, so that everything must be there first. Returns what
// follows the last chunk of pixels.
std::span<const uint8_t> FindEndOfPixels(std::span<const uint8_t> bytes, bool& is_animated) {
  constexpr size_t kSignatureSize = 8;
  constexpr size_t kChecksumSize = 4;
  constexpr uint32_t kPixels = 0x49444154;      // IDAT
  constexpr uint32_t kLaterFrame = 0x66644154;  // fdAT
  constexpr uint32_t kLastChunk = 0x49454E44;   // IEND
  BigEndianReader file(bytes);
  std::span<const uint8_t> behind;
  try {
    file.GetBytes(kSignatureSize);
    for (uint32_t type = 0; type != kLastChunk;) {
      const size_t length = file.Get32();
      type = file.Get32();
      file.GetBytes(length + kChecksumSize);
      if (type == kPixels) behind = BigEndianReader(file).GetRest();
      is_animated |= type == kLaterFrame;
    }
  } catch (const Failure&) {
    throw Failure("the PNG data is damaged: the picture is incomplete");
  }
  return behind;
}

// What a decoding run needs. libpng leaves a failed run by longjmp, so nothing that owns memory may live on the stack
// between.
struct PngDecoder {
  explicit PngDecoder(std::span<const uint8_t> bytes)
      : rest(bytes), length(bytes.size()), behind_pixels(FindEndOfPixels(bytes, is_animated)) {}

  std::span<const uint8_t> rest;
  size_t length;
  bool is_animated = false;
  std::span<const uint8_t> behind_pixels;
  png_structp png = nullptr;
  png_infop info = nullptr;
  Picture picture;
  std::vector<png_bytep> rows;
  std::vector<uint16_t> deep_samples;  // when they are to become sRGB
  bool has_gray_profile = false;
  int orientation = kUprightOrientation;
  char error[200] = "";

  ~PngDecoder() { png_destroy_read_struct(&png, &info, nullptr); }
};

void Read(png_structp png, png_bytep data, size_t count) {
  PngDecoder& decoder = *static_cast<PngDecoder*>(png_get_io_ptr(png));
  if (count > decoder.rest.size()) png_error(png, "the picture is incomplete");
  std::memcpy(data, decoder.rest.data(), count);
  decoder.rest = decoder.rest.subspan(count);
}

void Fail(png_structp png, png_const_charp message) {
  PngDecoder& decoder = *static_cast<PngDecoder*>(png_get_error_ptr(png));
  std::strncpy(decoder.error, message, sizeof decoder.error - 1);
  png_longjmp(png, 1);
}

void Ignore(png_structp, png_const_charp) {}

void StopWhenInterrupted(png_structp png, png_uint_32, int) {
  if (WasInterrupted()) png_error(png, "cancelled");
}

// Texts and profiles are packed, and may unfold to a thousand times their size. What is beyond is left out.
void LimitChunks(png_structp png) {
  constexpr int kMostTexts = 64;
  constexpr size_t kLargestChunk = 4 << 20;
  png_set_chunk_cache_max(png, kMostTexts);
  png_set_chunk_malloc_max(png, kLargestChunk);
}

// Every kind of PNG becomes red, green, blue and alpha: with eight bits each, or 16 in this machine's byte order.
void AskForRGBA(png_structp png, png_infop info, bool is_deep) {
  png_set_expand(png);
  if (!is_deep) png_set_scale_16(png);
  if (is_deep && std::endian::native == std::endian::little) png_set_swap(png);
  png_set_gray_to_rgb(png);
  png_set_add_alpha(png, is_deep ? 0xFFFF : 0xFF, PNG_FILLER_AFTER);
  png_set_interlace_handling(png);
  png_read_update_info(png, info);
}

void ReadResolution(png_structp png, png_infop info, Picture& picture) {
  constexpr double kMetresPerInch = 0.0254;
  const png_uint_32 per_metre = png_get_pixels_per_meter(png, info);
  if (per_metre != 0) picture.resolution = per_metre * kMetresPerInch;
}

void ReadProfile(png_structp png, png_infop info, Picture& picture) {
  png_charp name;
  png_bytep data;
  png_uint_32 length;
  int compression;
  if (png_get_iCCP(png, info, &name, &compression, &data, &length) != 0) picture.profile.assign(data, data + length);
}

// Without a profile, gamma and primaries may say what the samples mean.
void ReadGammaAndPrimaries(png_structp png, png_infop info, Picture& picture) {
  if (png_get_valid(png, info, PNG_INFO_iCCP | PNG_INFO_sRGB) != 0) return;
  double encoding = 0;
  if (png_get_gAMA(png, info, &encoding) == 0 || encoding <= 0) return;
  Primaries primaries = kSRGBPrimaries;
  auto& [white, red, green, blue] = primaries;
  png_get_cHRM(png, info, &white.x, &white.y, &red.x, &red.y, &green.x, &green.y, &blue.x, &blue.y);
  picture.profile = MakeProfile(1 / encoding, primaries);
}

// What has no chunk of its own is kept as text: an empty line, the name, the length, then lines of hexadecimal digits.
Bytes ReadRawProfile(std::string_view text) {
  for (int line = 0; line < 3; ++line) text.remove_prefix(text.find('\n') + 1);
  std::string digits(text);
  std::erase(digits, '\n');
  Bytes bytes(digits.size() / 2);
  for (size_t i = 0; i < bytes.size(); ++i) std::from_chars(&digits[2 * i], &digits[2 * i + 2], bytes[i], 16);
  return bytes;
}

// The format's own texts go first, then XMP, IPTC and EXIF.
void ReadNotes(PngDecoder& decoder) {
  PictureTexts& texts = decoder.picture.texts;
  PictureTexts xmp, iptc;
  png_textp chunks = nullptr;
  const int count = png_get_text(decoder.png, decoder.info, &chunks, nullptr);
  for (const png_text& chunk : std::span(chunks, size_t(count))) {
    const std::string_view keyword = chunk.key;
    if (keyword == "Description") texts.caption = MakePictureText(chunk.text);
    if (keyword == "Author") texts.author = MakePictureText(chunk.text);
    if (keyword == "Copyright") texts.copyright = MakePictureText(chunk.text);
    if (keyword == "XML:com.adobe.xmp") xmp = ReadXmpTexts(chunk.text);
    if (keyword == "Raw profile type xmp") {
      const Bytes packet = ReadRawProfile(chunk.text);
      FillInTexts(xmp, ReadXmpTexts(std::string(packet.begin(), packet.end())));
    }
    if (keyword == "Raw profile type iptc" || keyword == "Raw profile type 8bim")
      FillInTexts(iptc, ReadIptcTexts(ReadRawProfile(chunk.text)));
  }
  FillInTexts(texts, xmp);
  FillInTexts(texts, iptc);
  png_uint_32 length = 0;
  png_bytep exif = nullptr;
  if (png_get_eXIf_1(decoder.png, decoder.info, &length, &exif) == 0) return;
  const ExifNotes notes = ReadExifNotes({exif, length});
  FillInTexts(texts, notes.texts);
  decoder.orientation = notes.orientation;
}

void CheckSize(PngDecoder& decoder) {
  const size_t packed = png_get_rowbytes(decoder.png, decoder.info) * png_get_image_height(decoder.png, decoder.info);
  if (packed / platform::kMostUnpacked > decoder.length) png_error(decoder.png, "the picture is incomplete");
}

void ListRows(PngDecoder& decoder, bool is_deep) {
  Picture& picture = decoder.picture;
  if (is_deep) decoder.deep_samples.resize(picture.rgba.size());
  for (int y = 0; y < picture.height; ++y) {
    const size_t start = size_t(y) * size_t(picture.width) * 4;
    decoder.rows.push_back(is_deep ? reinterpret_cast<png_bytep>(&decoder.deep_samples[start]) : picture.Row(y));
  }
}

// Large pictures are worth another core. False when libpng has to read the pixels.
bool ReadFast(PngDecoder& decoder) {
  constexpr size_t kWorthAnotherCore = 4 << 20;  // bytes
  constexpr size_t kChunkHeader = 8;             // has been read
  const bool is_plain = png_get_bit_depth(decoder.png, decoder.info) == 8 &&
                        png_get_color_type(decoder.png, decoder.info) != PNG_COLOR_TYPE_PALETTE &&
                        png_get_valid(decoder.png, decoder.info, PNG_INFO_tRNS) == 0 &&
                        png_get_interlace_type(decoder.png, decoder.info) == PNG_INTERLACE_NONE;
  const std::span pixels(decoder.rest.data() - kChunkHeader, decoder.behind_pixels.data());
  if (!is_plain || decoder.picture.rgba.size() < kWorthAnotherCore ||
      !ReadPngPixels(pixels, png_get_channels(decoder.png, decoder.info), decoder.picture))
    return false;
  decoder.rest = decoder.behind_pixels;
  // Otherwise libpng would look for pixels that it hasn't read.
  png_set_keep_unknown_chunks(decoder.png, PNG_HANDLE_CHUNK_NEVER, reinterpret_cast<png_const_bytep>("IDAT"), 1);
  return true;
}

void Decode(PngDecoder& decoder, DeepColors deep_colors) {
  png_read_info(decoder.png, decoder.info);
  CheckSize(decoder);
  const bool is_gray = (png_get_color_type(decoder.png, decoder.info) & PNG_COLOR_MASK_COLOR) == 0;
  decoder.picture = Picture(int(png_get_image_width(decoder.png, decoder.info)),
                            int(png_get_image_height(decoder.png, decoder.info)));
  ReadResolution(decoder.png, decoder.info, decoder.picture);
  ReadProfile(decoder.png, decoder.info, decoder.picture);
  decoder.has_gray_profile = is_gray && !decoder.picture.profile.empty();
  ReadGammaAndPrimaries(decoder.png, decoder.info, decoder.picture);
  const bool is_deep = deep_colors != DeepColors::kKeepSpace && !decoder.picture.profile.empty() &&
                       png_get_bit_depth(decoder.png, decoder.info) == 16 &&
                       platform::ColorProfile(decoder.picture.profile) != platform::ColorProfile::SRGB();
  if (!ReadFast(decoder)) {
    AskForRGBA(decoder.png, decoder.info, is_deep);
    ListRows(decoder, is_deep);
    png_read_image(decoder.png, decoder.rows.data());
  }
  png_read_end(decoder.png, decoder.info);  // notes may follow the pixels
  ReadNotes(decoder);
  if (decoder.is_animated) decoder.picture.warning = " is animated, but only its first frame is taken";
}

}  // namespace

Picture DecodePNG(std::span<const uint8_t> bytes, DeepColors deep_colors) {
  PngDecoder decoder(bytes);
  decoder.png = png_create_read_struct(PNG_LIBPNG_VER_STRING, &decoder, Fail, Ignore);
  if (decoder.png != nullptr) decoder.info = png_create_info_struct(decoder.png);
  if (decoder.info == nullptr) throw std::bad_alloc();
  png_set_read_fn(decoder.png, &decoder, Read);
  png_set_read_status_fn(decoder.png, StopWhenInterrupted);
  LimitChunks(decoder.png);
  if (setjmp(png_jmpbuf(decoder.png)) != 0) {
    if (WasInterrupted()) throw Canceled();
    throw Failure(std::string("the PNG data is damaged: ") + decoder.error);
  }
  Decode(decoder, deep_colors);
  if (!decoder.deep_samples.empty()) {
    ConvertDeepToSRGB(decoder.deep_samples, decoder.has_gray_profile, decoder.picture);
  } else if (decoder.has_gray_profile) {
    ConvertGrayToSRGB(decoder.picture);
  }
  return Reorient(std::move(decoder.picture), decoder.orientation);
}
