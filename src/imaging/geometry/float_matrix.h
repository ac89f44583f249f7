#pragma once

// Affine mapping of points: (x, y) comes to (a·x + c·y + tx, b·x + d·y + ty).
struct FloatMatrix {
  double a = 1;
  double b = 0;
  double c = 0;
  double d = 1;
  double tx = 0;
  double ty = 0;

  static constexpr FloatMatrix Shift(double x, double y) { return {.tx = x, .ty = y}; }
  static constexpr FloatMatrix Scale(double x, double y) { return {.a = x, .d = y}; }
  static FloatMatrix Rotate(double degrees);  // quarter turns are exact

  constexpr double MapX(double x, double y) const { return a * x + c * y + tx; }
  constexpr double MapY(double x, double y) const { return b * x + d * y + ty; }
  constexpr bool IsShift() const { return a == 1 && b == 0 && c == 0 && d == 1; }

  friend constexpr bool operator==(const FloatMatrix&, const FloatMatrix&) = default;
};
