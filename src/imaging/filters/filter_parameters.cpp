/*
 * Moves the settings of the filters between their records and descriptors. The Read methods go
 * through three helpers that skip absent keys, so a field mostly keeps what it held, and bring the
 * values that are there into a range the field can hold. The Write methods use the same keys and
 * the same enum tables, so what is written can be read back.
 */
#include "imaging/filters/filter_parameters.h"

#include <algorithm>
#include <limits>

#include "foundation/rounding.h"
#include "foundation/values/descriptor.h"

namespace {

// Limits the offset both ways and the distance of a motion blur.
constexpr int32_t kMaxShift = 30000;

// The codes are the values of the bool field itself. As 0 also stands for a name that isn't in the
// table, readers of this table and of the distributions must pass false as the unknown value.
constexpr EnumCode kEdges[] = {{1, "upper"}, {0, "lower"}};
constexpr EnumCodeTable kEdgeTable{"contourEdge", kEdges};
constexpr EnumCode kDistributions[] = {{1, "uniformDistribution"}, {0, "gaussianDistribution"}};
constexpr EnumCodeTable kDistributionTable{"distribution", kDistributions};
// These enumerators begin at 1, which leaves 0 free for an unknown name.
constexpr EnumCode kDiffuseModes[] = {{DiffuseParameters::kNormal, "normal"},
                                      {DiffuseParameters::kDarkenOnly, "darkenOnly"},
                                      {DiffuseParameters::kLightenOnly, "lightenOnly"},
                                      {DiffuseParameters::kAnisotropic, "anisotropic"}};
constexpr EnumCodeTable kDiffuseTable{"diffuseMode", kDiffuseModes};
constexpr EnumCode kFills[] = {{OffsetParameters::kBackground, "background"},
                               {OffsetParameters::kRepeat, "repeat"},
                               {OffsetParameters::kWrap, "wrap"}};
constexpr EnumCodeTable kFillTable{"fillMode", kFills};

// These leave the field as it is when the key is absent.
template <class Field>
void ReadInteger(const ValueDictionary& descriptor, Atom key, Field& field, int32_t least, int32_t greatest) {
  // The cast comes after the range check, so the limits given must fit the type of the field.
  if (DescriptorHasKey(descriptor, key)) field = Field(GetDescriptorIntegerInRange(descriptor, key, least, greatest));
}

// What is no number counts as the least.
template <class Field>
void ReadMeasure(const ValueDictionary& descriptor, Atom key, Field& field, double least = 0,
                 double greatest = std::numeric_limits<Field>::max()) {
  if (!DescriptorHasKey(descriptor, key)) return;
  Atom unit;
  const double measure = GetDescriptorUnitDouble(descriptor, key, unit);
  // The comparison is false for a NaN, which therefore ends as `least`. Limiting before the cast
  // keeps it from overflowing: 70000 for a uint16_t becomes 65535. Integer fields lose the
  // fraction, so 2.7 is read as 2.
  field = Field(measure > least ? std::min(measure, greatest) : least);
}

template <class Field>
void ReadEnum(const ValueDictionary& descriptor, Atom key, const EnumCodeTable& table, Field& field, Field unknown) {
  if (!DescriptorHasKey(descriptor, key)) return;
  const int32_t code = GetDescriptorEnumCode(descriptor, key, table);
  // Code 0 means that the key is there but its name is not known. That differs from an absent key,
  // which has left the field alone above.
  field = code != 0 ? Field(code) : unknown;
}

void WritePixels(ValueDictionary& descriptor, Atom key, double pixels) {
  SetDescriptorUnitDouble(descriptor, key, "pixelsUnit", pixels);
}

}  // namespace

// A radius of 0.05 is read as 0.1, and one of 900 as 250.
void BlurParameters::Read(const ValueDictionary& descriptor) { ReadMeasure(descriptor, "radius", radius, 0.1, 250); }
void BlurParameters::Write(ValueDictionary& descriptor) const { WritePixels(descriptor, "radius", radius); }

void UnsharpParameters::Read(const ValueDictionary& descriptor) {
  // No upper limit is named, so the amount is bounded only by its 16 bits.
  ReadMeasure(descriptor, "amount", amount);
  // The radius lies in the same descriptor as the other keys, not in a nested one.
  blur.Read(descriptor);
  ReadInteger(descriptor, "threshold", threshold, 0, 255);
}

void UnsharpParameters::Write(ValueDictionary& descriptor) const {
  SetDescriptorUnitDouble(descriptor, "amount", "percentUnit", amount);
  blur.Write(descriptor);
  SetDescriptorInteger(descriptor, "threshold", threshold);
}

void DustParameters::Read(const ValueDictionary& descriptor) {
  ReadInteger(descriptor, "radius", radius, 1, 100);
  ReadInteger(descriptor, "threshold", threshold, 0, 255);
}

void DustParameters::Write(ValueDictionary& descriptor) const {
  SetDescriptorInteger(descriptor, "radius", radius);
  SetDescriptorInteger(descriptor, "threshold", threshold);
}

void RadiusParameters::Read(const ValueDictionary& descriptor) {
  ReadMeasure(descriptor, "radius", radius);
  // Mosaic inherits this Read, so both keys are tried. When a descriptor has both, the cell size
  // wins because it is read last.
  ReadMeasure(descriptor, "cellSize", radius);
}

