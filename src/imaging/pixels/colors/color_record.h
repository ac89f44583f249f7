#pragma once

#include <array>
#include <cstdint>

namespace Tamarind {

// The colour models that a colour can be given in. The numbers are those of stored files.
enum class ColorCode : int32_t {
  kRGB = 0,
  kHSB = 1,
  kCMYK = 2,
  kLab = 7,
  kGray = 8,
  kInk = 14,  // one ink, in the units of grey; converts to no other model
};

// A colour as up to four 16-bit numbers. In the conversions below they run from 0 to 65535, which is full light: CMYK
// holds what the ink lets through, and the a and b of Lab are neutral at 32768. Unused components are 0.
struct ColorRecord {
  ColorCode code = ColorCode::kRGB;
  std::array<uint16_t, 4> components{};

  friend bool operator==(const ColorRecord&, const ColorRecord&) = default;
};

// The colour in another model. Every colour but grey reaches Lab as a neutral of its brightness, as in the editor.
ColorRecord ConvertColorRecord(const ColorRecord& source, ColorCode target);

// Whether the editor offers to show a colour of one model in another.
bool CanConvertColor(ColorCode from, ColorCode to);

}  // namespace Tamarind
