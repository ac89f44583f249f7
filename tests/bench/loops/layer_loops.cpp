// Whole composites with layers that are computed, against the same picture without them.
#include <benchmark/benchmark.h>

#include "foundation/regions/grect_tile_iterator.h"
#include "foundation/streams/read_stream.h"
#include "imaging/colors/layers/generated_layer.h"
#include "imaging/colors/layers/simple_adjustments.h"
#include "imaging/core/image/image.h"
#include "imaging/core/layers/pixel_layer.h"
#include "imaging/persistence/imaging_startup.h"
#include "imaging/pixels/tiles/scratch_tile.h"
#include "tests/bench/loops/photo.h"

namespace {

using namespace Tamarind;

using MakeLayer = std::unique_ptr<CLayer> (*)(const LayerBasics&);

std::unique_ptr<CLayer> MakePosterize(const LayerBasics& basics) {
  // Read as a big-endian number of 16 bits, this is 8.
  constexpr uint8_t kRecord[] = {0, 8};
  SReadStream record(kRecord, std::endian::big);
  return std::make_unique<CPosterizeAdjustmentLayer>(basics, record);
}

std::unique_ptr<CLayer> MakeGradientFill(const LayerBasics& basics) {
  GradientPaint paint;
  paint.gradient = Gradient(Color(0, 80, 255));
  return std::make_unique<GeneratedLayer>(basics, std::make_shared<GradientGenerator>(paint, true));
}

// So many photographs, all but the first translucent, on one thread. One alone is only copied.
void CompositeUnder(benchmark::State& state, MakeLayer make_top) {
  InitImagingForRGBModes();
  CImage image(kPhotoSide, kPhotoSide);
  for (int64_t i = 0; i < state.range(0); ++i)
    image.AddLayer(std::make_unique<PixelLayer>(MakePhoto())).SetOpacity(i == 0 ? 255 : 128);
  // A null `make_top` adds nothing and gives the time to compare with: the cost of a computed
  // layer is its figure less that of `nothing` with the same number of photographs.
  if (make_top) image.AddLayer(make_top({image.GetColorSpace()}));
  for (auto _ : state) {
    // The photograph starts at (0, 0), so the pieces fall on the tile grid of the channels and
    // none straddles two tiles.
    for (GRectTileIterator piece(kPhotoRect, Channel::kTileSize, Channel::kTileSize); piece.More(); piece.Next()) {
      // The scratch tile lives for one piece only, so getting and releasing it is timed along with
      // the rendering.
      StScratchImageTile tile(*piece, image.GetColorSpace(), true);
      image.RenderCompositeTile(tile);
    }
  }
  // The photograph's area is counted once, however many layers there are, so more layers show as a
  // lower rate.
  state.SetItemsProcessed(state.iterations() * kPhotoRect.Area());
  TermImagingForRGBModes();
}
BENCHMARK_CAPTURE(CompositeUnder, nothing, nullptr)->Arg(1)->Arg(2);
BENCHMARK_CAPTURE(CompositeUnder, table_adjustment, MakePosterize)->Arg(1)->Arg(2);
BENCHMARK_CAPTURE(CompositeUnder, gradient_fill, MakeGradientFill)->Arg(1);

}  // namespace
