// Planes for tests of effects.
#pragma once

#include "imaging/effects/effect_buffer.h"

// `level` is called as `level(x, y)`, row by row from the top. Its result is cast to `Sample` and
// not clamped, so it must fit that type.
template <class Sample, class Level>
EffectBuffer<Sample> Draw(const GRect& bounds, Level level) {
  EffectBuffer<Sample> buffer(bounds);
  for (int32_t y = bounds.top; y < bounds.bottom; ++y) {
    for (int32_t x = bounds.left; x < bounds.right; ++x) buffer[{x, y}] = static_cast<Sample>(level(x, y));
  }
  return buffer;
}

template <class Sample>
EffectBuffer<Sample> Flat(const GRect& bounds, int level) {
  return Draw<Sample>(bounds, [=](int, int) { return level; });
}
