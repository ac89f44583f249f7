// Mappings of one axis: straight ones, and those of a line that is seen in perspective.
#pragma once

struct Interval {
  double start = 0;
  double end = 0;

  constexpr double Length() const { return end - start; }
  constexpr double FractionAt(double x) const { return (x - start) / Length(); }
  constexpr double At(double fraction) const { return start + fraction * Length(); }

  friend constexpr bool operator==(const Interval&, const Interval&) = default;
};

// The line through (x0, y0) and (x1, y1) at `x`; the mean of both y where it is upright.
double Remap(double x0, double y0, double x1, double y1, double x);
inline double Remap(Interval from, Interval to, double x) { return Remap(from.start, to.start, from.end, to.end, x); }

// Things at the near end of an interval look `ratio` times as large as at the far end.
struct Perspective {
  bool reversed = false;  // the near end is the second
  double ratio = 1;       // from 1 to 7

  bool IsLinear() const { return ratio == 1; }
  double MapFraction(double seen) const;  // from a share of the interval as it is seen to the true one
};

Perspective PerspectiveRatio(double weight0, double weight1);  // from the sizes of a thing at both ends

// Beyond the intervals they stay finite. Neither interval may be empty.
double PerspectiveMap(double x, Interval source, Interval seen, Perspective perspective);
double InversePerspectiveMap(double x, Interval source, Interval seen, Perspective perspective);
double PerspectiveLimit(Interval seen, Perspective perspective);  // the horizon
