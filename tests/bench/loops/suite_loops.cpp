/*
 * Times single loops of the conversion, display, file, memory and resample suites on planes of
 * 1024 by 1024. Each benchmark makes a Planes, which holds the input and the room for results, and
 * hands its loop to Measure(), which repeats it and counts a plane's area per round.
 */
#include <benchmark/benchmark.h>

#include <numeric>

#include "imaging/geometry/resample_kernel.h"
#include "imaging/pixels/areas/area_buffer.h"
#include "imaging/suites/conversion/adjustment_kernels.h"
#include "imaging/suites/conversion/conversion_suite.h"
#include "imaging/suites/conversion/indexed_color.h"
#include "imaging/suites/display/display_suite.h"
#include "imaging/suites/file/packbits.h"
#include "imaging/suites/memory/gradient_loops.h"
#include "imaging/suites/memory/memory_reduce.h"
#include "imaging/suites/memory/memory_suite.h"
#include "imaging/suites/resample/resample_suite.h"
#include "tests/bench/loops/photo.h"

namespace {

constexpr int32_t kSide = kPhotoSide;
constexpr size_t kArea = size_t{kSide} * kSide;

// The photograph's planes, and room for what a loop makes of them.
struct Planes {
  Planes() {
    // Fills three of the four planes of `samples`; the fourth stays 0 and is spare room.
    for (int k = 0; k < 3; ++k) photo.GetChannel(k).ReadPixels(kPhotoRect, &samples[size_t(k) * kArea], kSide);
    std::iota(counting.begin(), counting.end(), uint16_t{0});
  }

