#include "formats/format_helper.h"

#include <map>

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

std::unique_ptr<CFileFormat> MakeGIFWriter(const TargetSettings& settings, const FormatMetadata& metadata,
                                           const MemBlockRef&, const ColorTable& colors) {
  return std::make_unique<CGIFFormat>(settings, metadata, colors);
}

std::unique_ptr<CFileFormat> MakeJPEGWriter(const TargetSettings& settings, const FormatMetadata& metadata,
                                            const MemBlockRef& profile, const ColorTable&) {
  auto format = std::make_unique<CJPEGFormat>(settings, metadata);
  if (settings.embed_icc_profile) format->SetColorProfile(profile);
  return format;
}

template <class Format>
std::unique_ptr<CFileFormat> MakeWriter(const TargetSettings& settings, const FormatMetadata& metadata,
                                        const MemBlockRef&, const ColorTable&) {
  return std::make_unique<Format>(settings, metadata);
}

template <class Reader>
std::unique_ptr<ImageFormatReader> MakeReader() {
  return std::make_unique<Reader>();
}

struct FormatRow {
  CFileFormatHelper helper;
  bool is_built_in = true;
};

std::map<FileFormat, FormatRow>& GetFormats() {
  static std::map<FileFormat, FormatRow> formats = {
      {FileFormat::kGIF, {{kGIF, "$$$/FileTypes/GIF=GIF", {}, MakeGIFWriter, MakeReader<GifReader>}}},
      {FileFormat::kJPEG, {{kJPEG, "$$$/FileTypes/JPEG=JPEG", {}, MakeJPEGWriter, MakeReader<JpegReader>}}},
      {FileFormat::kPNG8, {{kPNG, "$$$/FileTypes/PNG8=PNG-8", {}, MakeWriter<CPNGFormat>, MakeReader<PngReader>}}},
      {FileFormat::kPNG24, {{kPNG, "$$$/FileTypes/PNG24=PNG-24", {}, MakeWriter<CPNGFormat>, MakeReader<PngReader>}}},
      {FileFormat::kWBMP, {{kWBMP, "$$$/FileTypes/WBMP=WBMP", {}, MakeWriter<CWBMPFormat>, MakeReader<WbmpReader>}}}};
  return formats;
}

const FormatRow* FindFormat(FileFormat format) {
  const auto found = GetFormats().find(format);
  return found != GetFormats().end() ? &found->second : nullptr;
}

const CFileFormatHelper& GetFormat(FileFormat format) {
  const FormatRow* row = FindFormat(format);
  NanoTrellis::Require(row != nullptr);
  return row->helper;
}

const AddedFormat* FindAddedSettings(FileFormat format) {
  return IsKnownFileFormat(format) ? &GetFormat(format).settings : nullptr;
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

void RegisterFormatHelper(FileFormat format, const CFileFormatHelper& helper) {
  NanoTrellis::Require(format != FileFormat::kNone && !IsBuiltInFormat(format) && helper.create_writer);
  FormatRow& row = GetFormats().insert_or_assign(format, FormatRow{helper, false}).first->second;
  row.helper.settings.default_settings.file_format = format;
  SetAddedFormatFinder(FindAddedSettings);
}

bool IsBuiltInFormat(FileFormat format) {
  const FormatRow* row = FindFormat(format);
  return row && row->is_built_in;
}

bool IsKnownFileFormat(FileFormat format) {
  const FormatRow* row = FindFormat(format);
  return row && !row->is_built_in;
}

bool CanWriteFormat(FileFormat format) { return FindFormat(format) != nullptr; }

bool HoldsAllFrames(FileFormat format) { return GetFormatCapabilities(format).animation && IsBuiltInFormat(format); }

std::vector<NanoTrellis::UnicodeString> GetImageExtensions() {
  std::vector<NanoTrellis::UnicodeString> all;
  for (const auto& [format, row] : GetFormats())
    std::ranges::copy(row.helper.description.MakeFileFilter().extensions, std::back_inserter(all));
  return all;
}

NanoTrellis::StringKey GetFormatNameKey(FileFormat format) {
  const FormatRow* row = FindFormat(format);
  if (!row) return {};
  return row->helper.choice_name ? row->helper.choice_name : row->helper.description.display_name;
}

const FormatDescription& GetFormatDescription(FileFormat format) { return GetFormat(format).description; }

std::unique_ptr<CFileFormat> CreateFormatForTarget(const TargetSettings& settings, const FormatMetadata& metadata,
                                                   const MemBlockRef& profile, const ColorTable& colors) {
  return GetFormat(settings.file_format).create_writer(settings, metadata, profile, colors);
}

std::unique_ptr<ImageFormatReader> CreateFormat(FileFormat format) {
  const CFileFormatHelper& helper = GetFormat(format);
  return helper.create_reader ? helper.create_reader() : nullptr;
}
