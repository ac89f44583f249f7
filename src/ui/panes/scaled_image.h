#pragma once

#include <optional>

#include "foundation/values/native_quad_buffer.h"
#include "imaging/pixels/tiles/image_tile_array.h"
#include "imaging/suites/display/quad_pixels.h"

inline QuadPixels GetQuadPixels(NativeQuadBuffer& buffer) {
  return QuadPixels::Packed(buffer.GetBounds(), buffer.GetPixels().data());
}

// A picture at any zoom, made of its nearest pixels. It keeps the part that was asked for last: asking again costs
// nothing, and after scrolling only what came into view is made. The size of the picture hardly matters.
class ScaledImage {
 public:
  void SetImage(std::optional<Tamarind::ImageTileArray> image);
  bool HasImage() const { return image_.has_value(); }
  GRect GetBounds(double zoom) const;  // empty without a picture

  // Gives as much of the part as the picture has; good until the next call. Throws without a picture.
  ConstQuadPixels GetPart(const GRect& part, double zoom);
  std::optional<NativeQuad> GetPixel(GPoint point, double zoom) const;

 private:
  void Scale(const QuadPixels& pixels, double zoom) const;

  std::optional<Tamarind::ImageTileArray> image_;
  NativeQuadBuffer kept_;
  double kept_zoom_ = 0;    // 0 when what is kept is of another picture
  NativeQuadBuffer spare_;  // its memory serves the next part: new memory would cost more than the pixels
};
