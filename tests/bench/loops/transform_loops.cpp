#include <benchmark/benchmark.h>

#include "foundation/regions/grect_tile_iterator.h"
#include "imaging/pixels/patterns/pattern.h"
#include "imaging/pixels/patterns/pattern_paint.h"
#include "imaging/pixels/scaling/transform_handles.h"
#include "imaging/pixels/tiles/scratch_tile.h"
#include "tests/bench/loops/photo.h"
#include "tests/imaging/geometry/test_paths.h"

namespace {

void TransformEightMegapixels(benchmark::State& state, Tamarind::PixelTransform (*make)(const GRect&)) {
  constexpr GRect kBounds{0, 0, 3456, 2304};
  Tamarind::ImageTileArray photo = state.range(0) ? MakeTranslucentPhoto() : MakePhoto();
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
Tamarind::PixelTransform Scaling(const GRect& bounds) { return Tamarind::ScalingTransform(bounds, {0, 0, 2000, 1500}); }

void MeasureOpaqueAndTranslucent(benchmark::internal::Benchmark* loop) {
  loop->ArgName("translucent")->Arg(0)->Arg(1)->MeasureProcessCPUTime()->UseRealTime()->Unit(benchmark::kMillisecond);
}
BENCHMARK_CAPTURE(TransformEightMegapixels, rotation, Rotation)->Apply(MeasureOpaqueAndTranslucent);
BENCHMARK_CAPTURE(TransformEightMegapixels, perspective, InPerspective)->Apply(MeasureOpaqueAndTranslucent);
BENCHMARK_CAPTURE(TransformEightMegapixels, scaling, Scaling)->Apply(MeasureOpaqueAndTranslucent);

void PaintPattern(benchmark::State& state) {
  Tamarind::VDPattern pattern;
  pattern.SetTile(state.range(0) ? MakeTranslucentPhoto() : MakePhoto());
  for (auto _ : state) {
    for (GRectTileIterator piece({0, 0, 3456, 2304}, 128, 128); piece.More(); piece.Next()) {
      Tamarind::StScratchImageTile tile(*piece, Tamarind::RGBColorSpace::Instance(), true);
      FillTileWithPattern(pattern, tile, {}, 1.5);
    }
  }
}
BENCHMARK(PaintPattern)->Apply(MeasureOpaqueAndTranslucent);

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
