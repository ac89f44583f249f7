/*
 * Fills a picture from rows of raw samples. Both write methods go through ForEachRow, which clips
 * the area to the bounds and calls a store function for each remaining row; they differ only in
 * the sample order they expect.
 */
#include "foundation/values/native_quad_buffer.h"

void StoreAsNativeQuads(const uint8_t* source, bool has_alpha, size_t pixel_step, size_t count,
                        NativeQuad* destination) {
  // The fourth sample is read only with alpha, so a step of 3 bytes works for pixels without it.
  for (size_t i = 0; i < count; ++i, source += pixel_step)
    destination[i] = {source[2], source[1], source[0], has_alpha ? source[3] : uint8_t(255)};
}

void NativeQuadBuffer::Allocate(const GRect& bounds) {
  // A new vector, not a resize, so that no old pixel survives.
  pixels_ = std::vector<NativeQuad>(size_t(bounds.Area()));
  bounds_ = bounds;
}

void NativeQuadBuffer::Reuse(const GRect& bounds) {
  pixels_.resize(size_t(bounds.Area()));
  bounds_ = bounds;
}

template <class Store>
void NativeQuadBuffer::ForEachRow(const GRect& area, const uint8_t* source, size_t row_bytes, size_t pixel_step,
                                  const Store& store) {
  const GRect inside = area.Intersection(bounds_);
  if (inside.IsEmpty()) return;
  // With an area from x = -2 and bounds from 0, two pixels of each source row are skipped.
  source += size_t(inside.left - area.left) * pixel_step;
  for (int32_t y = inside.top; y < inside.bottom; ++y)
    store(source + size_t(y - area.top) * row_bytes, size_t(inside.Width()), &pixels_[IndexOf({inside.left, y})]);
}

void NativeQuadBuffer::WriteRows(const GRect& area, const uint8_t* source, bool has_alpha, size_t row_bytes,
                                 size_t pixel_step) {
  ForEachRow(area, source, row_bytes, pixel_step, [&](const uint8_t* from, size_t count, NativeQuad* to) {
    StoreAsNativeQuads(from, has_alpha, pixel_step, count, to);
  });
}

void NativeQuadBuffer::WriteNativeRows(const GRect& area, const uint8_t* source, bool has_alpha, size_t row_bytes) {
  ForEachRow(area, source, row_bytes, sizeof(NativeQuad), [&](const uint8_t* from, size_t count, NativeQuad* to) {
    // The source already has the order blue, green, red, alpha.
    for (size_t i = 0; i < count; ++i, from += sizeof(NativeQuad))
      to[i] = {from[0], from[1], from[2], has_alpha ? from[3] : uint8_t(255)};
  });
}