  Tamarind::ImageTileArray photo = MakePhoto();
  // The order of the members matters: `room` copies `samples`, and the pointers below take
  // addresses in both. They would still point into the old vectors if a Planes were copied.
  std::vector<uint8_t> samples = std::vector<uint8_t>(4 * kArea), room = samples;
  uint8_t *red = &samples[0], *green = &samples[kArea], *blue = &samples[2 * kArea], *out = room.data();
  std::vector<uint16_t> counting = std::vector<uint16_t>(4097);
};

template <class Loop>
void Measure(benchmark::State& state, const Loop& loop) {
  for (auto _ : state) {
    loop();
    // Makes the compiler treat all memory as read, so the loop's writes can't be dropped.
    benchmark::ClobberMemory();
  }
  state.SetItemsProcessed(state.iterations() * int64_t{kArea});
}

void PackBits(benchmark::State& state) {
  Planes p;
  Measure(state, [&] {
    // The encoder moves this pointer on, so it starts anew in each round. The plane is packed as
    // one long row; PackBits grows by about one byte in 128 at worst, far less than the room
    // holds.
    uint8_t* end = p.out;
    FileSuite::PackBitsEncodeRows(p.red, &end, 1, kArea, 0);
  });
}
BENCHMARK(PackBits);

void Interleave(benchmark::State& state) {
  Planes p;
  // Red serves as the fourth channel as well. The result takes 4 * kSide bytes a row, which fills
  // `room` exactly.
  Measure(state,
          [&] { MemorySuite::Interleave4(p.red, p.green, p.blue, p.red, p.out, kSide, kSide, kSide, 4 * kSide); });
}
BENCHMARK(Interleave);

void Deinterleave(benchmark::State& state) {
  Planes p;
  Measure(state, [&] {
    // The fourth channel goes to the spare plane behind blue. The source is `room`, which is all
    // zeros here.
    MemorySuite::Deinterleave4(p.out, p.red, p.green, p.blue, p.blue + kArea, kSide, kSide, 4 * kSide, kSide);
  });
}
BENCHMARK(Deinterleave);

void Halve(benchmark::State& state) {
  Planes p;
  Measure(state, [&] {
    MemorySuite::Reduce2(VPlaneDesc<const uint8_t>::Packed(p.red, kSide, kSide),
                         VPlaneDesc<uint8_t>::Packed(p.out, kSide / 2, kSide / 2), 0, 0);
  });
}
BENCHMARK(Halve);

void Gradient(benchmark::State& state) {
  Planes p;
  Measure(state, [&] {
    MemorySuite::PaintGradient<MemorySuite::GradientShape::kLinear>(p.out, 0, 0, kSide, kSide, kSide, kSide, kSide,
                                                                    p.counting.data(), true);
  });
}
BENCHMARK(Gradient);

// Both passes have the same signature, so one benchmark serves for across and down.
void KernelPass(benchmark::State& state, decltype(&ResampleSuite::KernelPassH<uint8_t>) pass) {
  Planes p;
  const ResampleKernel cubic = MakeResampleKernel(Interpolation::kCubic);
  std::vector<int32_t> positions;
  std::vector<uint8_t> phases;
  // Each step is 100/128 of a sample, split into a whole position and a phase below 128: i = 200
  // gives 20000 / 128 = 156 and 32 left over, so position 158, phase 32. The positions run from 2
  // to 801, which leaves samples on both sides for the taps.
  for (int32_t i = 0; i < kSide; ++i) positions.push_back(2 + i * 100 / 128), phases.push_back(uint8_t(i * 100 % 128));
  Measure(state, [&] {
    pass({cubic.taps, cubic.weights}, p.red, p.out, kSide, kSide, positions.data(), phases.data(), kSide, kSide);
  });
}
BENCHMARK_CAPTURE(KernelPass, across, ResampleSuite::KernelPassH<uint8_t>);
BENCHMARK_CAPTURE(KernelPass, down, ResampleSuite::KernelPassV<uint8_t>);

void DitherDepth(benchmark::State& state) {
  Planes p;
  // With a source row step of 0 the same numbers are read for every row, so the short counting
  // vector is enough.
  Measure(state, [&] { ConversionSuite::Plane16To8(p.counting.data(), p.out, kSide, kSide, 0, kSide, true); });
}
BENCHMARK(DitherDepth);

void HueSaturation(benchmark::State& state) {
  Planes p;
  const std::vector<int16_t> saturations(1531, 256);
  // Here `out` is no output: its first 256 bytes are a table that gives each level itself.
  std::iota(p.out, p.out + 256, uint8_t{0});
  Measure(state, [&] {
    ConversionSuite::HueSaturation<uint8_t, uint8_t>(p.red, p.green, p.blue, nullptr, p.counting.data(),
                                                     saturations.data(), p.out, nullptr, kSide, kSide, kSide, 0);
  });
}
BENCHMARK(HueSaturation);

void IndexedConversion(benchmark::State& state) {
  using namespace IndexedColor;
  Planes p;
  const SourcePixels pixels{{p.red, p.green, p.blue}, nullptr, kSide, kSide, kSide};
  Measure(state, [&] {
    // The histogram, palette and tree are made anew in each round, and in this order: the palette
    // comes from the counts, the tree from the palette, and the mapping needs both.
    ColorHistogram histogram(4096);
    IndexedPalette palette;
    PaletteTree tree;
    CountColors(pixels, nullptr, 0, 1, nullptr, histogram, false);
    MakeAdaptivePalette(histogram, {}, palette, 256, true);
    BuildPaletteTree(palette, tree);
    MapToPalette(pixels, {p.out, kSide}, palette, &tree);
  });
}
BENCHMARK(IndexedConversion);

void DisplayDither(benchmark::State& state) {
  Planes p;
  // Red is the start of all four planes, 4 * kArea bytes, as many as a square of 32-bit pixels
  // takes.
  Measure(state, [&] { DisplaySuite::Dither32ToCube(p.red, p.out, kSide, kSide, 0, 0, kSide, 1); });
}
BENCHMARK(DisplayDither);

void TransposedArea(benchmark::State& state) {
  Planes p;
  const CountedBlockRef plane = MakePlaneSharingChannel(p.photo.GetChannel(0));
  // Transposing swaps width and height; as the photograph is square, the area can keep its
  // rectangle.
  TAreaBuffer area(ToVRect(kPhotoRect), 0, 8);
  Measure(state, [&] { area.ReadPlane(*plane, {.transpose = true}); });
}
BENCHMARK(TransposedArea);

}  // namespace
