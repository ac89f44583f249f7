// The composite of a layer of 8 megapixels with an effect, by the effect's size.
#include <benchmark/benchmark.h>

#include "imaging/core/image/image.h"
#include "imaging/core/layers/pixel_layer.h"
#include "imaging/core/styles/effects.h"
#include "imaging/editing/register_editing.h"
#include "tests/bench/loops/photo.h"

namespace {

// Photographs with gaps between them, so that there are edges all over.
Tamarind::ImageTileArray MakeCollage(const GRect& bounds) {
  // Pieces of 200 pixels at every 256th leave gaps 56 pixels wide. Bounds of 4096 by 2048 take 16
  // * 8 = 128 pieces.
  constexpr int32_t kStep = 256, kSide = 200;
  const Tamarind::ImageTileArray photo = Tamarind::PixelLayer(MakePhoto()).GetPixels();
  // Where no piece is copied, the fill given here stays, and this makes the gaps.
  Tamarind::ImageTileArray collage(bounds, photo.GetColorSpace(), 255, 0, true);
  for (int32_t y = 0; y < bounds.bottom; y += kStep)
    for (int32_t x = 0; x < bounds.right; x += kStep) collage.CopyFrom(photo, GRect::FromSize(kSide, kSide), {x, y});
  return collage;
}

template <class Effect>
void LayerEffect(benchmark::State& state) {
  RegisterEditing();
  CImage image(4 * kPhotoSide, 2 * kPhotoSide);
  CLayerFX effects;
  effects.Edit<Effect>().state = EffectState::kOn;
  // The size is the benchmark's argument, turned into a fixed-point number.
  effects.Edit<Effect>().size = LongToFixed(int32_t(state.range(0)));
  image.AddLayer(std::make_unique<Tamarind::PixelLayer>(MakeCollage(image.GetBounds()))).SetLayerEffects(effects);
  // The layer and its effects are built before the timing, so a round is one composite of the
  // whole image.
  for (auto _ : state) benchmark::DoNotOptimize(image.GetCompositeArea(image.GetBounds()));
  state.SetItemsProcessed(state.iterations() * image.GetBounds().Area());
}

void BySize(benchmark::internal::Benchmark* rows) {
  // Wall time gives the rate. The CPU time is that of the whole process, so work on other threads
  // is counted too, and the two together show how well it is spread.
  rows->Arg(5)->Arg(100)->UseRealTime()->MeasureProcessCPUTime()->Unit(benchmark::kMillisecond);
}

BENCHMARK_TEMPLATE(LayerEffect, DropShadowFX)->Apply(BySize);
BENCHMARK_TEMPLATE(LayerEffect, BevelFX)->Apply(BySize);
BENCHMARK_TEMPLATE(LayerEffect, StrokeFX)->Apply(BySize);

}  // namespace
