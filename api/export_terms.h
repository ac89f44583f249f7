// What a recorded export consists of: the keys of its action descriptor with their plain names, value types, limits and
// defaults. The plug-in reads and writes recordings by these tables, and the editor's command line offers them.
#pragma once

#include <array>
#include <cstddef>
#include <cstdint>
#include <span>
#include <string_view>

namespace export_terms {

// Four characters as one number, the first in the highest byte.
consteval uint32_t Code(const char (&text)[5]) {
  uint32_t code = 0;
  for (int i = 0; i < 4; ++i) code = code << 8 | uint8_t(text[i]);
  return code;
}

// Keys, in the order of a recording: the format first, since reading it converts every other setting.
inline constexpr uint32_t kOperation = Code("Op  ");
inline constexpr uint32_t kFormat = Code("Fmt ");
inline constexpr uint32_t kInterlaced = Code("Intr");
inline constexpr uint32_t kReduction = Code("RedA");
inline constexpr uint32_t kNamedPalette = Code("FBPl");
inline constexpr uint32_t kCustomPalette = Code("KQCP");
inline constexpr uint32_t kReductionChannel = Code("RChN");
inline constexpr uint32_t kReductionEmphasizeText = Code("RChT");
inline constexpr uint32_t kReductionEmphasizeVectors = Code("RChV");
inline constexpr uint32_t kAutoReduce = Code("AuRd");
inline constexpr uint32_t kColors = Code("NCol");
inline constexpr uint32_t kDither = Code("Dthr");
inline constexpr uint32_t kDitherAmount = Code("DthA");
inline constexpr uint32_t kDitherChannel = Code("DChN");
inline constexpr uint32_t kDitherFloor = Code("DChS");
inline constexpr uint32_t kDitherStrength = Code("DCUI");
inline constexpr uint32_t kDitherEmphasizeText = Code("DChT");
inline constexpr uint32_t kDitherEmphasizeVectors = Code("DChV");
inline constexpr uint32_t kWebShift = Code("WebS");
inline constexpr uint32_t kTransparencyDither = Code("TDth");
inline constexpr uint32_t kTransparencyDitherAmount = Code("TDtA");
inline constexpr uint32_t kLossy = Code("Loss");
inline constexpr uint32_t kLossyChannel = Code("LChN");
inline constexpr uint32_t kLossyFloor = Code("LChS");
inline constexpr uint32_t kLossyStrength = Code("LCUI");
inline constexpr uint32_t kLossyEmphasizeText = Code("LChT");
inline constexpr uint32_t kLossyEmphasizeVectors = Code("LChV");
inline constexpr uint32_t kTransparency = Code("Trns");
inline constexpr uint32_t kQuality = Code("Qlty");  // the same setting as kLossy, under another name
inline constexpr uint32_t kQualityChannel = Code("QChN");
inline constexpr uint32_t kQualityFloor = Code("QChS");
inline constexpr uint32_t kQualityStrength = Code("QCUI");
inline constexpr uint32_t kQualityEmphasizeText = Code("QChT");
inline constexpr uint32_t kQualityEmphasizeVectors = Code("QChV");
inline constexpr uint32_t kOptimized = Code("Optm");
inline constexpr uint32_t kPasses = Code("Pass");  // above 1 is progressive
inline constexpr uint32_t kBlur = Code("blur");
inline constexpr uint32_t kEmbedProfile = Code("EICC");
inline constexpr uint32_t kMatte = Code("Mtt ");
inline constexpr uint32_t kMatteRed = Code("MttR");
inline constexpr uint32_t kMatteGreen = Code("MttG");
inline constexpr uint32_t kMatteBlue = Code("MttB");
inline constexpr uint32_t kHorizontalScale = Code("HScl");
inline constexpr uint32_t kVerticalScale = Code("VScl");
inline constexpr uint32_t kSaveHTML = Code("SHTM");
inline constexpr uint32_t kSaveImages = Code("SImg");
inline constexpr uint32_t kSelectedSlicesOnly = Code("SSSO");
inline constexpr uint32_t kSelectedSlices = Code("SSLt");
inline constexpr uint32_t kDestinationIsFolder = Code("DIDr");
inline constexpr uint32_t kDestination = Code("In  ");

// The key, type and value that send the document on to the web-graphics editor. They have names instead of codes.
inline constexpr const char kJumpKeyName[] = "jumpto";
inline constexpr const char kJumpTypeName[] = "jumpToDestination";
inline constexpr const char kJumpValueName[] = "editInCoppice";

// Types of enumerated values.
inline constexpr uint32_t kFormatType = Code("KQFm");
inline constexpr uint32_t kDitherType = Code("KQDt");
inline constexpr uint32_t kReductionType = Code("KQRd");
inline constexpr uint32_t kOperationType = Code("TMOp");

// One enumerated value: its code in a recording, the code that settings hold, and its plain name.
struct EnumTerm {
  uint32_t id;
  int32_t code;
  std::string_view name;
};

inline constexpr std::array<EnumTerm, 5> kFormats = {{
    {Code("GIFf"), 0, "gif"},
    {Code("JPEG"), 1, "jpeg"},
    {Code("PNG8"), 2, "png-8"},
    {Code("PN24"), 3, "png-24"},
    {Code("WBMP"), 9, "wbmp"},
}};

inline constexpr std::array<EnumTerm, 5> kDithers = {{
    {Code("None"), 0, "none"},
    {Code("Dfsn"), 1, "diffusion"},
    {Code("Ptrn"), 2, "pattern"},
    {Code("WNoi"), 3, "white-noise"},
    {Code("BNoi"), 4, "noise"},
}};

inline constexpr std::array<EnumTerm, 8> kReductions = {{
    {Code("Adpt"), 0, "adaptive"},
    {Code("Sltv"), 1, "selective"},
    {Code("Prcp"), 2, "perceptual"},
    {Code("McnS"), 3, "mac"},
    {Code("WndS"), 4, "windows"},
    {Code("Web "), 5, "web"},
    {Code("Cust"), 6, "custom"},
    {Code("FlBs"), 7, "file"},
}};

inline constexpr std::array<EnumTerm, 2> kOperations = {{
    {Code("OpSa"), 0, "save"},
    {Code("OpRe"), 1, "remember"},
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

inline constexpr EnumType kFormatValues = {kFormatType, kFormats};
inline constexpr EnumType kDitherValues = {kDitherType, kDithers};
inline constexpr EnumType kReductionValues = {kReductionType, kReductions};
inline constexpr EnumType kOperationValues = {kOperationType, kOperations};

inline constexpr double kSmallestScale = 0.01;  // percent
inline constexpr double kLargestScale = 10000;

// Every setting of a target, in the order of a recording. "…-channel" names a channel of the document that steers the
// setting, "…-floor" is the value where that channel is black, "…-text" and "…-vectors" steer it by where texts and
// vectors are.
inline constexpr std::array kSettings = std::to_array<Term>({
    {kFormat, "format", ValueType::kEnumerated, {0, 1, 2, 3, 9}, 0, 9, kFormatValues},
    {kInterlaced, "interlaced", ValueType::kBoolean, InGIFAndPNG(0)},
    {kReduction, "reduction", ValueType::kEnumerated, InPalettes(1, 2), 0, 7, kReductionValues},
    {kNamedPalette, "palette-name", ValueType::kText, InPalettes(0)},
    {kCustomPalette, "palette", ValueType::kData, InPalettes(0)},
    {kReductionChannel, "reduction-channel", ValueType::kText, InPalettes(0)},
    {kReductionEmphasizeText, "reduction-text", ValueType::kBoolean, InPalettes(0)},
    {kReductionEmphasizeVectors, "reduction-vectors", ValueType::kBoolean, InPalettes(0)},
    {kAutoReduce, "auto-reduce", ValueType::kBoolean, InPalettes(0)},
    {kColors, "colors", ValueType::kInteger, InPalettes(256), 2, 256},
    {kDither, "dither", ValueType::kEnumerated, InDithered(1), 0, 4, kDitherValues},
    {kDitherAmount, "dither-amount", ValueType::kInteger, InDithered(100), 0, 100},
    {kDitherChannel, "dither-channel", ValueType::kText, InDithered(0)},
    {kDitherFloor, "dither-floor", ValueType::kInteger, InDithered(0), 0, 100},
    {kDitherEmphasizeText, "dither-text", ValueType::kBoolean, InDithered(0)},
    {kDitherEmphasizeVectors, "dither-vectors", ValueType::kBoolean, InDithered(0)},
    {kWebShift, "web-shift", ValueType::kInteger, InPalettes(0), 0, 100},
    {kTransparencyDither, "transparency-dither", ValueType::kEnumerated, InPalettes(0), 0, 4, kDitherValues},
    {kTransparencyDitherAmount, "transparency-dither-amount", ValueType::kInteger, InPalettes(100), 0, 100},
    {kLossy, "lossy", ValueType::kInteger, InGIF(0), 0, 100},
    {kLossyChannel, "lossy-channel", ValueType::kText, InGIF(0)},
    {kLossyFloor, "lossy-floor", ValueType::kInteger, InGIF(0), 0, 100},
    {kLossyEmphasizeText, "lossy-text", ValueType::kBoolean, InGIF(0)},
    {kLossyEmphasizeVectors, "lossy-vectors", ValueType::kBoolean, InGIF(0)},
    {kTransparency, "transparency", ValueType::kBoolean, InGIFAndPNG(1)},
    {kQuality, "quality", ValueType::kInteger, InJPEG(60), 0, 100},
    {kQualityChannel, "quality-channel", ValueType::kText, InJPEG(0)},
    {kQualityFloor, "quality-floor", ValueType::kInteger, InJPEG(0), 0, 100},
    {kQualityEmphasizeText, "quality-text", ValueType::kBoolean, InJPEG(0)},
    {kQualityEmphasizeVectors, "quality-vectors", ValueType::kBoolean, InJPEG(0)},
    {kOptimized, "optimized", ValueType::kBoolean, InJPEG(1)},
    {kPasses, "passes", ValueType::kInteger, InJPEG(1), 1, 3},
    {kBlur, "blur", ValueType::kFloat, InJPEG(0), 0, 2},
    {kEmbedProfile, "embed-profile", ValueType::kBoolean, InJPEG(0)},
    {kMatte, "matte", ValueType::kBoolean, InColored(1)},
    {kMatteRed, "matte-red", ValueType::kInteger, InColored(255), 0, 255},
    {kMatteGreen, "matte-green", ValueType::kInteger, InColored(255), 0, 255},
    {kMatteBlue, "matte-blue", ValueType::kInteger, InColored(255), 0, 255},
});

// What a recording says about the save itself.
inline constexpr std::array kSaveTerms = std::to_array<Term>({
    {kOperation, "operation", ValueType::kEnumerated, InAll(0), 0, 1, kOperationValues},
    {kHorizontalScale, "width-scale", ValueType::kPercent, InAll(100), kSmallestScale, kLargestScale},
    {kVerticalScale, "height-scale", ValueType::kPercent, InAll(100), kSmallestScale, kLargestScale},
    {kSaveHTML, "html", ValueType::kBoolean, InAll(0)},
    {kSaveImages, "images", ValueType::kBoolean, InAll(1)},
    {kSelectedSlicesOnly, "selected-only", ValueType::kBoolean, InAll(0)},
    {kSelectedSlices, "selected-slices", ValueType::kList, InAll(0)},
    {kDestinationIsFolder, "into-folder", ValueType::kBoolean, InAll(0)},
    {kDestination, "destination", ValueType::kAlias, InAll(0)},
});

// A colour table in a recording: how many colours it has (32 bits), 256 colours as 0xAARRGGBB, and one byte that says
// whether they are exact; big-endian.
inline constexpr size_t kCustomPaletteBytes = 4 + 256 * 4 + 1;

}  // namespace export_terms
