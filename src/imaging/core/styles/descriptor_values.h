// How the numbers and choices of effects, fills and layer settings are written in descriptors. Reading a value of
// another type fails an assertion; a number that is too large for its result saturates.
#pragma once

#include <cstdint>

#include "foundation/values/enum_value.h"
#include "foundation/values/value.h"
#include "imaging/pixels/colors/color_record.h"
#include "imaging/suites/blend_mode.h"

Value MakeOpacityValue(uint8_t opacity);  // a percentage
Value MakePercentValue(double number, double whole);
Value MakeAngleValue(double degrees);
Value MakeFixedValue(int32_t fixed, Atom unit = {});  // of a number in 16.16

// These read a double, whatever its unit.
double GetUnitDouble(const Value& value);
uint8_t GetOpacityByte(const Value& value);
double GetPercentScaled(const Value& value, double whole);
int32_t GetUnitFixed(const Value& value);

int32_t GetFixed(const Value& value);  // of an integer too

extern const EnumCodeTable kGlowTechniqueCodes;
extern const EnumCodeTable kBevelTechniqueCodes;
extern const EnumCodeTable kBevelStyleCodes;
extern const EnumCodeTable kBevelDirectionCodes;
extern const EnumCodeTable kGlowSourceCodes;
extern const EnumCodeTable kGradientTypeCodes;
extern const EnumCodeTable kStrokePositionCodes;
extern const EnumCodeTable kStrokePaintCodes;

// A code without a name gives a void value, and a name without a code gives 0.
Value MakeEnumValue(const EnumCodeTable& table, int32_t code, Atom object_class = {});
Value MakeBlendModeValue(BlendMode mode);

inline Value MakeGlowTechniqueValue(int32_t code) { return MakeEnumValue(kGlowTechniqueCodes, code); }
inline Value MakeBevelTechniqueValue(int32_t code) { return MakeEnumValue(kBevelTechniqueCodes, code); }
inline Value MakeBevelStyleValue(int32_t code) { return MakeEnumValue(kBevelStyleCodes, code); }
inline Value MakeGradientTypeValue(int32_t code) { return MakeEnumValue(kGradientTypeCodes, code); }

inline int32_t LookupGlowTechnique(const Value& value) { return LookupEnumCode(kGlowTechniqueCodes, value); }
inline int32_t LookupBevelTechnique(const Value& value) { return LookupEnumCode(kBevelTechniqueCodes, value); }
inline int32_t LookupBevelStyle(const Value& value) { return LookupEnumCode(kBevelStyleCodes, value); }
inline int32_t LookupGradientType(const Value& value) { return LookupEnumCode(kGradientTypeCodes, value); }

// A reference to a channel of a colour model; -1 is the composite of RGB and CMYK. Models without names of their own
// are written as RGB, and read with the names of all.
Value MakeChannelValue(int32_t index, Tamarind::ColorCode model);
int32_t LookupChannel(const Value& value, Tamarind::ColorCode model);
