// One loop of each family of the blend, selection, painting and raster suites, on a tile.
#include <benchmark/benchmark.h>

#include <vector>

#include "imaging/suites/blend/blend_entries.h"
#include "imaging/suites/blend/blend_suite.h"
#include "imaging/suites/blend/color_loops.h"
#include "imaging/suites/paint/paint_suite.h"
#include "imaging/suites/raster/raster_suite.h"
#include "imaging/suites/sample_depth.h"
#include "imaging/suites/selection/selection_histograms.h"
#include "imaging/suites/selection/selection_ranges.h"
#include "imaging/suites/selection/selection_suite.h"

namespace {

// A tile has 128 * 128 = 16384 samples, which is also the item count of a round.
constexpr int32_t kSide = 128;
constexpr int32_t kArea = kSide * kSide;

// Calls `loop(a, b, c, row_bytes)` on three planes of mixed levels.
template <class Sample, class Loop>
void OnPlanes(benchmark::State& state, const Loop& loop) {
  // The planes lie one behind the other in a single vector, kArea samples apart. They are filled
  // once, before the timing, so what a loop writes is still there in the next round.
  std::vector<Sample> samples(3 * kArea);
  // The remainder is taken first, so the levels run from 1 to 251: i = 36 gives 252 % 251 + 1 = 2.
  // As 251 is prime, 251 samples in a row have 251 different levels.
  for (size_t i = 0; i < samples.size(); ++i) samples[i] = SampleDepth<Sample>::From8(uint8_t(1 + i * 7 % 251));
  // The row step is in bytes, not samples: 128 for 8 bits, 256 for 16 bits and 512 for float.
  for (auto _ : state) loop(&samples[0], &samples[kArea], &samples[2 * kArea], ptrdiff_t{kSide * sizeof(Sample)});
  state.SetItemsProcessed(state.iterations() * kArea);
}

template <class Sample>
void BlendEntry(benchmark::State& state, BlendSuite::BlendEntry<BasicBlendParams<Sample>>& entry) {
  // The destination is blended in place, so each round starts from the result of the one before.
  OnPlanes<Sample>(state, [&](Sample* source, Sample* destination, Sample* mask, ptrdiff_t row_bytes) {
    entry({.rows = kSide,
           .columns = kSide,
           .source = source,
           .source_row_bytes = row_bytes,
           .destination = destination,
           .destination_row_bytes = row_bytes,
           .mask = mask,
           .mask_row_bytes = row_bytes});
  });
}
// Sample is deduced from the type of the entry, so the depth needn't be named here.
BENCHMARK_CAPTURE(BlendEntry, Normal8, BlendSuite::BlendNormal8);
BENCHMARK_CAPTURE(BlendEntry, Normal16, BlendSuite::BlendNormal16M);
BENCHMARK_CAPTURE(BlendEntry, NormalFloat, BlendSuite::BlendNormalF);
BENCHMARK_CAPTURE(BlendEntry, Multiply8, BlendSuite::BlendMultiply8);
BENCHMARK_CAPTURE(BlendEntry, Multiply16, BlendSuite::BlendMultiply16M);

template <class Sample>
void BlendMasked(benchmark::State& state, BlendSuite::MaskedLoop<Sample>& loop) {
  OnPlanes<Sample>(state, [&](Sample* a, Sample* b, Sample* c, ptrdiff_t row_bytes) {
    loop(a, b, c, kSide, kSide, row_bytes, row_bytes, row_bytes);
  });
}
BENCHMARK_CAPTURE(BlendMasked, Mix8, BlendSuite::MixMasked8);
BENCHMARK_CAPTURE(BlendMasked, Mix16, BlendSuite::MixMasked16);
BENCHMARK_CAPTURE(BlendMasked, DivideAlpha16, BlendSuite::DivideAlpha16);

void BlendHue16(benchmark::State& state) {
  OnPlanes<uint16_t>(state, [](uint16_t* a, uint16_t* b, uint16_t* c, ptrdiff_t row_bytes) {
    // One constant colour goes against three planes. The null pointer goes with a row step of 0.
    BlendSuite::HueConstMasked16({100, 20000, 9000}, {a, b, c}, nullptr, kSide, kSide, row_bytes, 0);
  });
}
BENCHMARK(BlendHue16);

using Planes8 = void(uint8_t* a, uint8_t* b, uint8_t* c, ptrdiff_t row_bytes);

// The unnamed third plane is there so that the signature fits Planes8.
void ConnectedFill(uint8_t* a, uint8_t* b, uint8_t*, ptrdiff_t row_bytes) {
  SelectionSuite::ConnectedFill8(a, b, nullptr, kSide, kSide, 9, 9, row_bytes, row_bytes, 0, 255);
}

void ColorStats(uint8_t* a, uint8_t* b, uint8_t* c, ptrdiff_t row_bytes) {
  // Static, because the suite is handed its address and the object has to outlive this call. The
  // buffer is set before the loop that fills it.
  static SelectionSuite::ColorStatistics statistics;
  SelectionSuite::SetStatisticsBuffer(&statistics);
  SelectionSuite::ColorStats8({a, b, c}, nullptr, kSide, kSide, row_bytes, 0, 0);
}

void ColorRange(uint8_t* a, uint8_t* b, uint8_t* c, ptrdiff_t row_bytes) {
  SelectionSuite::SetColorRange8({90, 120, 90}, 255, 20, 40, {}, 0);
  // Plane c is passed on its own, so a stands in for the third colour plane. The range is set anew
  // in each round and its cost is part of the figure.
  SelectionSuite::ColorRange8({a, b, a}, nullptr, c, kSide, kSide, row_bytes, row_bytes);
}

void Dab(uint8_t* a, uint8_t* b, uint8_t*, ptrdiff_t row_bytes) {
  // The tip has to be set before the dab that uses it. Plane a holds the tip and b is painted on.
  PaintSuite::PaintSetTipStore(a, kSide, kSide, row_bytes, 1, 8);
  PaintSuite::PaintDab8({.rows = kSide, .columns = kSide}, {b}, row_bytes, {200});
}

void BlockSum(uint8_t* a, uint8_t* b, uint8_t*, ptrdiff_t row_bytes) {
  // 32 by 32 blocks of 4 by 4 samples cover the plane of 128 by 128 exactly.
  RasterSuite::RastBlockSum(a, b, kSide / 4, kSide / 4, row_bytes, row_bytes, 4, 4);
}

void Masks(benchmark::State& state, Planes8& loop) { OnPlanes<uint8_t>(state, loop); }
BENCHMARK_CAPTURE(Masks, ConnectedFill, ConnectedFill);
BENCHMARK_CAPTURE(Masks, ColorStats, ColorStats);
BENCHMARK_CAPTURE(Masks, ColorRange, ColorRange);
BENCHMARK_CAPTURE(Masks, Dab, Dab);
BENCHMARK_CAPTURE(Masks, BlockSum, BlockSum);

}  // namespace
