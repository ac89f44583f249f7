/*
 * Times pixel work at three levels: compositing one image tile on another, the bare blend
 * procedure on a single plane, and scaling a whole channel. The first two use a tile of 128 by 128
 * with ramps of levels, the last the photograph.
 */
#include <benchmark/benchmark.h>

#include <numeric>

#include "imaging/pixels/scaling/resample_channel.h"
#include "imaging/pixels/tiles/channel_buffer.h"
#include "imaging/suites/blend/blend_suite.h"
#include "tests/bench/loops/photo.h"

namespace {

constexpr int32_t kTile = 128;
constexpr GRect kTileRect{0, 0, kTile, kTile};

// The ramp starts at 3 and wraps from 255 to 0, so all levels occur once there are 256 samples.
std::vector<uint8_t> MakeSamples(size_t count) {
  std::vector<uint8_t> samples(count);
  std::iota(samples.begin(), samples.end(), uint8_t{3});
  return samples;
}

void Composite(benchmark::State& state) {
  const auto* space = Tamarind::RGBColorSpace::Instance();
  // Four channels of a byte each. `below` is a copy, because compositing changes it.
  std::vector<uint8_t> above = MakeSamples(4 * kTile * kTile), below = above;
  const Tamarind::ImageTile source(kTileRect, space, true, above.data());
  Tamarind::ImageTile destination(kTileRect, space, true, below.data());
  for (auto _ : state) {
    // The mask is filled from the source's alpha in each round, so this copy is timed too.
    Tamarind::StScratchChannelBuffer mask(kTileRect);
    source.CopyChannelToBuffer(mask, Tamarind::kAlphaChannel);
    destination.CompositeTile(source, mask, BlendMode(state.range(0)));
  }
  state.SetItemsProcessed(state.iterations() * kTileRect.Area());
}
BENCHMARK(Composite)->Arg(int(BlendMode::kNormal))->Arg(int(BlendMode::kMultiply))->Arg(int(BlendMode::kLuminosity));

void Blend(benchmark::State& state) {
  const std::vector<uint8_t> source = MakeSamples(kTile * kTile), mask = source;
  std::vector<uint8_t> destination = source;
  BlendParams params;
  params.rows = params.columns = kTile;
  params.source = source.data();
  params.mask = mask.data();
  params.destination = destination.data();
  // A sample is one byte and rows are packed, so the row step equals the number of columns.
  params.source_row_bytes = params.mask_row_bytes = params.destination_row_bytes = kTile;
  // Looked up once, before the timing, so that only the procedure itself counts.
  const BlendProcedure procedure = BlendSuite::ProcedureFor(BlendMode(state.range(0)));
  for (auto _ : state) procedure(params);
  state.SetItemsProcessed(state.iterations() * kTileRect.Area());
}
BENCHMARK(Blend)->Arg(int(BlendMode::kNormal))->Arg(int(BlendMode::kSoftLight));

void Resample(benchmark::State& state) {
  const Tamarind::ImageTileArray photo = MakePhoto();
  const int32_t side = int32_t(state.range(0));
  for (auto _ : state) {
    benchmark::DoNotOptimize(
        ResampleChannel(photo.GetChannel(0), kPhotoRect, {0, 0, side, side}, ResampleMethod::kBicubic));
  }
  // Counts source pixels for both sizes, whether 1024 is scaled down to 300 or up to 1500.
  state.SetItemsProcessed(state.iterations() * kPhotoRect.Area());
}
BENCHMARK(Resample)->Arg(300)->Arg(1500);

}  // namespace
