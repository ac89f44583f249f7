#pragma once

#include <array>
#include <cstddef>
#include <cstdint>
#include <span>

// The curve through the points of a contour: a natural cubic spline from each corner to the next, and level beyond the
// first and the last point. Where x doesn't grow from one point to the next, the curve jumps.
//
// Add the points, call `ComputeSlopes` once, then evaluate.
class ContourSpline {
 public:
  void AddPoint(double x, double y, bool smooth);  // up to 16
  void ComputeSlopes();
  // Turns the slopes towards 1 at points beside a segment that is nearly as steep as the diagonal.
  void EaseSlopesTowardDiagonal();

  double Evaluate(double x) const;
  int16_t EvaluateRounded(double x) const;

 private:
  static constexpr size_t kCapacity = 32;  // corners count twice

  struct Knot {
    double x = 0;
    double y = 0;
    double slope = 0;
    bool smooth = true;
  };
  using Run = std::span<Knot>;  // two or more knots whose x grows

  void DoubleCornerPoints();
  void ForEachRun(void (*work)(Run));
  static double Secant(Run run, size_t segment);
  static void SolveSlopes(Run run);
  static void EaseSlopes(Run run);

  std::array<Knot, kCapacity> knots_;
  size_t count_ = 0;
};
