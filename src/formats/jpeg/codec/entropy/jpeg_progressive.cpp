/*
 * Turns the coefficients of one progressive scan into symbols and extra bits for a sink, which
 * counts or writes them. A scan that starts at coefficient 0 goes to CodeDcScan; the others go
 * block by block through a BandCoder. That coder carries a run of finished blocks and their
 * waiting bits from one block to the next, so blocks must come in file order and EndRun() must
 * follow the last one.
 */
#include <array>
#include <cstdlib>

#include "formats/jpeg/codec/entropy/jpeg_entropy.h"

namespace {

constexpr int kMaxEndOfBandRun = 32767;
constexpr size_t kMaxCorrectionBits = 256;

// Calls `code(component, index, block)` for the blocks of a scan of all components, in the order of the file.
template <class Code>
void ForEachInterleavedBlock(const JpegComponents& components, const JpegScan& scan, McuRange range, Code code) {
  McuGrid(components, scan).ForEach(range, [&](int row, int column) {
    for (size_t i = 0; i < components.size(); ++i) {
      const McuShare share = components[i].share;
      for (int y = 0; y < share.rows; ++y)
        for (int x = 0; x < share.columns; ++x)
          code(components[i], i, components[i].blocks.Block(row * share.rows + y, column * share.columns + x));
    }
  });
}

template <class Sink>
void CodeDcScan(const JpegComponents& components, const JpegScan& scan, McuRange range, Sink& sink) {
  // Starts at 0 for each range, so an interval doesn't depend on the one before.
  std::array<int, kMaxJpegComponents> previous{};
  ForEachInterleavedBlock(components, scan, range,
                          [&](const JpegComponent& component, size_t index, const int16_t* block) {
                            if (scan.already_sent > 0) {
                              sink.PutBits(uint32_t(block[0] >> scan.lowest_bit) & 1, 1);
                              return;
                            }
                            // The shift rounds down, -5 >> 1 being -3, whereas the AC coders shift
                            // the magnitude and get -2. A later DC scan can therefore just send
                            // the next bit of the number.
                            const int value = block[0] >> scan.lowest_bit;
                            const int difference = value - previous[index], size = SizeOf(difference);
                            sink.PutDc(component.huffman_slot, size, ExtraBits(difference, size));
                            previous[index] = value;
                          });
}

// Codes one band of one component. Blocks that end in zeros are gathered into runs; in refining scans the next bits of
// coefficients that are known already wait until the symbol that they follow.
template <class Sink>
class BandCoder {
 public:
  BandCoder(const JpegScan& scan, Sink& sink) : scan_(scan), sink_(sink) {}

  void CodeFirst(const int16_t* block) {
    int run = 0;
    for (int i = scan_.first_coefficient; i <= scan_.last_coefficient; ++i) {
      const int magnitude = std::abs(block[i]) >> scan_.lowest_bit;
      if (magnitude == 0) {
        ++run;
        continue;
      }
      // The waiting run stands for earlier blocks and has to precede this block's first symbol.
      // For further symbols of the block there is nothing left to write.
      EndRun();
      // A symbol has room for a run of 15: 35 zeros become two kZeroRun and a run of 3.
      for (; run >= 16; run -= 16) sink_.PutAc(scan_.ac_table, kZeroRun, 0, 0);
      const int size = SizeOf(magnitude);
      sink_.PutAc(scan_.ac_table, run << 4 | size, ExtraBits(block[i] < 0 ? -magnitude : magnitude, size), size);
      run = 0;
    }
    if (run > 0) AddToRun();
  }

  void CodeRefinement(const int16_t* block) {
    const int last_new = LastNewCoefficient(block);
    int run = 0;
    for (int i = scan_.first_coefficient; i <= scan_.last_coefficient; ++i) {
      const int magnitude = std::abs(block[i]) >> scan_.lowest_bit;
      if (magnitude == 0) {
        ++run;
        continue;
      }
      // Zeros behind the last new coefficient need no symbol, as the end-of-band run covers them.
      for (; run >= 16 && i <= last_new; run -= 16) {
        EndRun();
        sink_.PutAc(scan_.ac_table, kZeroRun, 0, 0);
        PutCorrections(block_corrections_);
      }
      if (magnitude > 1) {
        // Already non-zero in an earlier scan: only its next bit is due, and it doesn't interrupt
        // the run of zeros.
        block_corrections_.push_back(uint8_t(magnitude & 1));
        continue;
      }
      EndRun();
      // A new coefficient is 1 or -1 at this precision, so its extra bit is just the sign, 1 for
      // positive.
      sink_.PutAc(scan_.ac_table, run << 4 | 1, block[i] > 0, 1);
      PutCorrections(block_corrections_);
      run = 0;
    }
    if (run == 0 && block_corrections_.empty()) return;
    // Checked before adding, so that the waiting bits stay within the limit; this block then
    // starts a new run.
    if (corrections_.size() + block_corrections_.size() > kMaxCorrectionBits) EndRun();
    corrections_.insert(corrections_.end(), block_corrections_.begin(), block_corrections_.end());
    block_corrections_.clear();
    AddToRun();
  }

  // Writes the blocks that ended early, then their waiting bits.
  void EndRun() {
    if (run_ > 0) {
      // The symbol gives the power of two and the extra bits the rest: a run of 5 is 4 + 1, so
      // symbol 0x20 with bits 01.
      const int size = SizeOf(run_) - 1;
      sink_.PutAc(scan_.ac_table, size << 4, uint32_t(run_) & ((1u << size) - 1), size);
      run_ = 0;
    }
    PutCorrections(corrections_);
  }

 private:
  void AddToRun() {
    // One block more would need size 15, and its symbol 0xF0 is already kZeroRun.
    if (++run_ == kMaxEndOfBandRun) EndRun();
  }

  int LastNewCoefficient(const int16_t* block) const {
    int i = scan_.last_coefficient;
    while (i >= scan_.first_coefficient && std::abs(block[i]) >> scan_.lowest_bit != 1) --i;
    return i;
  }

  void PutCorrections(std::vector<uint8_t>& bits) {
    for (uint8_t bit : bits) sink_.PutBits(bit, 1);
    bits.clear();
  }

  const JpegScan& scan_;
  Sink& sink_;
  int run_ = 0;
  std::vector<uint8_t> corrections_;        // of the blocks in the run
  std::vector<uint8_t> block_corrections_;  // of the block at hand
};

}  // namespace

template <class Sink>
void CodeProgressiveScan(const JpegComponents& components, const JpegScan& scan, McuRange range, Sink& sink) {
  if (scan.first_coefficient == 0) return CodeDcScan(components, scan, range, sink);
  BandCoder<Sink> coder(scan, sink);
  const CoefficientPlane& plane = components[scan.first_component].blocks;
  McuGrid(components, scan).ForEach(range, [&](int row, int column) {
    if (scan.already_sent > 0) {
      coder.CodeRefinement(plane.Block(row, column));
    } else {
      coder.CodeFirst(plane.Block(row, column));
    }
  });
  // Blocks at the end of the range may still be waiting in the run.
  coder.EndRun();
}

// The header only declares the template, so each sink type needs its line here.
template void CodeProgressiveScan(const JpegComponents&, const JpegScan&, McuRange, SymbolCounter&);
template void CodeProgressiveScan(const JpegComponents&, const JpegScan&, McuRange, SymbolWriter&);
