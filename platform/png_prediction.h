#pragma once

#include <cstddef>
#include <cstdint>
#include <cstdlib>
#include <span>

namespace platform {

inline constexpr size_t kMostUnpacked = 1032;  // bytes that one byte of packed pixels can stand for

// A row of a PNG file holds differences from what one of these filters predicts of each byte from its neighbours.
enum class PngFilter : uint8_t { kNone, kSub, kUp, kAverage, kPaeth };

// The neighbour that is closest to left + above - corner; ties go to the left, then above.
inline uint8_t PredictPaeth(uint8_t left, uint8_t above, uint8_t corner) {
  const int to_left = std::abs(above - corner), to_above = std::abs(left - corner);
  const int to_corner = std::abs(left + above - 2 * corner);
  const uint8_t nearer = to_above <= to_corner ? above : corner;
  return to_left <= to_above && to_left <= to_corner ? left : nearer;
}

// Calls `work` with what the filter predicts from the neighbours; not for a number without a filter.
template <class Work>
void WithPrediction(PngFilter filter, const Work& work) {
  using enum PngFilter;
  switch (filter) {
    case kSub:
      return work([](uint8_t left, uint8_t, uint8_t) { return left; });
    case kUp:
      return work([](uint8_t, uint8_t up, uint8_t) { return up; });
    case kAverage:
      return work([](uint8_t left, uint8_t up, uint8_t) { return uint8_t((left + up) / 2); });
    case kPaeth:
      return work(PredictPaeth);
    default:
      return;
  }
}

// Undoes a filter in place. `above` is the row before, or zeros; `pixel_bytes` is the distance to the same sample of
// the pixel on the left.
void UnfilterRow(PngFilter filter, std::span<uint8_t> row, const uint8_t* above, size_t pixel_bytes);

}  // namespace platform
