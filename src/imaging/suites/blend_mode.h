// How a layer's colours meet what lies beneath it. The numbers are those of the editor.
#pragma once

#include <cstdint>

enum class BlendMode : int32_t {
  kNormal = 12000,
  kDarken = 12001,
  kLighten = 12002,
  kHue = 12003,
  kSaturation = 12004,
  kColor = 12005,
  kLuminosity = 12006,
  kMultiply = 12007,
  kScreen = 12008,
  kDissolve = 12009,
  kDodgeShadows = 12010,
  kDodgeMidtones = 12011,
  kDodgeHighlights = 12012,
  kBurnShadows = 12013,
  kBurnMidtones = 12014,
  kBurnHighlights = 12015,
  kClear = 12016,
  kOverlay = 12017,
  kHardLight = 12018,
  kSoftLight = 12019,
  kDesaturate = 12020,
  kSaturate = 12021,
  kReplace = 12022,
  kDifference = 12023,
  kExclusion = 12024,
  kColorDodge = 12025,
  kColorBurn = 12026,
  kBehind = 12028,
  kPassThrough = 12032,
  kLinearBurn = 12033,
  kLinearDodge = 12034,
  kLinearLight = 12035,
  kVividLight = 12036,
  kPinLight = 12037,
  kHardMix = 12038,
};

// Hue, saturation, colour and luminosity work on all channels of a pixel at once; the colour space blends them.
constexpr bool BlendsWholeColors(BlendMode mode) { return mode >= BlendMode::kHue && mode <= BlendMode::kLuminosity; }
