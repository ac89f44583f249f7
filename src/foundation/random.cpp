#include "foundation/random.h"

#include <bit>

#include "foundation/byte_hash.h"
#include "foundation/exceptions.h"
#include "platform/random_bytes.h"

SubtractiveRandom::SubtractiveRandom(uint32_t seed) {
  constexpr size_t kStep = 21;  // visits every place but the last once
  const auto start = uint16_t(seed >> 16 ^ seed);
  values_.back() = start;
  uint16_t previous = start, value = 1, twist = start;
  for (size_t place = kStep; place != 0; place = (place + kStep) % values_.size()) {
    twist = std::rotr(twist, 1);
    values_[place - 1] = value;
    value = uint16_t(previous - value - twist);
    previous = values_[place - 1];
  }
  for (int i = 0; i < 5; ++i) Refill();  // until nothing of the seed's pattern shows
}

SubtractiveRandom::SubtractiveRandom(std::string_view name) : SubtractiveRandom(HashBytes(name)) {}

void SubtractiveRandom::Refill() {
  constexpr size_t kLag = 24;
  for (size_t i = 0; i < kLag; ++i) values_[i] -= values_[i + values_.size() - kLag];
  for (size_t i = kLag; i < values_.size(); ++i) values_[i] -= values_[i - kLag];
  left_ = values_.size();
}

uint16_t SubtractiveRandom::Next16() {
  if (left_ == 0) Refill();
  return values_[--left_];
}

uint32_t SubtractiveRandom::NextBelow(uint32_t limit) {
  NanoTrellis::Require(limit > 0);
  const uint32_t mask = uint32_t((uint64_t{1} << std::bit_width(limit)) - 1);
  uint32_t value;
  do value = Next32() & mask;
  while (value >= limit);
  return value;
}

SubtractiveRandom& GetProcessRandom() {
  thread_local SubtractiveRandom random([] {
    uint8_t bytes[4];
    platform::FillRandom(bytes);
    return std::bit_cast<uint32_t>(bytes);
  }());
  return random;
}
