#include <array>

#include "formats/jpeg/codec/entropy/jpeg_entropy.h"

namespace {

uint64_t NonZeroAc(const int16_t* block) {
  uint64_t mask = 0;
  for (int i = 0; i < kBlockArea; ++i) mask |= uint64_t(block[i] != 0) << i;
  return mask & ~uint64_t(1);
}

template <class Sink>
void CodeBlock(const JpegComponent& component, const int16_t* block, int difference, Sink& sink) {
  const int dc_size = SizeOf(difference);
  sink.PutDc(component.huffman_slot, dc_size, ExtraBits(difference, dc_size));
  int previous = 0;
  for (uint64_t left = NonZeroAc(block); left != 0; left &= left - 1) {
    const int position = std::countr_zero(left);
    int run = position - previous - 1;
    for (; run >= 16; run -= 16) sink.PutAc(component.huffman_slot, kZeroRun, 0, 0);
    const int size = SizeOf(block[position]);
    sink.PutAc(component.huffman_slot, run << 4 | size, ExtraBits(block[position], size), size);
    previous = position;
  }
  if (previous < kBlockArea - 1) sink.PutAc(component.huffman_slot, 0, 0, 0);
}

}  // namespace

template <class Sink>
void CodeSequentialScan(const JpegComponents& components, const JpegScan& scan, McuRange range, bool follows_on,
                        Sink& sink) {
  std::array<int, kMaxJpegComponents> previous_dc{};
  if (follows_on)
    ForEachInterleavedBlock(
        components, scan, {range.first - 1, range.first},
        [&](const JpegComponent&, size_t index, const int16_t* block) { previous_dc[index] = block[0]; });
  ForEachInterleavedBlock(components, scan, range,
                          [&](const JpegComponent& component, size_t index, const int16_t* block) {
                            CodeBlock(component, block, block[0] - previous_dc[index], sink);
                            previous_dc[index] = block[0];
                          });
}

template void CodeSequentialScan(const JpegComponents&, const JpegScan&, McuRange, bool, SymbolCounter&);
template void CodeSequentialScan(const JpegComponents&, const JpegScan&, McuRange, bool, SymbolWriter&);
