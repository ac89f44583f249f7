#include <benchmark/benchmark.h>

#include "imaging/pixels/scaling/transform_handles.h"
#include "tests/bench/loops/photo.h"
#include "tests/imaging/geometry/test_paths.h"

namespace {

void TransformEightMegapixels(benchmark::State& state, Tamarind::PixelTransform (*make)(const GRect&)) {
  constexpr GRect kBounds{0, 0, 3456, 2304};
  Tamarind::ImageTileArray photo = MakePhoto();
  Tamarind::ScalingTransform(kPhotoRect, kBounds).TransformPixels(photo, 1, 255);
  for (auto _ : state) {
    Tamarind::ImageTileArray copy = photo;
    make(kBounds).TransformPixels(copy, 2, 255);
  }
  state.SetItemsProcessed(state.iterations() * kBounds.Area());
}

Tamarind::PixelTransform Rotation(const GRect& bounds) { return Tamarind::PixelRotation(bounds, 30); }
Tamarind::PixelTransform InPerspective(const GRect& bounds) {
  return Tamarind::DistortTransform(bounds, CornerQuad({{{300, 200}, {0, 3400}, {2300, 3000}, {1900, 500}}}),
                                    DistortMode::kPerspective);
}
BENCHMARK_CAPTURE(TransformEightMegapixels, rotation, Rotation)->UseRealTime()->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(TransformEightMegapixels, perspective, InPerspective)->UseRealTime()->Unit(benchmark::kMillisecond);

// So many small circles, scattered over a square canvas of this side.
void FillPath(benchmark::State& state) {
  const auto side = int32_t(state.range(1));
  std::vector<VDSubPath> circles;
  for (int64_t i = 0; i < state.range(0); ++i)
    circles.push_back(CircleOutline({double(i * 7919 % side), double(i * 104729 % side)}, 8));
  const VDPath path = FilledPath(circles);
  for (auto _ : state) benchmark::DoNotOptimize(RenderMask(path, {0, 0, side, side}));
}
BENCHMARK(FillPath)->ArgsProduct({{100, 1000, 10000}, {1000, 4000}})->Unit(benchmark::kMillisecond);

}  // namespace
