// A ramp is one channel of a gradient as a table: all drawing goes through ramps.
#pragma once

#include <array>
#include <cstdint>
#include <functional>
#include <memory>
#include <mutex>
#include <vector>

namespace Tamarind {

class ColorSpace;
class Gradient;

// Entry 0 is the gradient's start and entry 4096 its end; levels are 8.8.
inline constexpr int32_t kRampEnd = 4096;
inline constexpr uint16_t kRampFull = 255 * 256;
using GradientRamp = std::array<uint16_t, kRampEnd + 1>;
using GradientRamp256 = std::array<uint16_t, 256>;

// The ramp of a gradient's stops, without the cache; see Gradient::GetRamp().
GradientRamp BuildStopRamp(const Gradient& gradient, bool reverse, int channel, const ColorSpace* space);
GradientRamp MakeOpaqueRamp();
GradientRamp256 ShortenRamp(const GradientRamp& ramp);  // the mean of every 16 entries

// The ramps that were built from one gradient, for any number of threads. A copy starts empty.
class GradientRampCache {
 public:
  struct Key {
    bool reverse;
    int channel;
    const ColorSpace* space;

    friend bool operator==(const Key&, const Key&) = default;
  };

  GradientRampCache() = default;
  GradientRampCache(const GradientRampCache&) {}
  GradientRampCache& operator=(const GradientRampCache&) = delete;

  std::shared_ptr<const GradientRamp> Get(const Key& key, const std::function<GradientRamp()>& build);
  void Reset() { entries_.clear(); }  // only by a gradient that shares it with none

 private:
  struct Entry {
    Key key;
    std::shared_ptr<const GradientRamp> ramp;
  };

  std::mutex mutex_;
  std::vector<Entry> entries_;
};

}  // namespace Tamarind
