/*
 * Keeps a contour's points, moves them to and from a stream, and turns them into lookup tables. A
 * table is made by building a spline from the points and evaluating it at each index; the plain
 * diagonal skips the spline and copies a ready table. Code that changes points must keep the count
 * within the limits, since the points in use are found by it alone.
 */
#include "imaging/core/styles/contour_curve.h"

#include <algorithm>
#include <span>

#include "foundation/exceptions.h"
#include "foundation/rounding.h"
#include "foundation/streams/read_stream.h"
#include "foundation/streams/write_stream.h"
#include "imaging/core/styles/contour_spline.h"
#include "imaging/pixels/storage/unknown_format.h"
#include "imaging/suites/sample_math.h"

namespace {

uint8_t ByteEntry(double level) { return RoundTo<uint8_t>(level); }

// The level is taken in 16.16, and its own half decides whether the entry is rounded up.
uint16_t WordEntry(double level) {
  constexpr uint32_t kFullFrom = 16'711'553;  // half an entry below 255.0
  // Level 0.5 is 32768 here: times 257 and shifted it gives 128, and the set half bit makes it
  // 129. The test against kFullFrom also keeps the product within 32 bits, as it would overflow
  // from 16'711'935 on.
  const auto fixed = RoundTo<uint32_t>(level * 65536);
  return fixed >= kFullFrom ? UINT16_MAX : uint16_t((fixed * 257 >> 16) + (fixed >> 15 & 1));
}

template <class Entry>
ToneTable<Entry> Tabulate(const ContourCurve& curve, const ToneTable<Entry>& diagonal, Entry (*to_entry)(double)) {
  if (curve.IsLinear()) return diagonal;
  const ContourSpline spline = curve.MakeSpline();
  ToneTable<Entry> table;
  // The index itself is the input level, so the points must be in the same units as the table's
  // indices.
  for (size_t x = 0; x < table.size(); ++x) table[x] = to_entry(spline.Evaluate(double(x)));
  return table;
}

}  // namespace

void ContourCurve::SetLinear() {
  count = kMinPoints;
  // Both points also become smooth again, by the default of the flag.
  points[0] = {0, 0};
  points[1] = {kFull8, kFull8};
}

bool ContourCurve::IsLinear() const {
  return count == kMinPoints && points[0].x == 0 && points[0].y == 0 && points[1].x == kFull8 && points[1].y == kFull8;
}

void ContourCurve::SetAllSmooth() {
  // Unused points are set too, which doesn't show: comparison and IsAllSmooth look only at those
  // in use.
  for (Point& point : points) point.smooth = true;
}

bool ContourCurve::IsAllSmooth() const { return std::ranges::all_of(GetPoints(), &Point::smooth); }

void ContourCurve::AddScaledPointsTo(ContourSpline& spline, double x_scale, double y_scale) const {
  for (const Point& point : GetPoints()) spline.AddPoint(point.x * x_scale, point.y * y_scale, point.smooth);
}

ContourSpline ContourCurve::MakeSpline() const {
  ContourSpline spline;
  AddScaledPointsTo(spline, 1, 1);
  // Slopes come last, as they depend on all the points.
  spline.ComputeSlopes();
  return spline;
}

void ContourCurve::Write(SWriteStream& stream) const {
  stream.WriteShort(int16_t(count));
  for (const Point& point : GetPoints()) {
    // The output goes before the input, and TryRead takes them in the same order.
    stream.WriteShort(int16_t(point.y));
    stream.WriteShort(int16_t(point.x));
  }
}

void ContourCurve::Read(SReadStream& stream) {
  if (!TryRead(stream)) ThrowUnknownLayeredFormat();
}

bool ContourCurve::TryRead(SReadStream& stream) {
  // Reading into a local copy is what leaves this curve untouched on failure; the stream has moved
  // on all the same. The count is signed, so a negative one fails the lower limit before it can
  // size the span.
  ContourCurve read{.count = stream.ReadShort()};
  if (read.count < kMinPoints || read.count > kMaxPoints) return false;
  for (Point& point : std::span(read.points).first(size_t(read.count))) {
    point.y = stream.ReadUShort();
    point.x = stream.ReadUShort();
    if (point.x > 255 || point.y > 255) return false;
  }
  *this = read;
  return true;
}

bool operator==(const ContourCurve& a, const ContourCurve& b) {
  // The counts are compared first, so that both ranges have the same length.
  return a.count == b.count && std::equal(a.points.begin(), a.points.begin() + a.count, b.points.begin());
}

WordTable BuildContourTable(const ContourCurve& curve) { return Tabulate(curve, ExpandTable, WordEntry); }
ByteTable BuildContourTable8(const ContourCurve& curve) { return Tabulate(curve, IdentityTable, ByteEntry); }
