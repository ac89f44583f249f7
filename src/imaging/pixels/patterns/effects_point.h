#pragma once

// A point whose coordinates have fractions, from which effects and fills are laid out.
struct EffectsPoint {
  double x = 0;
  double y = 0;

  friend constexpr EffectsPoint operator-(EffectsPoint a, EffectsPoint b) { return {a.x - b.x, a.y - b.y}; }
  friend constexpr bool operator==(const EffectsPoint&, const EffectsPoint&) = default;
};
