#pragma once

#include <array>
#include <cstddef>
#include <cstdint>
#include <memory>
#include <span>
#include <vector>

namespace platform {

// The ICC profile of an RGB colour space, or none. Copies share it; any number of threads may read it.
class ColorProfile {
 public:
  ColorProfile() = default;
  explicit ColorProfile(std::span<const uint8_t> icc);  // none when the bytes are no such profile
  static ColorProfile SRGB();                           // the same bytes on every machine and day

  bool IsNone() const { return !icc_; }
  std::span<const uint8_t> GetBytes() const;

  // Whether both describe the same colour space, be it in other words: no colour differs visibly.
  friend bool operator==(const ColorProfile& a, const ColorProfile& b);

 private:
  std::shared_ptr<const std::vector<uint8_t>> icc_;
};

// Red, green and blue of an sRGB colour in another space. Without a profile they stay as they are.
std::array<uint8_t, 3> ConvertFromSRGB(std::array<uint8_t, 3> color, const ColorProfile& destination);

// Converts 8-bit pixels to sRGB. Pixels without a profile count as sRGB already. May work on several threads at once.
class SRGBTransform {
 public:
  explicit SRGBTransform(const ColorProfile& source);

  // A transform that changes nothing needn't be applied.
  bool ChangesColors() const { return transform_ != nullptr; }
  // Converts pixels in place that lie in three planes.
  void Convert(uint8_t* red, uint8_t* green, uint8_t* blue, size_t count) const;

 private:
  std::shared_ptr<void> transform_;
};

}  // namespace platform
