#pragma once

#include <cstddef>
#include <cstdint>
#include <vector>

#include "foundation/values/native_quad.h"

// A colour and the weight of the pixels that have it.
struct ColorCount {
  NativeQuad color;
  uint64_t count = 0;
};

// Counts a few thousand colours, kLimit at most. Transparent ones can't be counted: alpha 0 marks a free slot.
//
// Colours come out in the order of their slots, which settles every tie between equally frequent ones.
class ColorCountTable {
 public:
  static constexpr uint32_t kLimit = 8064;  // of 8192 slots; a search needs a free one

  void Add(uint32_t color, uint64_t weight) {
    const size_t slot = FindSlot(color);
    if (colors_[slot] == 0) {
      colors_[slot] = color;
      ++used_;
    }
    counts_[slot] += weight;
  }

  uint32_t GetColorCount() const { return used_; }

  std::vector<ColorCount> GetColors() const;
  std::vector<ColorCount> GetTopColors(size_t limit) const;  // the most frequent first

 private:
  static constexpr uint32_t kSlotBits = 13;
  static constexpr uint32_t kSlots = 1 << kSlotBits;

  // Where the colour stands or, when it isn't there, belongs.
  size_t FindSlot(uint32_t color) const {
    const uint32_t hash = color * 0x9E3779B8u;
    size_t slot = hash >> (32 - kSlotBits);
    const uint32_t step = ((hash & 0xFFF00) | 0x80) >> 7;  // odd, so that it comes by every slot
    while (colors_[slot] != color && colors_[slot] != 0) slot = (slot + step) % kSlots;
    return slot;
  }

  uint32_t used_ = 0;
  std::vector<uint32_t> colors_ = std::vector<uint32_t>(kSlots);
  std::vector<uint64_t> counts_ = std::vector<uint64_t>(kSlots);
};
