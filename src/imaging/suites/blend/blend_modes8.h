// Runs a blend formula over planes of bytes. Which planes there are is decided once a call, not in the loops.
#pragma once

#include "imaging/suites/blend/blend_formulas.h"
#include "imaging/suites/blend/blend_params.h"
#include "imaging/suites/row_loops.h"

// Planes whose samples lie side by side.
template <class Formula>
void BlendAdjacent8(const BlendParams& p) {
  // An absent source or mask is wrapped too, but each branch below hands over just the planes that
  // exist.
  const PlaneRows to{p.destination, p.destination_row_bytes};
  const PlaneRows from{p.source, p.source_row_bytes};
  const PlaneRows mask{p.mask, p.mask_row_bytes};
  // Local copies, as a write through `uint8_t&` may alias the record and would make the compiler
  // read these again for each sample.
  const uint8_t constant = p.constant;
  const uint8_t opacity = p.opacity;
  if (p.source != nullptr && p.mask != nullptr) {
    // Mask and opacity multiply into one weight: 128 and 128 give 64.
    const auto blend = [=](uint8_t& d, uint8_t s, uint8_t m) { d = Formula::Blend(d, s, Mul8(m, opacity)); };
    ForSamples(p.rows, p.columns, blend, to, from, mask);
  } else if (p.source != nullptr) {
    ForSamples(
        p.rows, p.columns, [=](uint8_t& d, uint8_t s) { d = Formula::Blend(d, s, opacity); }, to, from);
  } else if (p.mask != nullptr) {
    const auto blend = [=](uint8_t& d, uint8_t m) { d = Formula::Blend(d, constant, Mul8(m, opacity)); };
    ForSamples(p.rows, p.columns, blend, to, mask);
  } else {
    ForSamples(
        p.rows, p.columns, [=](uint8_t& d) { d = Formula::Blend(d, constant, opacity); }, to);
  }
}

// Planes with any steps.
template <class Formula>
void BlendStepped8(const BlendParams& p) {
  for (ptrdiff_t row = 0; row < p.rows; ++row) {
    uint8_t* d = p.destination + row * p.destination_row_bytes;
    // Null stays null, since adding a row offset to it would be undefined.
    const uint8_t* s = p.source != nullptr ? p.source + row * p.source_row_bytes : nullptr;
    const uint8_t* m = p.mask != nullptr ? p.mask + row * p.mask_row_bytes : nullptr;
    for (ptrdiff_t i = 0; i < p.columns; ++i) {
      const uint8_t weight = m != nullptr ? Mul8(m[i * p.mask_step], p.opacity) : p.opacity;
      uint8_t& sample = d[i * p.destination_step];
      // The old sample and the source are read before the write, so a source that is the
      // destination plane itself, with the same steps, works.
      sample = Formula::Blend(sample, s != nullptr ? s[i * p.source_step] : p.constant, weight);
    }
  }
}

// The gate to both loops: it drops a source that the formula doesn't read and returns early if
// nothing would change.
template <class Formula>
void BlendPlane8(const BlendParams& params) {
  BlendParams p = params;
  if constexpr (!Formula::kReadsSource) p.source = nullptr;
  if (!p.HasWork()) return;
  // Formulas without a neutral value have -1 here, which no byte equals, so they go on.
  if (p.source == nullptr && p.constant == Formula::kNeutral) return;
  if (p.IsAdjacent()) {
    BlendAdjacent8<Formula>(p);
  } else {
    BlendStepped8<Formula>(p);
  }
}
