#include "formats/format_helper.h"

#include "formats/format_registry.h"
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

constexpr FormatDescription kGIF = {"$$$/Format/GIF=GIF", u"gif",         u"gif",
                                    "image/gif",          FourCC("GIFf"), std::endian::little};
constexpr FormatDescription kJPEG = {"$$$/Format/JPEG=JPEG", u"jpg",           u"jpeg", "image/jpeg",
                                     FourCC("JPEG"),         std::endian::big, u"jpe"};
constexpr FormatDescription kPNG = {"$$$/Format/PNG=PNG", u"png",         u"png",
                                    "image/png",          FourCC("PNGf"), std::endian::big};
constexpr FormatDescription kWBMP = {"$$$/Format/WBMP=WBMP", u"wbm",         u"wbmp",
                                     "image/vnd.wap.wbmp",   FourCC("WBPf"), std::endian::big};

const CFileFormatHelper& GetRegistered(FileFormat format) {
  const CFileFormatHelper* helper = FindFormatHelper(format);
  NanoTrellis::Require(helper != nullptr);
  return *helper;
}

}  // namespace

bool FormatDescription::MatchesExtension(std::u16string_view text) const {
  return !text.empty() && (text == extension || text == long_extension || text == further_extension);
}

FileTypeFilter FormatDescription::MakeFileFilter() const {
  FileTypeFilter filter(NanoTrellis::StringKey(display_name), file_type, NanoTrellis::UnicodeString(extension));
  for (std::u16string_view other : {long_extension, further_extension})
    if (!other.empty() && other != extension) filter.extensions.emplace_back(other);
  return filter;
}

bool CanWriteFormat(FileFormat format) {
  return (format >= FileFormat::kGIF && format <= FileFormat::kPNG24) || format == FileFormat::kWBMP ||
         IsKnownFileFormat(format);
}

bool HoldsAllFrames(FileFormat format) { return GetFormatCapabilities(format).animation && !IsKnownFileFormat(format); }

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
      return GetRegistered(format).description;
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
      return GetRegistered(settings.file_format).create_writer(settings, metadata, profile, colors);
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
      const CFileFormatHelper& helper = GetRegistered(format);
      return helper.create_reader ? helper.create_reader() : nullptr;
  }
}
