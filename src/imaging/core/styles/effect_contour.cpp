/*
 * Makes, refines, blends and stores the named contours of effects. Presets and descriptors fill in
 * points directly, while adding points samples the old curve's spline so that the shape is roughly
 * kept. Blending first brings both contours to the same number of points and then pairs them by
 * index. A contour whose points are computed here comes out without a name, as the old name no
 * longer describes it.
 */
#include "imaging/core/styles/effect_contour.h"

#include <algorithm>
#include <numeric>

#include "foundation/exceptions.h"
#include "foundation/values/descriptor.h"
#include "imaging/core/styles/contour_spline.h"
#include "imaging/geometry/fixed_point.h"
#include "imaging/suites/sample_math.h"

namespace {

using Point = ContourCurve::Point;

// The presets from 2 on have their points at the same inputs.
constexpr int32_t kFirstCurvedPreset = 2;
constexpr size_t kPresetPoints = 9;
constexpr uint8_t kPresetInputs[kPresetPoints] = {0, 32, 64, 96, 128, 159, 191, 223, 255};
// The row is the preset's number less 2, and its entries pair up with kPresetInputs.
constexpr uint8_t kPresetOutputs[][kPresetPoints] = {
    {0, 7, 38, 101, 166, 209, 235, 248, 255},
    {0, 110, 237, 239, 138, 32, 6, 99, 255},
    {0, 74, 219, 187, 0, 175, 202, 2, 255},
    {0, 202, 155, 12, 255, 8, 255, 10, 255},
};

constexpr char kContourClass[] = "_ShpC";
constexpr char kContourNameKey[] = "_Nm__";
constexpr char kPointsKey[] = "_Crv_";
constexpr char kPointClass[] = "_CrPt";
constexpr char kInputKey[] = "_Hrzn";
constexpr char kOutputKey[] = "_Vrtc";
constexpr char kSmoothKey[] = "_Cnty";

// There is no check here: callers must see to it that fewer than 16 points are in use.
void Append(ContourCurve& curve, Point point) { curve.points[size_t(curve.count++)] = point; }

ContourCurve MakeDiagonal(int32_t count) {
  ContourCurve diagonal{.count = 0};
  for (int32_t i = 0; i < count; ++i) {
    // Three points give 0, 127 and 255. The maximum avoids a division by zero for a single point,
    // which lands at 0.
    const int32_t level = kFull8 * i / std::max(count - 1, 1);
    Append(diagonal, {level, level});
  }
  return diagonal;
}

// Into how many pieces each interval is cut: all alike, and what is left over goes to the widest.
std::array<int32_t, ContourCurve::kMaxPoints> ShareOutPieces(const ContourCurve& curve, int32_t added) {
  // At least two points are needed, or there would be no interval to divide by.
  const int32_t intervals = curve.count - 1;
  std::array<int32_t, ContourCurve::kMaxPoints> pieces;
  // Adding 3 points to intervals 100 and 155 wide first cuts both in 2; the one left over makes
  // the wider one 3. That is 5 pieces and so 6 points.
  pieces.fill(added / intervals + 1);

  std::array<size_t, ContourCurve::kMaxPoints> widest_first;
  std::iota(widest_first.begin(), widest_first.end(), 0);
  const auto width = [&](size_t i) { return curve.points[i + 1].x - curve.points[i].x; };
  // The stable sort gives ties to the earlier interval, so the outcome is always the same.
  std::stable_sort(widest_first.begin(), widest_first.begin() + intervals,
                   [&](size_t a, size_t b) { return width(a) > width(b); });
  for (size_t i : std::span(widest_first).first(size_t(added % intervals))) ++pieces[i];
  return pieces;
}

ContourCurve Subdivide(const ContourCurve& curve, int32_t added) {
  const ContourSpline spline = curve.MakeSpline();
  const auto pieces = ShareOutPieces(curve, added);
  const std::span<const Point> points = curve.GetPoints();
  ContourCurve result{.count = 0};
  for (size_t i = 0; i + 1 < points.size(); ++i) {
    Append(result, points[i]);
    // The step is rounded down and the last piece takes the rest: 155 in 3 pieces has new points
    // at 51 and 102. The old points are kept exactly.
    const int32_t step = (points[i + 1].x - points[i].x) / pieces[i];
    for (int32_t piece = 1; piece < pieces[i]; ++piece) {
      const int32_t x = points[i].x + piece * step;
      // The spline can overshoot between points, hence the clamp. A new point is smooth or a
      // corner as the old one before it.
      Append(result, {x, Clamp8(spline.EvaluateRounded(x)), points[i].smooth});
    }
  }
  Append(result, points.back());
  return result;
}

EffectContour Unnamed(const ContourCurve& curve) {
  EffectContour contour;
  // Only the curve part is assigned, so the name stays empty.
  static_cast<ContourCurve&>(contour) = curve;
  return contour;
}

EffectContour WithPointCount(EffectContour contour, int32_t count) {
  if (contour.count < count) AddContourPoints(contour, count - contour.count);
  return contour;
}

Point ReadPoint(const ValueDictionary& descriptor) {
  const auto level = [&](Atom key) { return Clamp8(DoubleToLong(GetDescriptorDouble(descriptor, key))); };
  Point point{level(kInputKey), level(kOutputKey)};
  // The flag may be absent, since it is written only for contours with corners; the point then
  // counts as smooth.
  ReadDescriptorKey(descriptor, kSmoothKey, point.smooth);
  return point;
}

ContourCurve ReadPoints(const ValueList& list) {
  ContourCurve curve{.count = 0};
  for (const Value& point : list) {
    // Points beyond the sixteenth are ignored, and a list with fewer than two gives the diagonal.
    if (curve.count == ContourCurve::kMaxPoints) break;
    Append(curve, ReadPoint(point.GetDictionary()));
  }
  return curve.count < ContourCurve::kMinPoints ? ContourCurve{} : curve;
}

}  // namespace

