/*
 * Times the rendering of a single part of a layer's effects, without the composite around it. The
 * layer is built once, with shadow, bevel and stroke of the same size, and each round has
 * RenderLayerEffect() draw the named part into a new picture.
 */
#include <benchmark/benchmark.h>

#include "foundation/regions/grect_tile_iterator.h"
#include "imaging/core/styles/effects.h"
#include "imaging/effects/drawing/effect_parts.h"
#include "tests/imaging/sample_layers.h"

namespace {

// One part of an effect of this size, on one thread, around a layer with holes all over it.
void EffectOnEightMegapixels(benchmark::State& state, EffectPart part) {
  constexpr GRect kBounds{0, 0, 3456, 2304};
  Tamarind::ImageTileArray pixels = MakePixels(kBounds, kRed);
  // Each cell of 300 by 300 gets a hole of 100 by 100. The last column of cells starts at 3300 and
  // its holes end at 3450, still within 3456.
  for (GRectTileIterator cell(kBounds, 300, 300); cell.More(); cell.Next())
    pixels.FillRect(GRect{50, 50, 150, 150}.MovedBy((*cell).Origin()), 0, 0);
  CImage image(kBounds.Width(), kBounds.Height());
  CLayer& layer = image.AddLayer(std::make_unique<Tamarind::PixelLayer>(pixels));
  CLayerFX effects;
  effects.Edit<DropShadowFX>().size = effects.Edit<BevelFX>().size = effects.Edit<StrokeFX>().size =
      LongToFixed(int32_t(state.range(0)));
  layer.SetLayerEffects(effects);

  for (auto _ : state) {
    Tamarind::ImageTileArray picture(image.GetColorSpace());
    // Mode and opacity start without a value, as they are answers of the call.
    BlendMode mode;
    uint8_t opacity;
    RenderLayerEffect(layer, part, picture, mode, opacity);
  }
  state.SetItemsProcessed(state.iterations() * kBounds.Area());
}

void SmallAndLarge(benchmark::internal::Benchmark* rows) { rows->Arg(5)->Arg(100)->Unit(benchmark::kMillisecond); }
BENCHMARK_CAPTURE(EffectOnEightMegapixels, drop_shadow, EffectPart::kDropShadow)->Apply(SmallAndLarge);
BENCHMARK_CAPTURE(EffectOnEightMegapixels, bevel, EffectPart::kInnerBevelHighlights)->Apply(SmallAndLarge);
BENCHMARK_CAPTURE(EffectOnEightMegapixels, stroke, EffectPart::kInnerStroke)->Apply(SmallAndLarge);

}  // namespace
