#include <array>

#include "formats/jpeg/codec/entropy/jpeg_entropy.h"

namespace {

template <class Sink>
void CodeBlock(int slot, const PackedBlock& block, int previous_dc, Sink& sink) {
  const int difference = block.dc - previous_dc, dc_size = SizeOf(difference);
  sink.PutDc(slot, dc_size, ExtraBits(difference, dc_size));
  int previous = 0;
  const int16_t* next = block.others;
  for (uint64_t left = block.places; left != 0; left &= left - 1) {
    const int position = std::countr_zero(left), value = *next++;
    int run = position - previous - 1;
    for (; run >= 16; run -= 16) sink.PutAc(slot, kZeroRun, 0, 0);
    const int size = SizeOf(value);
    sink.PutAc(slot, run << 4 | size, ExtraBits(value, size), size);
    previous = position;
  }
  if (previous < kBlockArea - 1) sink.PutAc(slot, 0, 0, 0);
}

}  // namespace

template <class Sink>
void CodeSequentialScan(const JpegComponents& components, const PackedStrips& strips, int restart_interval,
                        McuRange range, Sink& sink) {
  const int columns = strips.GetMcuColumns();
  std::array<int, kMaxJpegComponents> previous_dc{};
  // Blocks have no fixed size, so those before the range are passed: in its strip, or where it follows on in the last.
  const bool follows_on = range.first > 0 && restart_interval == 0;
  for (int strip = (range.first - follows_on) / columns; strip * columns < range.end; ++strip) {
    EndPieceIfGivenUp();
    const int16_t* next = strips[strip];
    for (int mcu = strip * columns; mcu < std::min((strip + 1) * columns, range.end); ++mcu) {
      const bool is_passed = mcu < range.first;
      if (!is_passed && restart_interval > 0 && mcu > 0 && mcu % restart_interval == 0) {
        sink.PutRestart(mcu / restart_interval);
        previous_dc = {};
      }
      for (size_t i = 0; i < components.size(); ++i)
        for (int k = 0; k < components[i].share.Count(); ++k) {
          const PackedBlock block(next);
          if (!is_passed) CodeBlock(components[i].huffman_slot, block, previous_dc[i], sink);
          previous_dc[i] = block.dc;
          next = block.End();
        }
    }
  }
}

template void CodeSequentialScan(const JpegComponents&, const PackedStrips&, int, McuRange, SymbolCounter&);
template void CodeSequentialScan(const JpegComponents&, const PackedStrips&, int, McuRange, SymbolWriter&);
