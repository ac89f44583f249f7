#pragma once

#include <array>
#include <cstdint>
#include <span>

#include "imaging/pixels/adjustments/tone_tables.h"

class ContourSpline;
class SReadStream;
class SWriteStream;

// A curve from levels to levels through a few points. A new one is the diagonal.
struct ContourCurve {
  static constexpr int32_t kMinPoints = 2;
  static constexpr int32_t kMaxPoints = 16;

  // Coordinates run from 0 to 255; x grows from point to point.
  struct Point {
    int32_t x = 0;
    int32_t y = 0;
    bool smooth = true;  // otherwise a corner

    friend bool operator==(const Point&, const Point&) = default;
  };

  int32_t count = kMinPoints;
  std::array<Point, kMaxPoints> points{{{0, 0}, {255, 255}}};

  std::span<const Point> GetPoints() const { return std::span(points).first(size_t(count)); }  // those in use

  void Reset() { *this = {}; }
  void SetLinear();       // leaves the unused points alone
  bool IsLinear() const;  // two points on the ends of the diagonal, be they corners
  void SetAllSmooth();
  bool IsAllSmooth() const;

  void AddScaledPointsTo(ContourSpline& spline, double x_scale, double y_scale) const;
  ContourSpline MakeSpline() const;  // ready to be evaluated

  // The stream form has no corners. A read that fails changes nothing; `TryRead` answers false for numbers out of
  // range.
  void Write(SWriteStream& stream) const;
  int32_t GetWriteSize() const { return 2 + 4 * count; }
  void Read(SReadStream& stream);
  bool TryRead(SReadStream& stream);

  friend bool operator==(const ContourCurve& a, const ContourCurve& b);  // of the points in use
};

// The curve's output for every level, from 0 to 65535 or to 255.
WordTable BuildContourTable(const ContourCurve& curve);
ByteTable BuildContourTable8(const ContourCurve& curve);
