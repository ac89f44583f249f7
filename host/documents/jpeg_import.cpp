#include "host/documents/jpeg_import.h"

#include <cstdio>  // jpeglib.h needs it first

#include <jpeglib.h>

#include <jerror.h>

#include <algorithm>
#include <csetjmp>
#include <cstdlib>
#include <cstring>
#include <optional>
#include <string_view>
#include <utility>

#include "host/big_endian.h"
#include "host/documents/color_conversion.h"
#include "host/documents/exif_block.h"
#include "host/documents/picture_texts.h"
#include "host/failure.h"
#include "host/interrupt.h"
#include "platform/memory.h"

namespace {

constexpr int kExifMarker = JPEG_APP0 + 1;  // also of XMP
constexpr int kProfileMarker = JPEG_APP0 + 2;
constexpr int kRecordsMarker = JPEG_APP0 + 13;
constexpr unsigned kWholeMarker = 0xFFFF;

// What a decoding run needs. libjpeg leaves a failed run by longjmp, so nothing that owns memory may live on the stack
// between.
struct JpegDecompressor {
  jpeg_error_mgr errors;
  jpeg_progress_mgr progress = {};
  jmp_buf failed;
  char error[JMSG_LENGTH_MAX] = "";
  jpeg_decompress_struct jpeg = {};
  Picture picture;
  int orientation = kUprightOrientation;
  bool may_be_damaged = false;

