#include "imaging/core/image/image.h"

void CImage::SetResolution(double horizontal, double vertical) {
  horizontal_resolution_ = horizontal;
  vertical_resolution_ = vertical;
}

void CImage::SetSize(int32_t width, int32_t height) {
  if (width == width_ && height == height_) return;
  width_ = width;
  height_ = height;
  composite_cache_.Purge();
}

void CImage::BroadcastSizeChange(const FloatMatrix& transform) {
  for (const auto& extension : extensions_) extension->ImageDidTransform(transform);
  BroadcastMessage(kImageSizeChangedMessage, this);
}
