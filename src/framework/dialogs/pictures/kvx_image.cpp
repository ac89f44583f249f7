/*
 * Ties the dialog manager's images and icons to C++ owners that release them. An image asks once,
 * when it is made, for its pixel address and row length, and later rows are found by arithmetic.
 * An icon is made from an image and asks the manager for its size each time.
 */
#include "framework/dialogs/pictures/kvx_image.h"

#include "framework/dialogs/kvx_suites.h"
#include "framework/dialogs/kvx_values.h"

KVXImage::KVXImage(int32_t width, int32_t height, bool has_alpha)
    : handle_(KVXImages().Create(width, height, has_alpha)),
      bounds_(GRect::FromSize(width, height)),
      has_alpha_(has_alpha) {
  if (!handle_) NanoTrellis::ThrowBadAlloc();
  pixels_ = ThrowIfNull(KVXImages().GetPixels(GetHandle(), &row_bytes_));
}

std::span<NativeQuad> KVXImage::GetRow(int32_t y) const {
  NanoTrellis::Require(0 <= y && y < bounds_.Height());
  // Steps by the manager's row length, which need not be the width times four; the span covers the
  // pixels alone.
  return {reinterpret_cast<NativeQuad*>(pixels_ + size_t(y) * size_t(row_bytes_)), size_t(bounds_.Width())};
}

void KVXImage::Destroyer::operator()(KVXImageHandle image) const {
  // Once the suites are released there is nothing to call, so the handle is just dropped.
  if (AreKVXSuitesAcquired()) KVXImages().Destroy(image);
}

KVXIcon::KVXIcon(const KVXImage& image, int32_t scale) : handle_(KVXImages().MakeIcon(image.GetHandle(), scale)) {
  if (!handle_) NanoTrellis::ThrowBadAlloc();
}

GRect KVXIcon::GetBounds() const {
  const KVXPoint size = KVXImages().GetIconSize(GetHandle());
  return GRect::FromSize(size.x, size.y);
}

void KVXIcon::Destroyer::operator()(KVXIconHandle icon) const {
  if (AreKVXSuitesAcquired()) KVXImages().DestroyIcon(icon);
}