  ~JpegDecompressor() { jpeg_destroy_decompress(&jpeg); }
};

void Fail(j_common_ptr jpeg) {
  JpegDecompressor& decoder = *static_cast<JpegDecompressor*>(jpeg->client_data);
  jpeg->err->format_message(jpeg, decoder.error);
  longjmp(decoder.failed, 1);
}

// The library only warns when it fills missing parts with grey, or shifts what follows a wrong byte. Some cameras write
// wrong bytes into sound pictures. Its other warnings are about things beside the pixels.
void JudgeWarning(j_common_ptr jpeg, int level) {
  if (level >= 0) return;
  switch (jpeg->err->msg_code) {
    case JWRN_JPEG_EOF:
    case JWRN_HIT_MARKER:
      Fail(jpeg);
      break;
    case JWRN_EXTRANEOUS_DATA:
    case JWRN_HUFF_BAD_CODE:
    case JWRN_ARITH_BAD_CODE:
    case JWRN_MUST_RESYNC:
      static_cast<JpegDecompressor*>(jpeg->client_data)->may_be_damaged = true;
  }
}

// A scan costs a pass over the whole picture, however small it is in the file. The library calls this for each row of
// each.
void LimitScans(j_common_ptr jpeg) {
  constexpr int kMostScans = 500;
  const bool has_too_many = reinterpret_cast<j_decompress_ptr>(jpeg)->input_scan_number > kMostScans;
  if (!has_too_many && !WasInterrupted()) return;
  JpegDecompressor& decoder = *static_cast<JpegDecompressor*>(jpeg->client_data);
  std::strcpy(decoder.error, "it has too many scans");
  longjmp(decoder.failed, 1);
}

void ReadResolution(const jpeg_decompress_struct& jpeg, Picture& picture) {
  constexpr double kCentimetresPerInch = 2.54;
  if (jpeg.saw_JFIF_marker && jpeg.X_density > 0 && jpeg.density_unit != 0)
    picture.resolution = jpeg.X_density * (jpeg.density_unit == 2 ? kCentimetresPerInch : 1);
}

void ReadProfile(jpeg_decompress_struct& jpeg, Picture& picture) {
  JOCTET* data = nullptr;
  unsigned length = 0;
  if (!jpeg_read_icc_profile(&jpeg, &data, &length)) return;
  picture.profile.assign(data, data + length);
  std::free(data);
}

// What follows the identifier; nothing when the marker holds other data.
std::optional<std::span<const uint8_t>> ContentBehind(std::string_view identifier, jpeg_saved_marker_ptr marker) {
  const std::span<const uint8_t> data(marker->data, marker->data_length);
  if (data.size() < identifier.size() || !std::equal(identifier.begin(), identifier.end(), data.begin())) return {};
  return data.subspan(identifier.size());
}

std::span<const uint8_t> GetEditorRecords(jpeg_saved_marker_ptr marker) {
  BigEndianReader data({marker->data, marker->data_length});
  while (!data.AtEnd() && data.Get8() != 0) continue;  // the editor's name
  return data.GetRest();
}

// Whoever edits a caption leaves the camera's own behind, which EXIF has.
void ReadNotes(JpegDecompressor& decoder) {
  constexpr std::string_view kExif("Exif\0", 6), kXmp("http://ns.adobe.com/xap/1.0/", 29);  // with a zero at the end
  std::optional<ExifNotes> notes;
  PictureTexts& texts = decoder.picture.texts;  // XMP goes first, then IPTC
  PictureTexts iptc;
  for (jpeg_saved_marker_ptr marker = decoder.jpeg.marker_list; marker != nullptr; marker = marker->next) {
    if (marker->marker == kRecordsMarker) FillInTexts(iptc, ReadIptcTexts(GetEditorRecords(marker)));
    if (marker->marker != kExifMarker) continue;
    if (const auto packet = ContentBehind(kXmp, marker))
      FillInTexts(texts, ReadXmpTexts({reinterpret_cast<const char*>(packet->data()), packet->size()}));
    if (const auto exif = ContentBehind(kExif, marker); exif && !notes) notes = ReadExifNotes(*exif);
  }
  FillInTexts(texts, iptc);
  if (!notes) return;
  FillInTexts(texts, notes->texts);
  decoder.orientation = notes->orientation;
}

// Each block of 8 x 8 samples takes a bit at least, but for arithmetic codes.
void CheckSize(const jpeg_decompress_struct& jpeg, size_t length) {
  constexpr size_t kMostPixelsPerByte = 8 * 8 * 8;
  if (!jpeg.arith_code && size_t(jpeg.image_width) * jpeg.image_height / kMostPixelsPerByte > length)
    throw Failure("the JPEG data is damaged: the picture is incomplete");
}

// The library holds the coefficients of several scans until the last one is read.
void RequireMemoryForScans(jpeg_decompress_struct& jpeg) {
  if (!jpeg_has_multiple_scans(&jpeg)) return;
  uint64_t bytes = 0;
  for (const jpeg_component_info& component : std::span(jpeg.comp_info, size_t(jpeg.num_components)))
    bytes += uint64_t(component.width_in_blocks) * component.height_in_blocks * sizeof(JBLOCK);
  platform::RequireMemory(bytes);
}

void Decode(JpegDecompressor& decoder, std::span<const uint8_t> bytes) {
  jpeg_decompress_struct& jpeg = decoder.jpeg;
  jpeg_create_decompress(&jpeg);
  jpeg.progress = &decoder.progress;
  jpeg_mem_src(&jpeg, bytes.data(), static_cast<unsigned long>(bytes.size()));
  jpeg_save_markers(&jpeg, kExifMarker, kWholeMarker);
  jpeg_save_markers(&jpeg, kProfileMarker, kWholeMarker);
  jpeg_save_markers(&jpeg, kRecordsMarker, kWholeMarker);
  jpeg_read_header(&jpeg, TRUE);
  CheckSize(jpeg, bytes.size());
  const bool has_inks = jpeg.jpeg_color_space == JCS_CMYK || jpeg.jpeg_color_space == JCS_YCCK;
  jpeg.out_color_space = has_inks ? JCS_CMYK : JCS_EXT_RGBA;
  jpeg.dct_method = JDCT_ISLOW;
  decoder.picture = Picture(int(jpeg.image_width), int(jpeg.image_height));
  RequireMemoryForScans(jpeg);
  jpeg_start_decompress(&jpeg);
  ReadResolution(jpeg, decoder.picture);
  ReadProfile(jpeg, decoder.picture);
  while (jpeg.output_scanline < jpeg.output_height) {
    JSAMPROW row = decoder.picture.Row(int(jpeg.output_scanline));
    jpeg_read_scanlines(&jpeg, &row, 1);
  }
  ReadNotes(decoder);
  jpeg_finish_decompress(&jpeg);  // forgets the markers
  if (decoder.may_be_damaged) decoder.picture.warning = " may be damaged";
}

// Inks are stored upside down by the programs that write them with this marker, which are nearly all.
void BringToSRGB(const jpeg_decompress_struct& jpeg, Picture& picture) {
  if (jpeg.out_color_space == JCS_CMYK) {
    if (!jpeg.saw_Adobe_marker)
      for (uint8_t& sample : picture.rgba) sample = uint8_t(255 - sample);
    ConvertInksToSRGB(picture);
  } else if (jpeg.jpeg_color_space == JCS_GRAYSCALE) {
    ConvertGrayToSRGB(picture);
  }
}

}  // namespace

Picture DecodeJPEG(std::span<const uint8_t> bytes) {
  JpegDecompressor decoder;
  decoder.jpeg.err = jpeg_std_error(&decoder.errors);
  decoder.jpeg.client_data = &decoder;
  decoder.errors.error_exit = Fail;
  decoder.errors.emit_message = JudgeWarning;
  decoder.progress.progress_monitor = LimitScans;
  if (setjmp(decoder.failed) != 0) {
    if (WasInterrupted()) throw Canceled();
    throw Failure(std::string("the JPEG data is damaged: ") + decoder.error);
  }
  Decode(decoder, bytes);
  BringToSRGB(decoder.jpeg, decoder.picture);
  return Reorient(std::move(decoder.picture), decoder.orientation);
}
