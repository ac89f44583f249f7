#include "formats/jpeg/codec/entropy/jpeg_packed_strips.h"

#include <algorithm>

namespace {

// Bit i stands for coefficient i. Eight at a time: the product has the lowest bits of eight bytes in its highest one.
uint64_t FindNonZero(const int16_t* block) {
  std::array<uint8_t, kBlockArea> is_set;
  for (int i = 0; i < kBlockArea; ++i) is_set[i] = block[i] != 0;
  uint64_t places = 0;
  for (int i = 0; i < kBlockArea; i += 8) {
    uint64_t eight = 0;
    for (int k = 0; k < 8; ++k) eight |= uint64_t(is_set[i + k]) << 8 * k;  // one load where bytes lie in this order
    places |= (eight * 0x0102040810204080) >> 56 << i;
  }
  return places;
}

}  // namespace

void StripPacker::Add(const int16_t* block) {
  const uint64_t places = FindNonZero(block) & ~uint64_t(1);
  std::memcpy(end_, &places, sizeof(places));
  int16_t* out = end_ + PackedBlock::kHeadSize;
  out[-1] = block[0];
  for (uint64_t left = places; left != 0; left &= left - 1) *out++ = block[std::countr_zero(left)];
  end_ = out;
}

void PackedStrips::Set(int strip, std::span<const int16_t> numbers) {
  int16_t* room = TakeRoom(numbers.size());
  std::ranges::copy(numbers, room);
  strips_[size_t(strip)] = room;
}

int16_t* PackedStrips::TakeRoom(size_t size) {
  constexpr size_t kPieceSize = platform::kLargePage / sizeof(int16_t);
  const std::lock_guard lock(mutex_);
  if (left_ < size) {
    // Small pictures need no whole piece. Without memory for one, there is no room left to tell others of.
    pieces_.emplace_back(std::max(size, std::min(size * strips_.size(), kPieceSize)));
    left_ = pieces_.back().size();
  }
  int16_t* const room = pieces_.back().data() + pieces_.back().size() - left_;
  left_ -= size;
  return room;
}
