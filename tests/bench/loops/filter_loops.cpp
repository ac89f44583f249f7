// Whole filters on a photograph of 8 megapixels, by their radius.
#include <benchmark/benchmark.h>

#include "foundation/values/descriptor.h"
#include "imaging/filters/built_in_filter.h"
#include "imaging/filters/filter_registry.h"
#include "tests/bench/loops/photo.h"

namespace {

void Filter(benchmark::State& state, const char* id) {
  constexpr GRect kBounds{0, 0, 4 * kPhotoSide, 2 * kPhotoSide};
  const Tamarind::ImageTileArray part = MakePhoto();
  Tamarind::ImageTileArray photo(kBounds, part.GetColorSpace(), 0, 0, false);
  // Lays the photograph out in two rows of four: i = 5 goes to column 1 and row 1, at (1024,
  // 1024).
  for (int32_t i = 0; i < 8; ++i) photo.CopyFrom(part, kPhotoRect, {i % 4 * kPhotoSide, i / 4 * kPhotoSide});

  // Must come before the search, whose answer is dereferenced without a check, so `id` has to name
  // a registered filter.
  InitBuiltinFilters();
  const Tamarind::Filter& filter = *FindFilterByID(id);
  // Only the radius is replaced; the filter's other parameters stay as it gives them.
  ValueDictionary parameters = filter.GetParameters();
  SetDescriptorDouble(parameters, "radius", double(state.range(0)));
  for (auto _ : state) {
    // The filter reads `photo` and writes to `result`, so each round has the same input. The copy
    // is part of the time.
    Tamarind::ImageTileArray result = photo;
    filter.Execute(parameters, {kBounds}, photo, kBounds, result, nullptr);
  }
  state.SetItemsProcessed(state.iterations() * kBounds.Area());
}

void ByRadius(benchmark::internal::Benchmark* rows) {
  rows->Arg(1)->Arg(5)->Arg(100)->UseRealTime()->MeasureProcessCPUTime()->Unit(benchmark::kMillisecond);
}
BENCHMARK_CAPTURE(Filter, GaussianBlur, "gaussianBlur")->Apply(ByRadius);
BENCHMARK_CAPTURE(Filter, UnsharpMask, "unsharpMask")->Apply(ByRadius);
BENCHMARK_CAPTURE(Filter, Median, "median")->Apply(ByRadius);
BENCHMARK_CAPTURE(Filter, Minimum, "minimum")->Apply(ByRadius);
BENCHMARK_CAPTURE(Filter, Maximum, "maximum")->Apply(ByRadius);

}  // namespace
