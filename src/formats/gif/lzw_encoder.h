#pragma once

#include <array>
#include <cstdint>
#include <span>

#include "formats/gif/lzw_codes.h"

// Turns the indexes of a picture into LZW codes. They go to `sink.Put(code, bits)`: a CodeBlockWriter, or a CodeCounter
// that only measures.
template <class Sink>
class LzwEncoder {
 public:
  LzwEncoder(int root_bits, Sink& sink, LzwOptions options = {})
      : width_(root_bits, options.early_change), sink_(sink), resets_when_full_(options.reset_when_full) {
    slots_.fill(0);
    sink_.Put(width_.GetClearCode(), width_.GetBits());
  }

  // May be called for one row after the other.
  void Encode(std::span<const uint8_t> indexes) {
    auto next = indexes.begin();
    if (prefix_ == kNone && next != indexes.end()) prefix_ = *next++;
    for (; next != indexes.end(); ++next) {
      const uint32_t key = uint32_t(*next) << kMaxCodeBits | prefix_;
      uint32_t& slot = FindSlot(key);
      if (slot != 0) {
        prefix_ = slot >> kKeyBits;
        continue;
      }
      sink_.Put(prefix_, width_.GetBits());
      if (width_.GetNextCode() < kMaxUsedCodes) {
        slot = width_.TakeNextCode() << kKeyBits | key;
      } else if (resets_when_full_) {
        Clear();
      }
      prefix_ = *next;
    }
  }

  void Finish() {
    if (prefix_ != kNone) {
      sink_.Put(prefix_, width_.GetBits());
      width_.TakeNextCode();  // as the decoder does after that code
    }
    sink_.Put(width_.GetEndCode(), width_.GetBits());
  }

 private:
  static constexpr uint32_t kNone = ~0u;
  static constexpr int kKeyBits = kMaxCodeBits + 8;
  static constexpr int kSlotBits = 13;  // at most half of the slots are taken

  void Clear() {
    sink_.Put(width_.GetClearCode(), width_.GetBits());
    width_.Reset();
    slots_.fill(0);
  }

  // The slot that holds the key, or the free one where it belongs.
  uint32_t& FindSlot(uint32_t key) {
    const uint32_t hash = key * 0x9E3779B9u;
    const uint32_t step = (hash & 0xFFF00) >> 7 | 1;  // odd, so that every slot is visited
    uint32_t at = hash >> (32 - kSlotBits);
    while (slots_[at] != 0 && (slots_[at] & ((1u << kKeyBits) - 1)) != key) at = (at + step) & (slots_.size() - 1);
    return slots_[at];
  }

  LzwCodeWidth width_;
  Sink& sink_;
  const bool resets_when_full_;
  uint32_t prefix_ = kNone;                     // the code of the run matched so far
  std::array<uint32_t, 1 << kSlotBits> slots_;  // code, then the run that it stands for: an index behind a prefix
};
