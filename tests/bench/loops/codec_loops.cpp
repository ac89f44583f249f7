#include <benchmark/benchmark.h>

#include <numeric>

#include "formats/gif/code_block_writer.h"
#include "formats/gif/lzw_encoder.h"
#include "formats/jpeg/codec/entropy/jpeg_entropy.h"
#include "formats/jpeg/codec/jpeg_dct.h"
#include "formats/png/png_filter.h"
#include "tests/bench/loops/photo.h"

namespace {

std::vector<uint8_t> ReadPlane() {
  std::vector<uint8_t> samples(size_t(kPhotoRect.Area()));
  MakePhoto().GetChannel(0).ReadPixels(kPhotoRect, samples.data(), kPhotoSide);
  return samples;
}

void Lzw(benchmark::State& state) {
  const std::vector<uint8_t> indexes = ReadPlane();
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
    block = samples;
    ForwardDct(block.data());
    benchmark::DoNotOptimize(block);
  }
  state.SetItemsProcessed(state.iterations() * kBlockArea);
}
BENCHMARK(Dct);

void EntropyCoding(benchmark::State& state) {
  JpegComponents components = {{{1, 1}, 0, 0, CoefficientPlane(kPhotoSide, kPhotoSide, {1, 1}, {1, 1})}};
  auto& coefficients = components[0].blocks.coefficients;
  for (size_t i = 0; i < coefficients.size(); ++i) coefficients[i] = i % 64 < 8 ? int16_t(i % 23) - 11 : 0;
  const JpegScan scan = MakeScanScript(1, 0).front();
  const McuRange all = {0, McuGrid(components, scan).Count()};
  for (auto _ : state) {
    SymbolCounter counts;
    CodeSequentialScan(components, scan, all, false, counts);
    SymbolWriter writer;
    writer.dc[0] = HuffmanCodes(MakeOptimalTable(counts.dc[0], SymbolKind::kDc));
    writer.ac[0] = HuffmanCodes(MakeOptimalTable(counts.ac[0], SymbolKind::kAc));
    CodeSequentialScan(components, scan, all, false, writer);
    benchmark::DoNotOptimize(writer.Finish());
  }
  state.SetItemsProcessed(state.iterations() * kPhotoRect.Area());
}
BENCHMARK(EntropyCoding);

void PngFilter(benchmark::State& state) {
  const std::vector<uint8_t> samples = ReadPlane();
  std::vector<uint8_t> filtered(kPhotoSide + 1);
  PngRowFilter filter(3);
  for (auto _ : state) {
    for (size_t row = kPhotoSide; row < samples.size(); row += kPhotoSide)
      filter.FilterRow(std::span(samples).subspan(row, kPhotoSide), &samples[row - kPhotoSide], filtered.data());
  }
  state.SetItemsProcessed(state.iterations() * kPhotoRect.Area());
}
BENCHMARK(PngFilter);

}  // namespace
