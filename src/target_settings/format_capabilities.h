#pragma once

#include <cstdint>

#include "target_settings/zoned_settings.h"

// The number of a file format, as settings and files hold it.
enum class FileFormat : int32_t {
  kNone = -1,
  kGIF = 0,
  kJPEG = 1,
  kPNG8 = 2,
  kPNG24 = 3,
  kSWF = 7,
  kSVG = 8,
  kWBMP = 9
};

// Which settings of a target matter for a format.
struct FormatCapabilities {
  bool transparency = false;
  bool interlaced = false;
  bool lossy_or_quality = false;
  bool dither = false;  // algorithm and amount
  bool optimized = false;
  bool progressive = false;
  bool indexed = false;    // pixels are entries of a palette: number of colours, reduction, web shift, table and edits
  bool animation = false;  // all frames go into one file
  bool matte = false;
  bool blur = false;
  bool rollover_master_palette = false;
  bool color_profile = false;
  bool fixed_color_table = false;  // nobody edits the palette
  bool transparency_dither = false;
  bool metadata = false;
  bool zones[4] = {};  // in the order of Zone

  bool HasZone(Zone zone) const { return zones[size_t(zone)]; }
};

const FormatCapabilities* FindFormatCapabilities(FileFormat format);  // null for what can't be written

// Only for formats that can be written; any other fails an assertion.
const FormatCapabilities& GetFormatCapabilities(FileFormat format);
