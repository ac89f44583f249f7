#pragma once

struct FloatPoint;
struct FloatRect;

// Affine mapping of points: (x, y) comes to (a·x + c·y + tx, b·x + d·y + ty). Of a `FloatPoint`, h is x and v is y.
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
  static FloatMatrix MakeRotation(double radians);
  static FloatMatrix MakeTranslation(const FloatPoint& by);
  static FloatMatrix MakeRectToRect(const FloatRect& source, const FloatRect& destination);  // fails for a flat source

  [[nodiscard]] FloatMatrix Concat(const FloatMatrix& then) const;  // this one applies first
  [[nodiscard]] FloatMatrix Invert() const;                         // all zeros when there is hardly a way back

  constexpr double MapX(double x, double y) const { return a * x + c * y + tx; }
  constexpr double MapY(double x, double y) const { return b * x + d * y + ty; }
  FloatPoint Map(const FloatPoint& point) const;
  constexpr bool IsShift() const { return a == 1 && b == 0 && c == 0 && d == 1; }

  friend constexpr bool operator==(const FloatMatrix&, const FloatMatrix&) = default;
};
