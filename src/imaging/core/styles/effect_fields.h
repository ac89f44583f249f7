// The two ways between the settings of an effect and its descriptor. Both classes have the same operations, one for
// each kind of setting, so that an effect lists its keys once, in a template that serves reading and writing.
#pragma once

#include <optional>

#include "foundation/values/enum_value.h"
#include "foundation/values/value.h"
#include "imaging/core/layers/blending/blend_mode_keys.h"
#include "imaging/core/styles/descriptor_values.h"
#include "imaging/core/styles/effect_contour.h"
#include "imaging/core/styles/effect_paints.h"

// Leaves a setting alone whose key is absent.
class EffectFieldReader {
 public:
  explicit EffectFieldReader(const ValueDictionary& descriptor) : descriptor_(descriptor) {}

  const Value* Find(Atom key) const;  // null when absent
  // Settings that the writer leaves out as unused are read all the same.
  static bool Includes(bool /*used*/) { return true; }

  void Flag(Atom key, bool& flag) const;
  void Number(Atom key, Fixed& number) const;
  void Percent(Atom key, Fixed& percent) const;
  void Percent(Atom key, uint8_t& share) const;
  void Angle(Atom key, Fixed& angle) const;
  void Angle(Atom key, double& angle) const;
  void Point(Atom key, EffectsPoint& point, Atom unit = {}) const;
  void Color(Atom key, Tamarind::Color& color) const;
  void Contour(Atom key, EffectContour& contour) const;
  void Gradient(Atom key, Tamarind::Gradient& gradient) const;
  void Pattern(Atom key, Tamarind::VDPattern& pattern) const;
  // An unknown name stands for code 0; where there is no such choice it changes nothing.
  template <class Enum>
  void Choice(Atom key, const EnumCodeTable& table, Enum& choice) const {
    if (const std::optional<int32_t> code = FindCode(key, table)) choice = Enum(*code);
  }

 private:
  std::optional<int32_t> FindCode(Atom key, const EnumCodeTable& table) const;

  const ValueDictionary& descriptor_;
};

class EffectFieldWriter {
 public:
  explicit EffectFieldWriter(ValueDictionary& descriptor) : descriptor_(descriptor) {}

  static bool Includes(bool used) { return used; }

  void Flag(Atom key, bool flag) const { Put(key, flag); }
  void Number(Atom key, Fixed number) const { Put(key, MakeFixedValue(number)); }
  void Percent(Atom key, Fixed percent) const { Put(key, MakeFixedValue(percent, "percentUnit")); }
  void Percent(Atom key, uint8_t share) const { Put(key, MakeOpacityValue(share)); }
  void Angle(Atom key, Fixed angle) const { Angle(key, FixedToDouble(angle)); }
  void Angle(Atom key, double angle) const { Put(key, MakeAngleValue(angle)); }
  void Point(Atom key, EffectsPoint point, Atom unit = {}) const;
  void Color(Atom key, const Tamarind::Color& color) const { Put(key, color.WriteToDescriptor()); }
  void Contour(Atom key, const EffectContour& contour) const { Put(key, WriteContourDescriptor(contour)); }
  void Gradient(Atom key, const Tamarind::Gradient& gradient) const;
  void Pattern(Atom key, const Tamarind::VDPattern& pattern) const;  // only one with an identifier and pixels
  // A code without a name is left out.
  template <class Enum>
  void Choice(Atom key, const EnumCodeTable& table, Enum choice) const {
    Put(key, MakeEnumValue(table, int32_t(choice)));
  }

 private:
  void Put(Atom key, Value value) const;

  ValueDictionary& descriptor_;
};

void DescribeLight(const auto& fields, auto& light) {
  fields.Flag("_uglg", light.use_global);
  fields.Angle("_lagl", light.angle);
}

// The pattern of overlays and textures; the stroke shares some of these keys with its gradient.
void DescribePattern(const auto& fields, auto& paint) {
  fields.Pattern("_Ptrn", paint.pattern);
  fields.Percent("_Scl_", paint.scale);
  fields.Point("phase", paint.phase);
  fields.Flag("_Algn", paint.linked);
}

// A stroke's pattern has the same keys for its scale and alignment; `in_use` says that they are the gradient's.
void DescribeGradient(const auto& fields, auto& paint, bool in_use) {
  if (!fields.Includes(in_use)) return;
  fields.Gradient("_Grad", paint.gradient);
  fields.Choice("_Type", kGradientTypeCodes, paint.style);
  fields.Angle("_Angl", paint.angle);
  fields.Flag("_Rvrs", paint.reverse);
  fields.Point("_Ofst", paint.offset, "percentUnit");
  if (!in_use) return;
  fields.Percent("_Scl_", paint.scale);
  fields.Flag("_Algn", paint.align);
}
