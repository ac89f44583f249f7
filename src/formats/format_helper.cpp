#include "formats/format_helper.h"

#include "formats/gif/gif_format.h"
#include "formats/gif/gif_reader.h"
#include "formats/jpeg/jpeg_format.h"
#include "formats/jpeg/jpeg_reader.h"
#include "formats/png/png_format.h"
#include "formats/png/png_reader.h"
#include "formats/wbmp/wbmp_format.h"
#include "formats/wbmp/wbmp_reader.h"
#include "foundation/exceptions.h"

namespace {

constexpr FormatDescription kGIF = {"$$$/Format/GIF=GIF", u"gif", u"gif", "image/gif", std::endian::little};
constexpr FormatDescription kJPEG = {"$$$/Format/JPEG=JPEG", u"jpg", u"jpeg", "image/jpeg", std::endian::big, u"jpe"};
constexpr FormatDescription kPNG = {"$$$/Format/PNG=PNG", u"png", u"png", "image/png", std::endian::big};
constexpr FormatDescription kWBMP = {"$$$/Format/WBMP=WBMP", u"wbm", u"wbmp", "image/vnd.wap.wbmp", std::endian::big};

}  // namespace

bool FormatDescription::MatchesExtension(std::u16string_view text) const {
  return !text.empty() && (text == extension || text == long_extension || text == further_extension);
}

bool CanWriteFormat(FileFormat format) {
  return (format >= FileFormat::kGIF && format <= FileFormat::kPNG24) || format == FileFormat::kWBMP;
}

bool HoldsAllFrames(FileFormat format) { return GetFormatCapabilities(format).animation; }

const FormatDescription& GetFormatDescription(FileFormat format) {
  switch (format) {
    case FileFormat::kGIF:
      return kGIF;
    case FileFormat::kJPEG:
      return kJPEG;
    case FileFormat::kPNG8:
    case FileFormat::kPNG24:
      return kPNG;
    case FileFormat::kWBMP:
      return kWBMP;
    default:
      NanoTrellis::ThrowAssertionFailed();
  }
}

std::unique_ptr<CFileFormat> CreateFormatForTarget(const TargetSettings& settings, const FormatMetadata& metadata,
                                                   const MemBlockRef& profile, const ColorTable& colors) {
  switch (settings.file_format) {
    case FileFormat::kGIF:
      return std::make_unique<CGIFFormat>(settings, metadata, colors);
    case FileFormat::kPNG8:
    case FileFormat::kPNG24:
      return std::make_unique<CPNGFormat>(settings, metadata);
    case FileFormat::kWBMP:
      return std::make_unique<CWBMPFormat>(settings, metadata);
    case FileFormat::kJPEG: {
      auto format = std::make_unique<CJPEGFormat>(settings, metadata);
      if (settings.embed_icc_profile) format->SetColorProfile(profile);
      return format;
    }
    default:
      NanoTrellis::ThrowAssertionFailed();
  }
}

std::unique_ptr<ImageFormatReader> CreateFormat(FileFormat format) {
  switch (format) {
    case FileFormat::kGIF:
      return std::make_unique<GifReader>();
    case FileFormat::kJPEG:
      return std::make_unique<JpegReader>();
    case FileFormat::kPNG8:
    case FileFormat::kPNG24:
      return std::make_unique<PngReader>();
    case FileFormat::kWBMP:
      return std::make_unique<WbmpReader>();
    default:
      NanoTrellis::ThrowAssertionFailed();
  }
}
