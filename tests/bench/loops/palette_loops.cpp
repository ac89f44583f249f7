/*
 * Times the steps from a picture to indexed colours: counting its colours, making a palette of
 * them and mapping the pixels to it. Each step gets the results of the earlier ones ready before
 * its timing starts, so that its figure stands for that step alone.
 */
#include <benchmark/benchmark.h>

#include "optimise/palette/color_histogram.h"
#include "optimise/palette/octree_palette.h"
#include "optimise/palette/palette_refinement.h"
#include "optimise/targets/indexed_target.h"
#include "tests/bench/loops/photo.h"

namespace {

CHistogram CountPhoto() {
  CHistogram histogram(MatteSpec{});
  histogram.AddImage(MakePhoto(), kPhotoRect);
  return histogram;
}

void Histogram(benchmark::State& state) {
  const Tamarind::ImageTileArray photo = MakePhoto();
  for (auto _ : state) {
    // A new histogram for each round, as AddImage() would otherwise add to the counts of the round
    // before.
    CHistogram histogram(MatteSpec{});
    histogram.AddImage(photo, kPhotoRect);
  }
  state.SetItemsProcessed(state.iterations() * kPhotoRect.Area());
}
BENCHMARK(Histogram);

void Palette(benchmark::State& state) {
  const CHistogram histogram = CountPhoto();
  for (auto _ : state) {
    // The octree gives a first table of up to 256 colours, which RefineWithJQM() then improves
    // against the same histogram. Both are timed.
    const ColorTable first = AdaptiveCLUT::GenerateWithOctree(histogram, 256, true, ColorTable());
    benchmark::DoNotOptimize(JQM::RefineWithJQM(first, histogram, true));
  }
}
BENCHMARK(Palette);

void Quantize(benchmark::State& state) {
  TargetSettings settings;
  // The argument is the number of a DitherAlgorithm, so the runs differ in nothing else.
  settings.dither_algorithm = DitherAlgorithm(state.range(0));
  settings.dither_percent = 100;
  const ColorTable table = AdaptiveCLUT::GenerateWithOctree(CountPhoto(), 256, true, ColorTable());
  // The search is made from the same table as the target's, since the indexes that it finds have
  // to fit that table.
  const IndexedTargetSource source{.pixels = MakePhoto(),
                                   .region = GRegion(kPhotoRect),
                                   .cells = {},
                                   .settings = settings,
                                   .tables = {table, table, {}},
                                   .search = std::make_shared<const CNearestColorCache>(table),
                                   .inverse_map = {},
                                   .dither_weights = {},
                                   .lossy_weights = {},
                                   .flat_colors = {},
                                   .animation = {}};
  for (auto _ : state) benchmark::DoNotOptimize(MakeIndexedTarget(source));
  state.SetItemsProcessed(state.iterations() * kPhotoRect.Area());
}
BENCHMARK(Quantize)
    ->Arg(int(DitherAlgorithm::kNone))
    ->Arg(int(DitherAlgorithm::kDiffusion))
    ->Arg(int(DitherAlgorithm::kPattern));

}  // namespace
