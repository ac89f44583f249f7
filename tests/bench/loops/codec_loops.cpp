/*
 * Times the loops at the heart of the GIF, JPEG and PNG encoders. The LZW and PNG loops work on
 * the first plane of the generated photograph, the JPEG loops on one fixed block. Results go to
 * DoNotOptimize(), without which the compiler could drop the work.
 */
#include <benchmark/benchmark.h>

#include <numeric>

#include "formats/gif/code_block_writer.h"
#include "formats/gif/lzw_encoder.h"
#include "formats/jpeg/codec/entropy/jpeg_entropy.h"
#include "formats/jpeg/codec/jpeg_dct.h"
#include "formats/png/png_filter.h"
#include "tests/bench/loops/photo.h"

using platform::PngFilter;

namespace {

// The rows are packed without gaps, which FilterPngRows() relies on when it steps back by
// kPhotoSide to the row above.
std::vector<uint8_t> ReadPlane() {
  std::vector<uint8_t> samples(size_t(kPhotoRect.Area()));
  MakePhoto().GetChannel(0).ReadPixels(kPhotoRect, samples.data(), kPhotoSide);
  return samples;
}

void Lzw(benchmark::State& state) {
  const std::vector<uint8_t> indexes = ReadPlane();
  // Finish() ends a stream, so each round has an encoder and a counter of its own.
  for (auto _ : state) {
    CodeCounter counter;
    LzwEncoder encoder(8, counter);
    encoder.Encode(indexes);
    encoder.Finish();
    benchmark::DoNotOptimize(counter.GetBits());
  }
  state.SetItemsProcessed(state.iterations() * kPhotoRect.Area());
}
BENCHMARK(Lzw);

void Dct(benchmark::State& state) {
  alignas(32) std::array<float, kBlockArea> block;
  std::iota(block.begin(), block.end(), -20.0f);
  const std::array<float, kBlockArea> samples = block;
  for (auto _ : state) {
    // ForwardDct() works in place. Without this copy the next round would transform the
    // coefficients of the last one.
    block = samples;
    ForwardDct(block.data());
    benchmark::DoNotOptimize(block);
  }
  state.SetItemsProcessed(state.iterations() * kBlockArea);
}
BENCHMARK(Dct);

void EntropyCoding(benchmark::State& state) {
  // The photograph is square, so this counts the rows of blocks too: 1024 / 8 = 128, which makes
  // 16384 blocks in kAll.
  constexpr int kColumns = kPhotoSide / kBlockSize;
  constexpr McuRange kAll = {0, kColumns * kColumns};
  const JpegComponents components(1);
  const std::array<int16_t, kBlockArea> block = {11, -7, 5, 3, -2, 1, 0, -1};
  for (auto _ : state) {
    PackedStrips strips(kColumns, kColumns);
    for (int strip = 0; strip < kColumns; ++strip) {
      StripPacker packer(kColumns);
      for (int column = 0; column < kColumns; ++column) packer.Add(block.data());
      strips.Set(strip, packer.GetNumbers());
    }
    SymbolCounter counts;
    // The scan is coded twice. The first pass counts symbols, from which the optimal tables are
    // made, and the second writes with these tables, so both must see the same strips.
    CodeSequentialScan(components, strips, 0, kAll, counts);
    SymbolWriter writer;
    writer.dc[0] = HuffmanCodes(MakeOptimalTable(counts.dc[0], SymbolKind::kDc));
    writer.ac[0] = HuffmanCodes(MakeOptimalTable(counts.ac[0], SymbolKind::kAc));
    CodeSequentialScan(components, strips, 0, kAll, writer);
    writer.FinishPart(true);
    benchmark::DoNotOptimize(writer.CountBytes());
  }
  state.SetItemsProcessed(state.iterations() * kPhotoRect.Area());
}
BENCHMARK(EntropyCoding);

void FilterPngRows(benchmark::State& state) {
  const std::vector<uint8_t> samples = ReadPlane();
  // One byte more than a row, for the filter type that PNG puts before the filtered bytes.
  std::vector<uint8_t> filtered(kPhotoSide + 1);
  for (auto _ : state) {
    // Starts with the second row, because the first has none above it in the buffer and the
    // pointer to the row above would lie before its start.
    for (size_t row = kPhotoSide; row < samples.size(); row += kPhotoSide) {
      const std::span<const uint8_t> pixels = std::span(samples).subspan(row, kPhotoSide);
      for (const auto filter :
           {PngFilter::kNone, PngFilter::kSub, PngFilter::kUp, PngFilter::kAverage, PngFilter::kPaeth}) {
        FilterRow(filter, pixels, pixels.data() - kPhotoSide, 3, filtered.data());
        benchmark::DoNotOptimize(SumMagnitudes(filtered));
      }
    }
  }
  state.SetItemsProcessed(state.iterations() * kPhotoRect.Area());
}
BENCHMARK(FilterPngRows);

}  // namespace
