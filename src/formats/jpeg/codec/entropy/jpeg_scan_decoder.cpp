#include "formats/jpeg/codec/entropy/jpeg_scan_decoder.h"

#include <array>

namespace {

constexpr int kLongestRun = 15;

using ScanReport = std::function<void(const uint8_t*)>;

class ScanDecoder {
 public:
  using BlockDecoder = void (ScanDecoder::*)(size_t part, int16_t* block);

  ScanDecoder(const JpegScanHeader& scan, std::span<const uint8_t> data)
      : scan_(scan), bits_(data), left_in_interval_(scan.restart_interval) {}

  template <BlockDecoder kDecode>
  void DecodeBlocks(const ScanReport& report) {
    // A component that comes alone has MCUs of one block and none beyond the picture.
    const bool alone = scan_.parts.size() == 1;
    const JpegScanPart& first = scan_.parts.front();
    const int rows = alone ? first.blocks->own_rows : first.blocks->rows / first.share.rows;
    const int columns = alone ? first.blocks->own_columns : first.blocks->columns / first.share.columns;
    for (int row = 0; row < rows; ++row) {
      for (int column = 0; column < columns; ++column) {
        if (scan_.restart_interval > 0) CountMcu();
        for (size_t i = 0; i < scan_.parts.size(); ++i) {
          const JpegScanPart& part = scan_.parts[i];
          const McuShare share = alone ? McuShare{} : part.share;
          for (int y = 0; y < share.rows; ++y)
            for (int x = 0; x < share.columns; ++x)
              (this->*kDecode)(i, part.blocks->Block(row * share.rows + y, column * share.columns + x));
        }
      }
      report(bits_.GetPosition());
    }
  }

  const uint8_t* Finish() { return bits_.Finish(); }

  void DecodeWhole(size_t part, int16_t* block) {
    block[0] = DecodeDc(part);
    const HuffmanDecoder& table = scan_.parts[part].ac;
    for (int i = 1; i < kBlockArea; ++i) {
      bits_.Prepare();
      const int symbol = table.Take(bits_), run = symbol >> 4, size = symbol & 15;
      if (size == 0 && run < kLongestRun) return;
      i += run;
      const int value = bits_.TakeSigned(size);
      if (i < kBlockArea) block[i] = int16_t(value);  // some encoders let the last run go too far
    }
  }

  void DecodeFirstDc(size_t part, int16_t* block) { block[0] = int16_t(DecodeDc(part) << scan_.lowest_bit); }

  void RefineDc(size_t, int16_t* block) { block[0] = int16_t(block[0] | int(bits_.ReadBit()) << scan_.lowest_bit); }

  void DecodeFirstAc(size_t part, int16_t* block) {
    if (EndsEarly()) return;
    const HuffmanDecoder& table = scan_.parts[part].ac;
    for (int i = scan_.first_coefficient; i <= scan_.last_coefficient; ++i) {
      bits_.Prepare();
      const int symbol = table.Take(bits_), run = symbol >> 4, size = symbol & 15;
      if (size == 0 && run < kLongestRun) {
        TakeEndRun(run);
        return;
      }
      i += run;
      const int value = bits_.TakeSigned(size) * (1 << scan_.lowest_bit);
      if (i <= scan_.last_coefficient) block[i] = int16_t(value);
    }
  }

  void RefineAc(size_t part, int16_t* block) {
    int i = scan_.first_coefficient;
    if (!EndsEarly()) {
      const HuffmanDecoder& table = scan_.parts[part].ac;
      for (; i <= scan_.last_coefficient; ++i) {
        bits_.Prepare();
        const int symbol = table.Take(bits_), run = symbol >> 4, size = symbol & 15;
        if (size == 0 && run < kLongestRun) {
          TakeEndRun(run);
          break;
        }
        const int value = size == 0 ? 0 : bits_.ReadBit() ? 1 : -1;
        i = RefineKnown(block, i, run);
        if (value != 0 && i <= scan_.last_coefficient) block[i] = int16_t(value * (1 << scan_.lowest_bit));
      }
    }
    RefineKnown(block, i, kBlockArea);
  }

 private:
  int16_t DecodeDc(size_t part) {
    bits_.Prepare();
    const int size = scan_.parts[part].dc.Take(bits_);
    return previous_dc_[part] = int16_t(previous_dc_[part] + bits_.TakeSigned(size));
  }

  void CountMcu() {
    if (left_in_interval_ == 0) {
      bits_.PassRestartMarker();
      previous_dc_ = {};
      blocks_to_end_ = 0;
      left_in_interval_ = scan_.restart_interval;
    }
    --left_in_interval_;
  }

  // Blocks whose part of the scan is empty from here on are counted, not coded: this one and others behind it.
  void TakeEndRun(int size) { blocks_to_end_ = (1 << size) + int(bits_.Take(size)) - 1; }
  bool EndsEarly() {
    if (blocks_to_end_ == 0) return false;
    --blocks_to_end_;
    return true;
  }

  // Adds a bit to each coefficient that isn't 0, passes `zeros` that are and stops at the next one.
  int RefineKnown(int16_t* block, int i, int zeros) {
    for (; i <= scan_.last_coefficient; ++i) {
      if (block[i] == 0) {
        if (zeros-- == 0) return i;
      } else if (bits_.ReadBit()) {
        block[i] = int16_t(block[i] + (block[i] > 0 ? 1 : -1) * (1 << scan_.lowest_bit));
      }
    }
    return i;
  }

  const JpegScanHeader& scan_;
  JpegBitReader bits_;
  std::array<int16_t, 4> previous_dc_{};
  int blocks_to_end_ = 0;
  int left_in_interval_;
};

}  // namespace

const uint8_t* DecodeScan(const JpegScanHeader& scan, std::span<const uint8_t> data, const ScanReport& report) {
  ScanDecoder decoder(scan, data);
  if (!scan.progressive) {
    decoder.DecodeBlocks<&ScanDecoder::DecodeWhole>(report);
  } else if (scan.first_coefficient == 0) {
    scan.refines ? decoder.DecodeBlocks<&ScanDecoder::RefineDc>(report)
                 : decoder.DecodeBlocks<&ScanDecoder::DecodeFirstDc>(report);
  } else {
    scan.refines ? decoder.DecodeBlocks<&ScanDecoder::RefineAc>(report)
                 : decoder.DecodeBlocks<&ScanDecoder::DecodeFirstAc>(report);
  }
  return decoder.Finish();
}
