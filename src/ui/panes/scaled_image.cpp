#include "ui/panes/scaled_image.h"

#include <array>
#include <utility>

#include "foundation/exceptions.h"
#include "imaging/pixels/tiles/scaled_tile.h"
#include "imaging/pixels/tiles/scratch_tile.h"
#include "ui/panes/pane_view.h"

using Tamarind::ImageTileArray;

namespace {

// The strips of `whole` above, below and beside a part of it.
std::array<GRect, 4> GetStripsAround(const GRect& part, const GRect& whole) {
  if (part.IsEmpty()) return {whole};
  return {{{whole.left, whole.top, whole.right, part.top},
           {whole.left, part.bottom, whole.right, whole.bottom},
           {whole.left, part.top, part.left, part.bottom},
           {part.right, part.top, whole.right, part.bottom}}};
}

}  // namespace

void ScaledImage::SetImage(std::optional<ImageTileArray> image) {
  image_ = std::move(image);
  kept_zoom_ = 0;
}

GRect ScaledImage::GetBounds(double zoom) const { return image_ ? ScaleRect(image_->GetBounds(), zoom) : GRect{}; }

ConstQuadPixels ScaledImage::GetPart(const GRect& part, double zoom) {
  if (!image_) NanoTrellis::ThrowNullPointerException();
  const GRect wanted = part.Intersection(GetBounds(zoom));
  if (wanted.IsEmpty()) return {};
  const QuadPixels known = zoom == kept_zoom_ ? GetQuadPixels(kept_).Clipped(wanted) : QuadPixels{};
  if (known.bounds == wanted) return known;

  spare_.Reuse(wanted);
  CopyQuadRect(known, GetQuadPixels(spare_));
  for (const GRect& strip : GetStripsAround(known.bounds, wanted)) Scale(GetQuadPixels(spare_).Clipped(strip), zoom);
  std::swap(kept_, spare_);
  kept_zoom_ = zoom;
  return GetQuadPixels(kept_);
}

std::optional<NativeQuad> ScaledImage::GetPixel(GPoint point, double zoom) const {
  if (!GetBounds(zoom).Contains(point)) return std::nullopt;
  if (zoom == kept_zoom_ && kept_.GetBounds().Contains(point)) return kept_.At(point);
  NativeQuad pixel;
  Scale(QuadPixels::Packed(GRect::FromSize(1, 1).MovedBy(point), &pixel), zoom);
  return pixel;
}

void ScaledImage::Scale(const QuadPixels& pixels, double zoom) const {
  if (pixels.bounds.IsEmpty()) return;
  if (zoom == 1) return image_->ReadInterleaved(pixels.bounds, pixels.base, pixels.row_bytes);
  Tamarind::StScratchImageTile tile(pixels.bounds, image_->GetColorSpace(), image_->HasAlpha());
  FillScaled(tile, zoom, *image_);
  tile.CopyNativeQuadTo(pixels.base, pixels.row_bytes);
}
