// The planes in which the masks of effects are worked out.
#pragma once

#include <cstddef>
#include <cstdint>
#include <span>
#include <vector>

#include "foundation/regions/grect.h"
#include "imaging/suites/row_loops.h"

// A 16-bit mask is a byte with eight more bits of fraction.
inline constexpr int32_t kFullMask16 = 255 * 256;

// Sizes of effects are pixels with 16 bits of fraction.
inline constexpr int32_t kEffectPixel = 1 << 16;
inline constexpr int32_t kMaxEffectRadius = 250;

// Samples over a rectangle of the image, row after row without gaps. A new buffer holds zeros.
template <class Sample>
class EffectBuffer {
 public:
  EffectBuffer() = default;
  explicit EffectBuffer(const GRect& bounds)
      : bounds_(bounds.IsEmpty() ? GRect{} : bounds), samples_(static_cast<size_t>(bounds.Area())) {}

  const GRect& GetBounds() const { return bounds_; }
  int32_t GetWidth() const { return bounds_.Width(); }
  int32_t GetHeight() const { return bounds_.Height(); }
  void Offset(GPoint offset) { bounds_.Offset(offset); }  // the samples move along

  std::span<Sample> GetSamples() { return samples_; }
  std::span<const Sample> GetSamples() const { return samples_; }

  // Points are the image's, and must lie inside.
  Sample& operator[](GPoint point) { return samples_[IndexOf(point)]; }
  const Sample& operator[](GPoint point) const { return samples_[IndexOf(point)]; }
  PlaneRows<Sample> GetRowsFrom(GPoint corner) { return {samples_.data() + IndexOf(corner), GetRowBytes()}; }
  PlaneRows<const Sample> GetRowsFrom(GPoint corner) const {
    return {samples_.data() + IndexOf(corner), GetRowBytes()};
  }
  PlaneRows<Sample> GetRows() { return GetRowsFrom(bounds_.Origin()); }
  PlaneRows<const Sample> GetRows() const { return GetRowsFrom(bounds_.Origin()); }

  // A new buffer over a part of this one, with `convert` of each sample.
  template <class To, class Convert>
  EffectBuffer<To> Map(const GRect& part, const Convert& convert) const {
    EffectBuffer<To> result(part);
    if (part.IsEmpty()) return result;
    ForSamples(
        part.Height(), part.Width(), [&](Sample from, To& to) { to = static_cast<To>(convert(from)); },
        GetRowsFrom(part.Origin()), result.GetRows());
    return result;
  }
  EffectBuffer CopyPart(const GRect& part) const {
    return Map<Sample>(part, [](Sample sample) { return sample; });
  }

 private:
  ptrdiff_t GetRowBytes() const { return GetWidth() * ptrdiff_t{sizeof(Sample)}; }
  size_t IndexOf(GPoint point) const {
    return size_t(point.y - bounds_.top) * size_t(GetWidth()) + size_t(point.x - bounds_.left);
  }

  GRect bounds_;
  std::vector<Sample> samples_;
};