void EffectContour::SetLinear() {
  ContourCurve::SetLinear();
  name = {};
}

void EffectContour::SetPreset(int32_t preset) {
  // Preset 1 and numbers out of range end with this diagonal.
  SetLinear();
  if (preset < kFirstCurvedPreset || preset > kPresetCount) return;
  count = 0;
  for (size_t i = 0; i < kPresetPoints; ++i)
    Append(*this, {kPresetInputs[i], kPresetOutputs[preset - kFirstCurvedPreset][i]});
}

int32_t EffectContour::FindPreset() const {
  for (int32_t preset = 1; preset <= kPresetCount; ++preset)
    if (*this == EffectContour(preset)) return preset;
  return 0;
}

EffectContour MakeIntensityContour(int32_t intensity) {
  // The intensity is a percentage in 16.16, and 0 gives a gain of 1. At +50 the gain is 1.5 and
  // full output starts at 170; at -50 the line ends at (255, 127).
  const double gain = intensity / (100.0 * kFixedOne) + 1;
  const int32_t full_from = gain > 1 ? int32_t(kFull8 / gain) : kFull8;
  ContourCurve curve{.count = 0};
  // With a very large gain full_from is 0, and the point below takes input 0 instead, so that no
  // input occurs twice. Corners keep the segments straight.
  if (full_from > 0) Append(curve, {0, 0, false});
  if (full_from < kFull8) Append(curve, {full_from, kFull8, false});
  Append(curve, {kFull8, Clamp8(int32_t(kFull8 * gain)), false});
  return Unnamed(curve);
}

WordTable BuildContourTable16(const ContourCurve& contour) {
  WordTable table = BuildContourTable(contour);
  // Rescales from 257 steps per level to 256, rounding to nearest: 65535 becomes 65280, and 32896
  // becomes 32768.
  for (uint16_t& entry : table) entry = uint16_t((entry * 256 + 128) / 257);
  return table;
}

void AddContourPoints(EffectContour& contour, int32_t added) {
  // This bounds the total to 16, which the unchecked appends rely on.
  NanoTrellis::Require(added >= 0 && added <= ContourCurve::kMaxPoints - contour.count);
  // The diagonal needs no spline and gets evenly spaced points. Fewer than two points have no
  // interval to cut, so they are replaced in the same way.
  const bool straight = contour.IsLinear() || contour.count < ContourCurve::kMinPoints;
  contour = Unnamed(straight ? MakeDiagonal(contour.count + added) : Subdivide(contour, added));
}

EffectContour InterpolateContours(const EffectContour& from, const EffectContour& to, double t) {
  // Equal contours return early and so keep their name, which a blend loses.
  if (from == to) return from;
  const EffectContour start = WithPointCount(from, to.count), end = WithPointCount(to, from.count);
  // The added half rounds to nearest, since levels aren't negative: halfway from 10 to 21 gives
  // 16. This expects t from 0 to 1.
  const auto between = [t](int32_t a, int32_t b) { return int32_t(a + (b - a) * t + 0.5); };
  ContourCurve curve{.count = 0};
  for (size_t i = 0; i < size_t(start.count); ++i) {
    const Point &a = start.points[i], &b = end.points[i];
    Append(curve, {between(a.x, b.x), between(a.y, b.y), a.smooth && b.smooth});
  }
  return Unnamed(curve);
}

Value WriteContourDescriptor(const EffectContour& contour) {
  ValueDictionary descriptor = NewDescriptor(kContourClass);
  if (contour.name.IsNotEmpty()) SetDescriptorString(descriptor, kContourNameKey, contour.name);
  // One corner is enough for all points to carry the flag.
  const bool has_corners = !contour.IsAllSmooth();
  ValueList list;
  for (const Point& point : contour.GetPoints()) {
    ValueDictionary entry = NewDescriptor(kPointClass);
    SetDescriptorDouble(entry, kInputKey, point.x);
    SetDescriptorDouble(entry, kOutputKey, point.y);
    if (has_corners) SetDescriptorBoolean(entry, kSmoothKey, point.smooth);
    list.Append(entry);
  }
  SetDescriptorList(descriptor, kPointsKey, list);
  return descriptor;
}

EffectContour ReadContourDescriptor(const Value& value) {
  const ValueDictionary& descriptor = value.GetDictionary();
  EffectContour contour;
  if (DescriptorHasKey(descriptor, kPointsKey))
    contour = Unnamed(ReadPoints(GetDescriptorList(descriptor, kPointsKey)));
  // The name is read after the points, because taking over the points replaces the whole contour
  // and would clear it.
  ReadDescriptorKey(descriptor, kContourNameKey, contour.name);
  return contour;
}
