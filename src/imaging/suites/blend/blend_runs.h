// Runs a blend formula over a record of any depth. Weights, constants and samples that lie apart are first gathered
// into short runs, so that each formula needs one plain loop only.
#pragma once

#include <algorithm>
#include <array>
#include <type_traits>

#include "imaging/suites/blend/blend_formulas16.h"
#include "imaging/suites/blend/blend_params.h"
#include "imaging/suites/memory/memory_suite.h"
#include "imaging/suites/row_loops.h"

namespace BlendSuite {

constexpr uint8_t WeightOf(uint8_t mask, uint8_t opacity) { return Mul8(mask, opacity); }
constexpr uint16_t WeightOf(uint16_t mask, uint8_t opacity) { return BlendFormula16::Fade(mask, opacity); }
// An opacity of 51 turns a mask of 0.5 into a weight of about 0.1.
constexpr float WeightOf(float mask, uint8_t opacity) {
  return static_cast<float>(double{mask} * opacity * (1.0 / 255));
}

// BlendRecord cuts a record into runs and hands each to the virtual Blend, so the walk is compiled
// once for a pair of sample and mask types and not for each formula. Blend gets plain arrays and
// changes the destination in place.
template <class Sample, class Mask>
class RunFormula {
 public:
  virtual void Blend(Sample* destination, const Sample* source, const Mask* weights, ptrdiff_t count) const = 0;

  void BlendRecord(const BasicBlendParams<Sample, Mask>& p) const {
    if (!p.HasWork()) return;
    std::array<Sample, kRun> sources, destinations;
    std::array<Mask, kRun> weights;
    // Both are filled once for the whole record: Gather and Fade write into them only where there
    // is a source or a mask, and then anew for each run.
    sources.fill(p.constant);
    weights.fill(WeightOf(SampleDepth<Mask>::kFull, p.opacity));
    for (ptrdiff_t row = 0; row < p.rows; ++row) {
      for (ptrdiff_t first = 0; first < p.columns; first += kRun) {
        // 600 columns make runs of 256, 256 and 88.
        const ptrdiff_t count = std::min(kRun, p.columns - first);
        const auto run_of = [&](auto* plane, ptrdiff_t row_bytes, ptrdiff_t step) {
          // First goes to the row, then along it to the run's first sample. In the last PlaneRows
          // the step stands in for the row distance, so Row(i) is sample i.
          return PlaneRows{PlaneRows{PlaneRows{plane, row_bytes}.Row(row), step}.Row(first), step};
        };
        const Sample* s = sources.data();
        if (p.source != nullptr) s = Gather(run_of(p.source, p.source_row_bytes, p.source_step), count, sources.data());
        const Mask* k = weights.data();
        if (p.mask != nullptr) k = Gather(run_of(p.mask, p.mask_row_bytes, p.mask_step), count, weights.data());
        // k may still point into the caller's mask, so the faded weights go to the buffer.
        if (p.mask != nullptr && p.opacity != 255) k = Fade(k, count, p.opacity, weights.data());
        const PlaneRows to = run_of(p.destination, p.destination_row_bytes, p.destination_step);
        Sample* d = Gather(to, count, destinations.data());
        Blend(d, s, k, count);
        // When d is the plane itself the result is already in place; only a gathered run is
        // written back.
        for (ptrdiff_t i = 0; d != to.base && i < count; ++i) *to.Row(i) = d[i];
      }
    }
  }

 protected:
  // Not virtual, and protected so that nothing is deleted through the base.
  ~RunFormula() = default;

 private:
  static constexpr ptrdiff_t kRun = 256;

  // The run itself where its samples lie side by side.
  template <class T>
  static T* Gather(PlaneRows<T> run, ptrdiff_t count, std::remove_const_t<T>* buffer) {
    if (run.IsRun(1)) return run.base;
    for (ptrdiff_t i = 0; i < count; ++i) buffer[i] = *run.Row(i);
    return buffer;
  }

  static const Mask* Fade(const Mask* mask, ptrdiff_t count, uint8_t opacity, Mask* weights) {
    for (ptrdiff_t i = 0; i < count; ++i) weights[i] = WeightOf(mask[i], opacity);
    return weights;
  }
};

// destination = formula(destination, source, weight)
template <class Sample, class Mask, class Formula>
void BlendByFormula(const BasicBlendParams<Sample, Mask>& p, Formula formula) {
  struct Runs final : RunFormula<Sample, Mask> {
    explicit Runs(Formula blend) : formula(blend) {}
    void Blend(Sample* d, const Sample* s, const Mask* k, ptrdiff_t count) const override {
      for (ptrdiff_t i = 0; i < count; ++i) d[i] = formula(d[i], s[i], k[i]);
    }
    Formula formula;
  };
  Runs(formula).BlendRecord(p);
}

// Without mask and opacity the normal mode has nothing to mix. False when there is more to do than to copy.
template <class Sample>
bool CopyIfOpaque(const BasicBlendParams<Sample>& p) {
  constexpr ptrdiff_t kSize = sizeof(Sample);
  // No work also answers false; the formula loop that BlendNormal then falls back on finds the
  // same and returns.
  if (!p.HasWork() || p.mask != nullptr || p.opacity != 255) return false;
  if (p.source == nullptr) {
    // Steps are divided since they are counted in samples here: 12 bytes of float are a step of 3.
    // Row distances stay in bytes.
    MemorySuite::FillStrided(p.destination, p.rows, p.columns, p.destination_row_bytes, p.destination_step / kSize,
                             p.constant);
  } else {
    MemorySuite::CopyStrided(p.source, p.destination, p.rows, p.columns, p.source_row_bytes, p.destination_row_bytes,
                             p.source_step / kSize, p.destination_step / kSize);
  }
  return true;
}

template <class Sample, class Mask>
void BlendInLinearLight(const BasicBlendParams<Sample, Mask>& p,
                        void (&normal)(const BasicBlendParams<Sample, Mask>&)) {
  if (p.to_linear == nullptr || p.from_linear == nullptr) return normal(p);
  const auto linear = [&p](Sample x) {
    // A byte indexes the 256 entries directly; a 16-bit sample could run past them and goes
    // through ReadByteCurve.
    return sizeof(Sample) == 1 ? p.to_linear[x] : BlendFormula16::ReadByteCurve(p.to_linear, x);
  };
  BlendByFormula(p, [&](Sample d, Sample s, Mask k) {
    // The two ends skip the tables, whose way there and back might not return the exact sample.
    if (k == 0 || k == SampleDepth<Mask>::kFull) return k == 0 ? d : s;
    return ConvertSample<Sample>(ReadCurve16(p.from_linear, BlendFormula16::Move(linear(d), linear(s), k)));
  });
}

}  // namespace BlendSuite
