#pragma once

#include <bit>
#include <cstdint>

class SReadStream;
class SWriteStream;

// Set of channel indexes from 0 to 63, such as the channels that a layer must not change.
class ChannelBitSet {
 public:
  constexpr ChannelBitSet() = default;

  constexpr void Add(uint32_t channel) { bits_ |= MaskOf(channel); }  // an index of 64 or more adds nothing
  constexpr void Remove(uint32_t channel) { bits_ &= ~MaskOf(channel); }
  constexpr void Clear() { bits_ = 0; }

  constexpr bool Contains(uint32_t channel) const { return (bits_ & MaskOf(channel)) != 0; }
  constexpr bool IsEmpty() const { return bits_ == 0; }
  constexpr int Count() const { return std::popcount(bits_); }
  constexpr uint64_t GetBits() const { return bits_; }

  // The indexes as 32-bit numbers, the lowest first. Reading adds to the set.
  void Write(SWriteStream& stream) const;
  void Read(SReadStream& stream, uint64_t byte_length);

  friend constexpr bool operator==(const ChannelBitSet&, const ChannelBitSet&) = default;

 private:
  static constexpr uint64_t MaskOf(uint32_t channel) { return channel < 64 ? uint64_t{1} << channel : 0; }

  uint64_t bits_ = 0;
};
