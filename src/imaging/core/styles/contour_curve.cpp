#include "imaging/core/styles/contour_curve.h"

#include <algorithm>
#include <span>

#include "foundation/exceptions.h"
#include "foundation/streams/read_stream.h"
#include "foundation/streams/write_stream.h"

void ContourCurve::Write(SWriteStream& stream) const {
  stream.WriteShort(int16_t(count));
  for (const Point& point : std::span(points).first(size_t(count))) {
    stream.WriteShort(int16_t(point.y));
    stream.WriteShort(int16_t(point.x));
  }
}

void ContourCurve::Read(SReadStream& stream) {
  if (!TryRead(stream))
    NanoTrellis::ThrowOperationFailedText(
        "$$$/Err/Coppice/VandelFormat/UnknownFormat=This file is in an unknown format.");
}

bool ContourCurve::TryRead(SReadStream& stream) {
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
  return a.count == b.count && std::equal(a.points.begin(), a.points.begin() + a.count, b.points.begin());
}
