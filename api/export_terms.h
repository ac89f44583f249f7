// What a recorded export consists of: the keys of its action descriptor with their plain names, value types, limits and
// defaults. The plug-in reads and writes recordings by these tables, and the editor's command line offers them.
#pragma once

#include <array>
#include <cstddef>
#include <cstdint>
#include <span>
#include <string_view>

#include "api/export_keys.h"

namespace export_terms {

// Four characters as one number, the first in the highest byte.
consteval uint32_t Code(const char (&text)[5]) {
  uint32_t code = 0;
  for (int i = 0; i < 4; ++i) code = code << 8 | uint8_t(text[i]);
  return code;
}

// One enumerated value: its code in a recording, the code that settings hold, and its plain name.
struct EnumTerm {
  uint32_t id;
  int32_t code;
  std::string_view name;
};

inline constexpr std::array<EnumTerm, 5> kFormats = {{
    {kVDFormatGIF, 0, "gif"},
    {kVDFormatJPEG, 1, "jpeg"},
    {kVDFormatPNG8, 2, "png-8"},
    {kVDFormatPNG24, 3, "png-24"},
    {kVDFormatWBMP, 9, "wbmp"},
}};

inline constexpr std::array<EnumTerm, 5> kDithers = {{
    {kVDDitherNone, 0, "none"},
    {kVDDitherDiffusion, 1, "diffusion"},
    {kVDDitherPattern, 2, "pattern"},
    {kVDDitherWhiteNoise, 3, "white-noise"},
    {kVDDitherNoise, 4, "noise"},
}};

inline constexpr std::array<EnumTerm, 8> kReductions = {{
    {kVDReductionAdaptive, 0, "adaptive"},
    {kVDReductionSelective, 1, "selective"},
    {kVDReductionPerceptual, 2, "perceptual"},
    {kVDReductionMac, 3, "mac"},
    {kVDReductionWindows, 4, "windows"},
    {kVDReductionWeb, 5, "web"},
    {kVDReductionCustom, 6, "custom"},
    {kVDReductionFile, 7, "file"},
}};

inline constexpr std::array<EnumTerm, 2> kOperations = {{
    {kVDOperationSave, 0, "save"},
    {kVDOperationRemember, 1, "remember"},
}};

// The code of the first row with this ID; `otherwise` when no row has it.
constexpr int32_t LookupEnumCode(std::span<const EnumTerm> table, uint32_t id, int32_t otherwise) {
  for (const EnumTerm& row : table)
    if (row.id == id) return row.code;
  return otherwise;
}

// The ID of the first row with this code; `otherwise` when no row has it.
constexpr uint32_t LookupEnumID(std::span<const EnumTerm> table, int32_t code, uint32_t otherwise) {
  for (const EnumTerm& row : table)
    if (row.code == code) return row.id;
  return otherwise;
}

enum class ValueType { kEnumerated, kInteger, kBoolean, kFloat, kPercent, kText, kData, kAlias, kList };

// An enumeration: its type code in a recording, and its values.
struct EnumType {
  uint32_t type = 0;
  std::span<const EnumTerm> values = {};
};

// A setting's default in each format, in the order of kFormats. Enumerated defaults are codes, Booleans 0 or 1, and 0
// stands for an empty text.
using Defaults = std::array<double, kFormats.size()>;

// Marks a setting that a format doesn't use.
inline constexpr double kUnused = -1;

constexpr Defaults InGIF(double value) { return {value, kUnused, kUnused, kUnused, kUnused}; }
constexpr Defaults InJPEG(double value) { return {kUnused, value, kUnused, kUnused, kUnused}; }
constexpr Defaults InPalettes(double gif, double png) { return {gif, kUnused, png, kUnused, kUnused}; }
constexpr Defaults InPalettes(double value) { return InPalettes(value, value); }
constexpr Defaults InDithered(double value) { return {value, kUnused, value, kUnused, value}; }
constexpr Defaults InGIFAndPNG(double value) { return {value, kUnused, value, value, kUnused}; }
constexpr Defaults InColored(double value) { return {value, value, value, value, kUnused}; }
constexpr Defaults InAll(double value) { return {value, value, value, value, value}; }

// One setting. The limits count for numbers only.
struct Term {
  uint32_t key;
  std::string_view name;
  ValueType type;
  Defaults defaults;
  double smallest = 0;
  double largest = 0;
  EnumType enumeration = {};

