#pragma once

#include <cstdint>

#include "foundation/values/enum_value.h"
#include "foundation/values/value.h"

// The options of the two vector formats, which settings carry among their extra options. A choice is stored with
// SetDescriptorEnum(options, key, table, code).

extern const EnumCodeTable kFontSubsettingCodes;  // 1 none to 7 the entire font
extern const EnumCodeTable kSVGDTDCodes;          // -1 SVG 1.0, 0 SVG 1.1, then the profiles for small devices
extern const EnumCodeTable kSVGFontTypeCodes;     // 0 compact, 1 SVG, 2 outlines
extern const EnumCodeTable kImageLocationCodes;   // 1 embedded, 2 linked
extern const EnumCodeTable kSVGEncodingCodes;     // 1 ISO 8859-1, 2 UTF-8, 3 UTF-16
extern const EnumCodeTable kSVGStyleTypeCodes;    // 1 in line, 2 entities, 3 style sheet, 4 presentation attributes
extern const EnumCodeTable kLayerExportCodes;     // 1 the whole file, 2 layers as frames

Atom GetEnumTypeKey(const EnumCodeTable& table);
Atom GetEnumValueKey(const EnumCodeTable& table, int32_t code);  // no atom for an unknown code
int32_t GetEnumCodeOfKey(const EnumCodeTable& table, Atom key);  // 0 for an unknown key

// Both records keep their default for an absent key. A value of the wrong type ends the reading; an unknown name is 0.
struct SVGExportOptions {
  explicit SVGExportOptions(const ValueDictionary& extra_options = {});

  int32_t font_subsetting = 1;
  int32_t dtd = 0;
  int32_t font_type = 0;
  int32_t image_location = 1;
  bool compress = false;
  int32_t decimals = 3;
  int32_t encoding = 2;
  int32_t style_type = 4;
  bool optimize = false;
};

struct SWFExportOptions {
  explicit SWFExportOptions(const ValueDictionary& extra_options = {});

  int32_t layer_export = 1;
  double frame_rate = 12;
  bool loop = false;
  bool read_only = false;
  int32_t curve_quality = 7;
  bool appearance = false;
  bool compress = false;
  bool outline_text = false;
  int32_t player_version = 9;
};