void RadiusParameters::Write(ValueDictionary& descriptor) const { WritePixels(descriptor, "radius", radius); }
// Hides the inherited Write, so a mosaic stores its size under the key that names a cell. It is
// not virtual, so it must be called on the derived type.
void MosaicParameters::Write(ValueDictionary& descriptor) const { WritePixels(descriptor, "cellSize", radius); }

void ContourParameters::Read(const ValueDictionary& descriptor) {
  ReadInteger(descriptor, "level", level, 0, 255);
  ReadEnum(descriptor, "edge", kEdgeTable, is_upper_edge, false);
}

void ContourParameters::Write(ValueDictionary& descriptor) const {
  SetDescriptorInteger(descriptor, "level", level);
  SetDescriptorEnum(descriptor, "edge", kEdgeTable, is_upper_edge);
}

void EmbossParameters::Read(const ValueDictionary& descriptor) {
  ReadInteger(descriptor, "angle", angle, -180, 180);
  ReadInteger(descriptor, "height", height, 1, 100);
  ReadInteger(descriptor, "amount", amount, 1, 500);
}

void EmbossParameters::Write(ValueDictionary& descriptor) const {
  SetDescriptorInteger(descriptor, "angle", angle);
  SetDescriptorInteger(descriptor, "height", height);
  SetDescriptorInteger(descriptor, "amount", amount);
}

void CustomParameters::Read(const ValueDictionary& descriptor) {
  // The matrix is replaced as a whole or not at all; without the key the earlier 25 weights stay.
  // The limits of 999 fit the 16 bits of a weight.
  if (DescriptorHasKey(descriptor, "matrix")) {
    const ValueList& list = GetDescriptorList(descriptor, "matrix");
    for (size_t i = 0; i < matrix.size(); ++i) matrix[i] = int16_t(GetListIntegerInRange(list, i, -999, 999));
  }
  // The range begins at 1, so 0 is no valid scale.
  ReadInteger(descriptor, "scale", scale, 1, 9999);
  ReadInteger(descriptor, "offset", offset, -9999, 9999);
}

void CustomParameters::Write(ValueDictionary& descriptor) const {
  ValueList list;
  for (const int32_t weight : matrix) list.Append(weight);
  SetDescriptorList(descriptor, "matrix", list);
  SetDescriptorInteger(descriptor, "scale", scale);
  SetDescriptorInteger(descriptor, "offset", offset);
}

void NoiseParameters::Read(const ValueDictionary& descriptor) {
  // Starts from the present amount, so that it survives when neither key is there: 1250 becomes
  // 12.5 and then 1250 again.
  double percent = amount / 100.0;
  ReadMeasure(descriptor, "noise", percent);
  // 0 can mark an absent key, because the range read below begins at 1.
  int32_t levels = 0;  // how older actions say it
  ReadInteger(descriptor, "amount", levels, 1, 999);
  // The amount in levels outranks the percentage when both are given. 32 levels become 1254.9 and
  // so 1255. Rounding matters for percentages too: 0.29 times 100 falls just short of 29 in a
  // double, and a cast would make it 28.
  amount = RoundToLong(levels != 0 ? levels * 10000 / 255.0 : percent * 100);
  ReadEnum(descriptor, "distribution", kDistributionTable, is_uniform, false);
  ReadDescriptorKey(descriptor, "monochromatic", is_monochromatic);
}

void NoiseParameters::Write(ValueDictionary& descriptor) const {
  SetDescriptorUnitDouble(descriptor, "noise", "percentUnit", amount / 100.0);
  SetDescriptorEnum(descriptor, "distribution", kDistributionTable, is_uniform);
  SetDescriptorBoolean(descriptor, "monochromatic", is_monochromatic);
}

void DiffuseParameters::Read(const ValueDictionary& descriptor) {
  // An unknown mode is read as the normal one; an absent key keeps the present mode.
  ReadEnum(descriptor, "mode", kDiffuseTable, mode, kNormal);
}
void DiffuseParameters::Write(ValueDictionary& descriptor) const {
  SetDescriptorEnum(descriptor, "mode", kDiffuseTable, mode);
}

void OffsetParameters::Read(const ValueDictionary& descriptor) {
  ReadInteger(descriptor, "horizontal", horizontal, -kMaxShift, kMaxShift);
  ReadInteger(descriptor, "vertical", vertical, -kMaxShift, kMaxShift);
  // Unlike other fields, the fill forgets its earlier value. A descriptor without the key gives
  // the background, while one with an unknown name gives the wrap.
  fill = kBackground;
  ReadEnum(descriptor, "fill", kFillTable, fill, kWrap);
}

void OffsetParameters::Write(ValueDictionary& descriptor) const {
  SetDescriptorInteger(descriptor, "horizontal", horizontal);
  SetDescriptorInteger(descriptor, "vertical", vertical);
  SetDescriptorEnum(descriptor, "fill", kFillTable, fill);
}

void MotionParameters::Read(const ValueDictionary& descriptor) {
  ReadInteger(descriptor, "angle", angle, -90, 90);
  // The distance is a double, so its fraction is kept, while the angle is read in whole degrees.
  ReadMeasure(descriptor, "distance", distance, 0, kMaxShift);
}

void MotionParameters::Write(ValueDictionary& descriptor) const {
  SetDescriptorInteger(descriptor, "angle", angle);
  WritePixels(descriptor, "distance", distance);
}
