// How the loops of the painting suite reach the tips, and how they round.
#pragma once

#include <cassert>
#include <cstddef>
#include <cstdint>

#include "imaging/suites/noise/noise_ring.h"
#include "imaging/suites/paint/paint_suite.h"
#include "imaging/suites/row_loops.h"
#include "imaging/suites/sample_math.h"

namespace PaintSuite {

struct TipStore {
  uint8_t* base = nullptr;
  int32_t height = 0;
  int32_t width = 0;
  ptrdiff_t row_bytes = 0;
  int32_t count = 0;
  int32_t depth = 8;
};

inline constinit TipStore store;

// The area's place in any tip.
template <class Sample>
PlaneRows<Sample> RowsOf(int32_t tip, const TipArea& area = {}) {
  assert(tip >= 0 && tip < store.count);
  uint8_t* row = store.base + (ptrdiff_t{tip} * store.height + area.row) * store.row_bytes;
  return {reinterpret_cast<Sample*>(row) + area.column, store.row_bytes};
}

// x times a weight. Bytes are rounded by the noise, so that the mean is exact; 16 bits are fine enough without it.
constexpr uint8_t DitherScale(uint8_t x, uint8_t weight, uint8_t noise) {
  const uint32_t product = uint32_t{x} * weight * 257;
  return static_cast<uint8_t>(((((product >> 16) + product + 128) >> 8) + noise) >> 8);
}
constexpr uint16_t DitherScale(uint16_t x, uint16_t weight, uint8_t) { return Mul15(x, weight); }

// Moves d towards c.
constexpr uint8_t DitherMix(uint8_t d, uint8_t c, uint8_t weight, uint8_t noise) {
  return c > d ? d + DitherScale(uint8_t(c - d), weight, noise) : d - DitherScale(uint8_t(d - c), weight, noise);
}
constexpr uint16_t DitherMix(uint16_t d, uint16_t c, uint16_t weight, uint8_t) { return Mix15(d, c, weight); }

enum class NoiseOrder {
  kAsDrawn,    // each draw takes the next byte
  kByColumn,   // each column of a row has its byte, whether it draws it or not
  kByAddress,  // the same, with the row's first byte placed in its group of four as the tip's sample is
};

// Calls `work(sample of the tip, row, column, draw)` all over the area; `draw()` answers a byte of noise.
template <class Sample, NoiseOrder kOrder = NoiseOrder::kAsDrawn, class Work>
void ForTipSamples(const TipArea& area, const Work& work) {
  constexpr size_t kGroup = 4;
  if (area.rows < 1 || area.columns < 1) return;
  const auto tip = RowsOf<Sample>(area.tip, area);
  NoiseReader noise;
  for (ptrdiff_t row = 0; row < area.rows; ++row) {
    const Sample* samples = tip.Row(row);
    if constexpr (kOrder == NoiseOrder::kByAddress && sizeof(Sample) == 1) {
      noise.SetOffset(noise.GetOffset() / kGroup * kGroup + static_cast<size_t>(samples - store.base) % kGroup);
    }
    for (ptrdiff_t i = 0; i < area.columns; ++i) {
      work(samples[i], row, i, [&]() -> uint8_t {
        return sizeof(Sample) != 1 ? 0 : kOrder == NoiseOrder::kAsDrawn ? noise.Next() : noise[i];
      });
    }
    if (kOrder != NoiseOrder::kAsDrawn) noise.Advance(area.columns + kGroup);
    noise.WrapAtEnd();
  }
  if (sizeof(Sample) == 1) noise.Store();
}

}  // namespace PaintSuite
