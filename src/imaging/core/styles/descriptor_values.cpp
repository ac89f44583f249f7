/*
 * Converts between the program's numbers and descriptor values, in pairs of makers and readers
 * that undo each other's scaling. Choices go through tables that match a code with a name under a
 * type; one table serves both directions. Channels are the exception: their table is picked by
 * colour model, and the fallback for writing differs from that for reading.
 */
#include "imaging/core/styles/descriptor_values.h"

#include <algorithm>

#include "foundation/rounding.h"
#include "imaging/core/layers/blending/blend_mode_keys.h"
#include "imaging/geometry/fixed_point.h"

using Tamarind::ColorCode;

namespace {

// Shared by the glow and bevel tables below, which differ only in their type, so a change here
// affects both.
constexpr EnumCode kTechniques[] = {{1, "_SfBL"}, {2, "_PrBL"}, {3, "_Slmt"}};
constexpr EnumCode kBevelStyles[] = {{1, "_OtrB"}, {2, "_InrB"}, {3, "_Embs"}, {4, "_PlEb"}, {5, "strokeEmboss"}};
constexpr EnumCode kBevelDirections[] = {{0, "_In__"}, {1, "_Out_"}};
constexpr EnumCode kGlowSources[] = {{0, "_SrcC"}, {1, "_SrcE"}};
constexpr EnumCode kGradientTypes[] = {{1, "_Lnr_"}, {2, "_Rdl_"}, {3, "_Angl"},
                                       {4, "_Rflc"}, {5, "_Dmnd"}, {6, "shapeburst"}};
constexpr EnumCode kStrokePositions[] = {{0, "_OutF"}, {1, "_InsF"}, {2, "_CtrF"}};
constexpr EnumCode kStrokePaints[] = {{0, "_GrFl"}, {1, "_SClr"}, {2, "_Ptrn"}};

constexpr char kChannel[] = "_Chnl";  // both the type and the class
// The composite, -1, is found by its code like any channel, and reads back as -1 from this table
// and the CMYK one.
constexpr EnumCode kRGBChannels[] = {{0, "_Rd__"}, {1, "_Grn_"}, {2, "_Bl__"}, {-1, "_Gry_"}};
constexpr EnumCode kCMYKChannels[] = {{0, "_Cyn_"}, {1, "_Mgnt"}, {2, "_Yllw"}, {3, "_Blck"}, {-1, "_Gry_"}};
constexpr EnumCode kLabChannels[] = {{0, "_Lght"}, {1, "_A___"}, {2, "_B___"}};
constexpr EnumCode kGrayChannels[] = {{0, "_Gry_"}};
// Meant for lookup by name: codes repeat here, so a search by code would stop at the first match,
// and 0 would always give the first entry.
constexpr EnumCode kAllChannels[] = {{0, "_Rd__"}, {1, "_Grn_"}, {2, "_Bl__"}, {0, "_Cyn_"}, {1, "_Mgnt"}, {2, "_Yllw"},
                                     {3, "_Blck"}, {0, "_Lght"}, {1, "_A___"}, {2, "_B___"}, {0, "_Gry_"}};

// The result refers to the codes that `otherwise` views, so they must outlive it; the arrays above
// do.
EnumCodeTable GetChannelCodes(ColorCode model, std::span<const EnumCode> otherwise) {
  switch (model) {
    case ColorCode::kRGB:
      return {kChannel, kRGBChannels};
    case ColorCode::kCMYK:
      return {kChannel, kCMYKChannels};
    case ColorCode::kLab:
      return {kChannel, kLabChannels};
    case ColorCode::kGray:
      return {kChannel, kGrayChannels};
    default:
      return {kChannel, otherwise};
  }
}

}  // namespace

// These constants are visible to other sources only because the header declares them extern first;
// constexpr alone would keep them local.
constexpr EnumCodeTable kGlowTechniqueCodes{"_BETE", kTechniques};
constexpr EnumCodeTable kBevelTechniqueCodes{"_bvlT", kTechniques};
constexpr EnumCodeTable kBevelStyleCodes{"_BESl", kBevelStyles};
constexpr EnumCodeTable kBevelDirectionCodes{"_BESs", kBevelDirections};
constexpr EnumCodeTable kGlowSourceCodes{"_IGSr", kGlowSources};
constexpr EnumCodeTable kGradientTypeCodes{"_GrdT", kGradientTypes};
constexpr EnumCodeTable kStrokePositionCodes{"_FStl", kStrokePositions};
constexpr EnumCodeTable kStrokePaintCodes{"_FrFl", kStrokePaints};

// 128 is written as about 50.196 percent, and GetOpacityByte rounds that back to 128.
Value MakeOpacityValue(uint8_t opacity) { return Value(opacity / 255.0 * 100, "percentUnit"); }
// 64 of a whole of 256 becomes 25 percent, and GetPercentScaled with the same whole gives 64
// again. The whole must not be 0.
Value MakePercentValue(double number, double whole) { return Value(number * 100 / whole, "percentUnit"); }
Value MakeAngleValue(double degrees) { return Value(degrees, "angleUnit"); }
Value MakeFixedValue(int32_t fixed, Atom unit) { return Value(FixedToDouble(fixed), unit); }

double GetUnitDouble(const Value& value) {
  Atom unit;
  // The unit is received and dropped, so 50 percent and 50 of another unit read alike.
  return value.GetDoubleWithUnit(unit);
}

uint8_t GetOpacityByte(const Value& value) { return RoundTo<uint8_t>(GetUnitDouble(value) / 100 * 255); }
double GetPercentScaled(const Value& value, double whole) { return GetUnitDouble(value) * whole / 100; }
// Scales to 16.16: 1.5 becomes 98304.
int32_t GetUnitFixed(const Value& value) { return RoundToLong(GetUnitDouble(value) * kFixedOne); }
int32_t GetFixed(const Value& value) { return RoundToLong(value.GetDouble() * kFixedOne); }

Value MakeEnumValue(const EnumCodeTable& table, int32_t code, Atom object_class) {
  const auto entry = std::ranges::find(table.codes, code, &EnumCode::code);
  return entry == table.codes.end() ? Value() : BuildEnumValue(table.type, entry->value, object_class);
}

// The enumerator's number is the code, so renumbering the modes would change the names written.
Value MakeBlendModeValue(BlendMode mode) { return MakeEnumValue(kBlendModeCodes, int32_t(mode)); }

Value MakeChannelValue(int32_t index, ColorCode model) {
  // An index that the chosen table lacks, such as 3 in RGB, gives a void value.
  return MakeEnumValue(GetChannelCodes(model, kRGBChannels), index, kChannel);
}

int32_t LookupChannel(const Value& value, ColorCode model) {
  return LookupEnumCode(GetChannelCodes(model, kAllChannels), value);
}
