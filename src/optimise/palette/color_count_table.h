#pragma once

#include <cstddef>
#include <cstdint>
#include <span>
#include <vector>

#include "foundation/values/native_quad.h"

// A colour and the weight of the pixels that have it.
struct ColorCount {
  NativeQuad color;
  uint64_t count = 0;
};

// Pixels that count as one colour: all that share a key.
struct ColorGroup {
  uint32_t key = 0;  // 0 when there are none
  uint64_t count = 0;
  uint64_t red = 0;  // sums of the channels
  uint64_t green = 0;
  uint64_t blue = 0;

  static ColorGroup FromPixel(NativeQuad pixel, uint32_t key, uint64_t weight) {
    return {key, weight, pixel.red * weight, pixel.green * weight, pixel.blue * weight};
  }
  NativeQuad GetMean() const;
};

// Counts a few thousand groups of colours, kLimit at most. They come out in the order of their slots, which settles
// every tie between equally frequent ones.
class ColorCountTable {
 public:
  static constexpr uint32_t kLimit = 8064;  // of 8192 slots: a search must come by a free one

  void Add(const ColorGroup& group) {
    ColorGroup& slot = FindSlot(group.key);
    if (slot.key == 0) {
      slot.key = group.key;
      ++used_;
    }
    slot.count += group.count;
    slot.red += group.red;
    slot.green += group.green;
    slot.blue += group.blue;
  }

  uint32_t GetUsed() const { return used_; }
  std::span<const ColorGroup> GetSlots() const { return slots_; }  // free ones included

  std::vector<ColorCount> GetColors() const;                 // the mean of each group
  std::vector<ColorCount> GetTopColors(size_t limit) const;  // the most frequent first

 private:
  static constexpr uint32_t kSlotBits = 13;
  static constexpr uint32_t kSlots = 1 << kSlotBits;

  // Where the group stands or, when there is none yet, belongs.
  ColorGroup& FindSlot(uint32_t key) {
    const uint32_t hash = key * 0x9E3779B8u;
    const uint32_t step = ((hash & 0xFFF00) | 0x80) >> 7;  // odd, so that it comes by every slot
    size_t slot = hash >> (32 - kSlotBits);
    while (slots_[slot].key != key && slots_[slot].key != 0) slot = (slot + step) % kSlots;
    return slots_[slot];
  }

  uint32_t used_ = 0;
  std::vector<ColorGroup> slots_ = std::vector<ColorGroup>(kSlots);
};
