/*
 * Answers which options a file format offers. The built-in formats have constant tables that a
 * switch picks from, and other formats are looked up among the added ones. FindFormatCapabilities
 * gives null for an unknown format, while GetFormatCapabilities requires a known one. What a table
 * doesn't name keeps its default from FormatCapabilities.
 */
#include "target_settings/format_capabilities.h"

#include "foundation/exceptions.h"
#include "target_settings/added_formats.h"

namespace {

// Zones: quality, histogram weight, dither, lossiness.
constexpr FormatCapabilities kGIFCapabilities{.transparency = true,
                                              .interlaced = true,
                                              .lossy_or_quality = true,
                                              .dither = true,
                                              .indexed = true,
                                              .animation = true,
                                              .matte = true,
                                              .rollover_master_palette = true,
                                              .transparency_dither = true,
                                              .metadata = true,
                                              .zones = {false, true, true, true}};
// The only built-in format with zones for quality, the first of the four flags.
constexpr FormatCapabilities kJPEGCapabilities{.lossy_or_quality = true,
                                               .optimized = true,
                                               .progressive = true,
                                               .matte = true,
                                               .blur = true,
                                               .color_profile = true,
                                               .metadata = true,
                                               .zones = {true, false, false, false}};
// Same as GIF but without animation, the lossy setting and the zones for lossiness.
constexpr FormatCapabilities kPNG8Capabilities{.transparency = true,
                                               .interlaced = true,
                                               .dither = true,
                                               .indexed = true,
                                               .matte = true,
                                               .rollover_master_palette = true,
                                               .transparency_dither = true,
                                               .metadata = true,
                                               .zones = {false, true, true, false}};
// Stores full colours instead of a palette, so neither `indexed` nor `dither` is named here.
constexpr FormatCapabilities kPNG24Capabilities{
    .transparency = true, .interlaced = true, .matte = true, .metadata = true};
// WBMP knows only black and white, hence the fixed table; dither is the one thing that zones can
// steer.
constexpr FormatCapabilities kWBMPCapabilities{
    .dither = true, .indexed = true, .fixed_color_table = true, .zones = {false, false, true, false}};

}  // namespace

const FormatCapabilities* FindFormatCapabilities(FileFormat format) {
  switch (format) {
    case FileFormat::kGIF:
      return &kGIFCapabilities;
    case FileFormat::kJPEG:
      return &kJPEGCapabilities;
    case FileFormat::kPNG8:
      return &kPNG8Capabilities;
    case FileFormat::kPNG24:
      return &kPNG24Capabilities;
    case FileFormat::kWBMP:
      return &kWBMPCapabilities;
    default:
      // A declaration right under a label works only because this label is the last: a case after
      // it would jump past the initialisation, which doesn't compile.
      const AddedFormat* added = FindAddedFormat(format);
      // The pointer leads into the entry that was found, so it is good only as long as that entry
      // exists.
      return added ? &added->capabilities : nullptr;
  }
}

// For callers that know the format exists. The check has to stand before the dereference; where a
// format may be unknown, FindFormatCapabilities is the one to ask.
const FormatCapabilities& GetFormatCapabilities(FileFormat format) {
  const FormatCapabilities* capabilities = FindFormatCapabilities(format);
  NanoTrellis::Require(capabilities != nullptr);
  return *capabilities;
}
