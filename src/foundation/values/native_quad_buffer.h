#pragma once

#include <cstddef>
#include <cstdint>
#include <span>
#include <vector>

#include "foundation/regions/grect.h"
#include "foundation/values/native_quad.h"

// Stores `count` pixels whose samples are red, green, blue and perhaps alpha, one pixel every `pixel_step` bytes.
void StoreAsNativeQuads(const uint8_t* source, bool has_alpha, size_t pixel_step, size_t count,
                        NativeQuad* destination);

// A small picture in one piece of memory, row after row without gaps. Copies have pixels of their own.
class NativeQuadBuffer {
 public:
  void Allocate(const GRect& bounds);  // all pixels are transparent
  // The same for pixels that will all be written, in the memory that it has: until then they are left over.
  void Reuse(const GRect& bounds);

  const GRect& GetBounds() const { return bounds_; }
  std::span<const NativeQuad> GetPixels() const { return pixels_; }
  std::span<NativeQuad> GetPixels() { return pixels_; }
  const NativeQuad& At(GPoint point) const { return pixels_[IndexOf(point)]; }  // inside the bounds

  // `source` begins at the first pixel of `area`; what lies outside the bounds is dropped. Without alpha, pixels are
  // opaque. The first takes samples in the order red, green, blue, alpha.
  void WriteRows(const GRect& area, const uint8_t* source, bool has_alpha, size_t row_bytes, size_t pixel_step);
  void WriteNativeRows(const GRect& area, const uint8_t* source, bool has_alpha, size_t row_bytes);

 private:
  size_t IndexOf(GPoint point) const {
    return size_t(point.y - bounds_.top) * size_t(bounds_.Width()) + size_t(point.x - bounds_.left);
  }
  template <class Store>
  void ForEachRow(const GRect& area, const uint8_t* source, size_t row_bytes, size_t pixel_step, const Store& store);

  GRect bounds_;
  std::vector<NativeQuad> pixels_;
};
