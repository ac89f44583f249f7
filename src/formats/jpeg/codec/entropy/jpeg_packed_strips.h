#pragma once

#include <bit>
#include <cstdint>
#include <cstring>
#include <memory>
#include <mutex>
#include <span>
#include <vector>

#include "formats/jpeg/codec/jpeg_codec.h"

// The quantised blocks of a sequential scan without their zeros, which most coefficients are. A strip is a row of MCUs,
// with its blocks in the order of the file.

// A block as strips hold it: the places of the AC coefficients that aren't 0, then the DC coefficient, then the others.
struct PackedBlock {
  static constexpr size_t kHeadSize = sizeof(uint64_t) / sizeof(int16_t) + 1;
  static constexpr size_t kMaxSize = kHeadSize + kBlockArea - 1;

  uint64_t places;  // in zigzag order, the lowest bit first
  int dc;
  const int16_t* others;

  explicit PackedBlock(const int16_t* numbers) : dc(numbers[kHeadSize - 1]), others(numbers + kHeadSize) {
    std::memcpy(&places, numbers, sizeof(places));
  }
  const int16_t* End() const { return others + std::popcount(places); }
};

// Makes one strip of whole blocks.
class StripPacker {
 public:
  explicit StripPacker(size_t blocks)
      : numbers_(std::make_unique_for_overwrite<int16_t[]>(blocks * PackedBlock::kMaxSize)), end_(numbers_.get()) {}

  void Add(const int16_t* block);  // 64 coefficients in zigzag order
  std::span<const int16_t> GetNumbers() const { return {numbers_.get(), end_}; }

 private:
  std::unique_ptr<int16_t[]> numbers_;
  int16_t* end_;
};

// All strips of a picture. They share large pieces of memory, and may come from several threads at once.
class PackedStrips {
 public:
  PackedStrips(int count, int mcu_columns) : mcu_columns_(mcu_columns), strips_(size_t(count)) {}

  int GetMcuColumns() const { return mcu_columns_; }

  void Set(int strip, std::span<const int16_t> numbers);
  const int16_t* operator[](int strip) const { return strips_[size_t(strip)]; }

 private:
  int16_t* TakeRoom(size_t size);

  int mcu_columns_;
  std::vector<const int16_t*> strips_;
  std::mutex mutex_;
  std::vector<std::vector<int16_t, platform::ClearedAllocator<int16_t>>> pieces_;
  size_t left_ = 0;  // numbers at the end of the last piece
};
