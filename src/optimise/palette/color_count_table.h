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

// Pixels that count as one colour: all that share a key.
struct ColorGroup {
  uint32_t key = 0;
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
    uint16_t& slot = FindSlot(group.key);
    if (slot == kFree) slot = StartGroup(group.key);
    ColorGroup& sum = groups_[slot - 1];
    sum.count += group.count;
    sum.red += group.red;
    sum.green += group.green;
    sum.blue += group.blue;
  }

  uint32_t GetUsed() const { return used_; }
  template <class Visit>
  void ForEachGroup(const Visit& visit) const {
    for (const uint16_t slot : slots_)
      if (slot != kFree) visit(groups_[slot - 1]);
  }

  std::vector<ColorCount> GetColors() const;                 // the mean of each group
  std::vector<ColorCount> GetTopColors(size_t limit) const;  // the most frequent first

 private:
  static constexpr uint32_t kSlotBits = 13;
  static constexpr uint32_t kSlots = 1 << kSlotBits;
  static constexpr uint16_t kFree = 0;

  // Where the group stands or, when there is none yet, belongs.
  uint16_t& FindSlot(uint32_t key) {
    const uint32_t hash = key * 0x9E3779B8u;
    const uint32_t step = ((hash & 0xFFF00) | 0x80) >> 7;  // odd, so that it comes by every slot
    size_t slot = hash >> (32 - kSlotBits);
    while (slots_[slot] != kFree && groups_[slots_[slot] - 1].key != key) slot = (slot + step) % kSlots;
    return slots_[slot];
  }

  uint16_t StartGroup(uint32_t key);  // answers its number

  // A slot holds only the number of its group, from 1, so that a picture of few colours touches little memory.
  std::vector<uint16_t> slots_ = std::vector<uint16_t>(kSlots, kFree);
  std::vector<ColorGroup> groups_;
  uint32_t used_ = 0;  // their count, which is asked for after every pixel
};