  constexpr bool IsUsedBy(size_t format_row) const { return defaults[format_row] != kUnused; }
};

inline constexpr EnumType kFormatValues = {kVDTypeFormat, kFormats};
inline constexpr EnumType kDitherValues = {kVDTypeDither, kDithers};
inline constexpr EnumType kReductionValues = {kVDTypeReduction, kReductions};
inline constexpr EnumType kOperationValues = {kVDTypeOperation, kOperations};

inline constexpr double kSmallestScale = 0.01;  // percent
inline constexpr double kLargestScale = 10000;

// Every setting of a target, in the order of a recording. "…-channel" names a channel of the document that steers the
// setting, "…-floor" is the value where that channel is black, "…-text" and "…-vectors" steer it by where texts and
// vectors are.
inline constexpr std::array kSettings = std::to_array<Term>({
    {kVDKeyFormat, "format", ValueType::kEnumerated, {0, 1, 2, 3, 9}, 0, 9, kFormatValues},
    {kVDKeyInterlaced, "interlaced", ValueType::kBoolean, InGIFAndPNG(0)},
    {kVDKeyReduction, "reduction", ValueType::kEnumerated, InPalettes(1, 2), 0, 7, kReductionValues},
    {kVDKeyNamedPalette, "palette-name", ValueType::kText, InPalettes(0)},
    {kVDKeyCustomPalette, "palette", ValueType::kData, InPalettes(0)},
    {kVDKeyReductionChannel, "reduction-channel", ValueType::kText, InPalettes(0)},
    {kVDKeyReductionEmphasizeText, "reduction-text", ValueType::kBoolean, InPalettes(0)},
    {kVDKeyReductionEmphasizeVectors, "reduction-vectors", ValueType::kBoolean, InPalettes(0)},
    {kVDKeyAutoReduce, "auto-reduce", ValueType::kBoolean, InPalettes(0)},
    {kVDKeyColors, "colors", ValueType::kInteger, InPalettes(256), 2, 256},
    {kVDKeyDither, "dither", ValueType::kEnumerated, InDithered(1), 0, 4, kDitherValues},
    {kVDKeyDitherAmount, "dither-amount", ValueType::kInteger, InDithered(100), 0, 100},
    {kVDKeyDitherChannel, "dither-channel", ValueType::kText, InDithered(0)},
    {kVDKeyDitherFloor, "dither-floor", ValueType::kInteger, InDithered(0), 0, 100},
    {kVDKeyDitherEmphasizeText, "dither-text", ValueType::kBoolean, InDithered(0)},
    {kVDKeyDitherEmphasizeVectors, "dither-vectors", ValueType::kBoolean, InDithered(0)},
    {kVDKeyWebShift, "web-shift", ValueType::kInteger, InPalettes(0), 0, 100},
    {kVDKeyTransparencyDither, "transparency-dither", ValueType::kEnumerated, InPalettes(0), 0, 4, kDitherValues},
    {kVDKeyTransparencyDitherAmount, "transparency-dither-amount", ValueType::kInteger, InPalettes(100), 0, 100},
    {kVDKeyLossy, "lossy", ValueType::kInteger, InGIF(0), 0, 100},
    {kVDKeyLossyChannel, "lossy-channel", ValueType::kText, InGIF(0)},
    {kVDKeyLossyFloor, "lossy-floor", ValueType::kInteger, InGIF(0), 0, 100},
    {kVDKeyLossyEmphasizeText, "lossy-text", ValueType::kBoolean, InGIF(0)},
    {kVDKeyLossyEmphasizeVectors, "lossy-vectors", ValueType::kBoolean, InGIF(0)},
    {kVDKeyTransparency, "transparency", ValueType::kBoolean, InGIFAndPNG(1)},
    {kVDKeyQuality, "quality", ValueType::kInteger, InJPEG(60), 0, 100},
    {kVDKeyQualityChannel, "quality-channel", ValueType::kText, InJPEG(0)},
    {kVDKeyQualityFloor, "quality-floor", ValueType::kInteger, InJPEG(0), 0, 100},
    {kVDKeyQualityEmphasizeText, "quality-text", ValueType::kBoolean, InJPEG(0)},
    {kVDKeyQualityEmphasizeVectors, "quality-vectors", ValueType::kBoolean, InJPEG(0)},
    {kVDKeyOptimized, "optimized", ValueType::kBoolean, InJPEG(1)},
    {kVDKeyPasses, "passes", ValueType::kInteger, InJPEG(1), 1, 3},
    {kVDKeyBlur, "blur", ValueType::kFloat, InJPEG(0), 0, 2},
    {kVDKeyEmbedProfile, "embed-profile", ValueType::kBoolean, InJPEG(0)},
    {kVDKeyMatte, "matte", ValueType::kBoolean, InColored(1)},
    {kVDKeyMatteRed, "matte-red", ValueType::kInteger, InColored(255), 0, 255},
    {kVDKeyMatteGreen, "matte-green", ValueType::kInteger, InColored(255), 0, 255},
    {kVDKeyMatteBlue, "matte-blue", ValueType::kInteger, InColored(255), 0, 255},
});

// What a recording says about the save itself.
inline constexpr std::array kSaveTerms = std::to_array<Term>({
    {kVDKeyOperation, "operation", ValueType::kEnumerated, InAll(0), 0, 1, kOperationValues},
    {kVDKeyHorizontalScale, "width-scale", ValueType::kPercent, InAll(100), kSmallestScale, kLargestScale},
    {kVDKeyVerticalScale, "height-scale", ValueType::kPercent, InAll(100), kSmallestScale, kLargestScale},
    {kVDKeySaveHTML, "html", ValueType::kBoolean, InAll(0)},
    {kVDKeySaveImages, "images", ValueType::kBoolean, InAll(1)},
    {kVDKeySelectedSlicesOnly, "selected-only", ValueType::kBoolean, InAll(0)},
    {kVDKeySelectedSlices, "selected-slices", ValueType::kList, InAll(0)},
    {kVDKeyDestinationIsFolder, "into-folder", ValueType::kBoolean, InAll(0)},
    {kVDKeyDestination, "destination", ValueType::kAlias, InAll(0)},
});

}  // namespace export_terms
