#pragma once

#include <cstddef>
#include <cstdint>
#include <functional>
#include <span>

#include "foundation/regions/gregion.h"
#include "foundation/values/native_quad.h"
#include "imaging/pixels/tiles/image_tile_array.h"

class LProgressScope;

// Some rows of a picture, one behind the other in memory.
struct PixelRows {
  GRect rect;  // in the picture
  NativeQuad* pixels = nullptr;
  const uint8_t* weights = nullptr;  // a byte for each pixel, or null
  LProgressScope* progress = nullptr;

  int32_t GetCount() const { return rect.Height(); }
  std::span<NativeQuad> Row(int64_t row) const { return {pixels + row * rect.Width(), size_t(rect.Width())}; }
  const uint8_t* Weights(int64_t row) const { return weights ? weights + row * rect.Width() : nullptr; }

  // Tells which share of the rows is done, and throws when the user cancels. Only for the thread that was handed them.
  void Report(double done) const;
  void ReportRow(int32_t row) const {
    constexpr int32_t kRowsAReport = 8;
    if (row % kRowsAReport == 0) Report(double(row) / GetCount());
  }
};

// Takes the rows of a region out of `source` from top to bottom, as wide as the region's bounds, lets `work` change
// them, and hands the region's own pixels to `store`, a rectangle at a time. Between these their neighbours are
// repeated, and rows without any are left out. `weights` may be null; where it has no pixels its nearest ones count.
using PixelWork = std::function<void(const PixelRows& rows)>;
using PixelStore = std::function<void(const GRect& rect, const NativeQuad* pixels, ptrdiff_t row_bytes)>;
void ProcessPixelRows(const Tamarind::ImageTileArray& source, const GRegion& region, const Tamarind::Channel* weights,
                      const PixelWork& work, const PixelStore& store, LProgressScope* progress);

// The same with a picture that takes the pixels.
void ProcessPixelRows(const Tamarind::ImageTileArray& source, Tamarind::ImageTileArray& destination,
                      const GRegion& region, const Tamarind::Channel* weights, const PixelWork& work,
                      LProgressScope* progress);
