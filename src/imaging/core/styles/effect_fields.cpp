/*
 * Moves single settings between an effect's fields and the keys of its descriptor. The reader
 * looks a key up through `Find` and converts the value; when the key is absent the field keeps
 * what it had, so defaults must be in place before reading. The writer's values go through `Put`,
 * which leaves out void ones. Both classes hold only a reference to the dictionary, which must
 * outlive them.
 */
#include "imaging/core/styles/effect_fields.h"

#include <algorithm>
#include <cmath>

#include "imaging/core/styles/pattern_reference.h"
#include "imaging/pixels/gradients/gradient_descriptor.h"

namespace {

// What is no number isn't even equal to itself.
double FiniteOrZero(double number) { return std::isfinite(number) ? number : 0; }

}  // namespace

const Value* EffectFieldReader::Find(Atom key) const {
  const Value& value = descriptor_.Get(key);
  return value.IsVoid() ? nullptr : &value;
}

void EffectFieldReader::Flag(Atom key, bool& flag) const {
  if (const Value* value = Find(key)) flag = value->GetBool();
}

void EffectFieldReader::Number(Atom key, Fixed& number) const {
  if (const Value* value = Find(key)) number = GetFixed(*value);
}

void EffectFieldReader::Percent(Atom key, Fixed& percent) const {
  if (const Value* value = Find(key)) percent = GetUnitFixed(*value);
}

void EffectFieldReader::Percent(Atom key, uint8_t& share) const {
  if (const Value* value = Find(key)) share = GetOpacityByte(*value);
}

// The finite check comes before the conversion, because infinity and NaN have no fixed-point
// equivalent.
void EffectFieldReader::Angle(Atom key, Fixed& angle) const {
  if (const Value* value = Find(key)) angle = DoubleToFixed(FiniteOrZero(GetUnitDouble(*value)));
}

void EffectFieldReader::Angle(Atom key, double& angle) const {
  if (const Value* value = Find(key)) angle = FiniteOrZero(value->GetDouble());
}

// Each coordinate is read by itself, so a point with only `_Hrzn` changes x and keeps y. The unit
// goes unused; it is a parameter so that one template can call reader and writer alike.
void EffectFieldReader::Point(Atom key, EffectsPoint& point, Atom) const {
  const Value* value = Find(key);
  if (!value) return;
  const EffectFieldReader coordinates(value->GetDictionary());
  if (const Value* x = coordinates.Find("_Hrzn")) point.x = FiniteOrZero(x->GetDouble());
  if (const Value* y = coordinates.Find("_Vrtc")) point.y = FiniteOrZero(y->GetDouble());
}

void EffectFieldReader::Color(Atom key, Tamarind::Color& color) const {
  if (const Value* value = Find(key)) color.ReadFromDescriptor(value->GetDictionary());
}

void EffectFieldReader::Contour(Atom key, EffectContour& contour) const {
  if (const Value* value = Find(key)) contour = ReadContourDescriptor(*value);
}

void EffectFieldReader::Gradient(Atom key, Tamarind::Gradient& gradient) const {
  if (const Value* value = Find(key)) gradient = Tamarind::ReadGradientDescriptor(*value);
}

void EffectFieldReader::Pattern(Atom key, Tamarind::VDPattern& pattern) const {
  if (const Value* value = Find(key)) pattern = ReadPatternReference(*value);
}

// An unknown name comes back from the lookup as code 0, so the code is sought in the table once
// more: 0 passes only where the table lists it, and otherwise the choice stays as it was.
std::optional<int32_t> EffectFieldReader::FindCode(Atom key, const EnumCodeTable& table) const {
  const Value* value = Find(key);
  if (!value) return std::nullopt;
  const int32_t code = LookupEnumCode(table, *value);
  if (std::ranges::find(table.codes, code, &EnumCode::code) == table.codes.end()) return std::nullopt;
  return code;
}

void EffectFieldWriter::Point(Atom key, EffectsPoint point, Atom unit) const {
  Put(key, ValueDictionary{{"_Hrzn", Value(point.x, unit)}, {"_Vrtc", Value(point.y, unit)}});
}

void EffectFieldWriter::Gradient(Atom key, const Tamarind::Gradient& gradient) const {
  Put(key, Tamarind::MakeGradientDescriptor(gradient));
}

void EffectFieldWriter::Pattern(Atom key, const Tamarind::VDPattern& pattern) const {
  if (!pattern.GetID().IsNil() && !pattern.IsEmpty()) Put(key, WritePatternReference(pattern));
}

// For a void value, such as a code without a name, nothing is set, and an entry already under the
// key stays.
void EffectFieldWriter::Put(Atom key, Value value) const {
  if (!value.IsVoid()) descriptor_.Set(key, std::move(value));
}
