#include "imaging/core/layers/pixel_layer.h"

#include "imaging/core/pixels/channel_buffer.h"
#include "imaging/core/scaling/resample_channel.h"

namespace Tamarind {

namespace {

// The same pixels with an alpha channel; one that is opaque all over takes no memory.
ImageTileArray WithAlpha(const ImageTileArray& pixels) {
  if (pixels.HasAlpha()) return pixels;
  ImageTileArray result(pixels.GetBounds(), pixels.GetColorSpace(), 255, 255, true);
  for (int channel = 0; channel < pixels.GetColorChannelCount(); ++channel)
    result.SetChannel(pixels.GetChannel(channel), channel);
  return result;
}

}  // namespace

PixelLayer::PixelLayer(const ImageTileArray& pixels, const LayerName& name, LayerID id)
    : CLayer(LayerType::kPixels, pixels.GetColorSpace(), name, id), pixels_(WithAlpha(pixels)) {}

LayerType PixelLayer::GetLayerType() const { return LayerType(GetColorSpace()->GetPixelLayerType()); }

GRect PixelLayer::GetContentBounds() const {
  if (GetSettings().GetTransparencyShapesLayer()) return pixels_.GetContentBounds().MovedBy(GetOrigin());
  return GetImage() ? GetBounds().Intersection(GetImageRect()) : GetBounds();
}

bool PixelLayer::IsKnownBlank(const GRect& rect) const {
  return pixels_.GetChannel(kAlphaChannel).GetKnownValue(rect.MovedBy(GPoint{} - GetOrigin())) == 0;
}

bool PixelLayer::IsKnownOpaque() const {
  return pixels_.GetChannel(kAlphaChannel).GetKnownValue(pixels_.GetBounds()) == 255;
}

void PixelLayer::GetTile(ImageTile& tile) const {
  ImageTile in_layer = tile;
  in_layer.SetOrigin(tile.GetBounds().Origin() - GetOrigin());
  pixels_.ReadTile(in_layer);
}

void PixelLayer::GetChannelBuffer(ChannelBuffer& buffer, int channel) const {
  Channel pixels = pixels_.GetChannel(channel);
  pixels.SetOrigin(GetBounds().Origin());
  pixels.ReadBuffer(buffer, EdgeMode::kDefault, channel == kAlphaChannel ? 0 : 255);
}

ImageTileArray PixelLayer::GetPixels() const {
  ImageTileArray pixels = pixels_;
  pixels.SetOrigin(GetBounds().Origin());
  return pixels;
}

void PixelLayer::SetPixels(const ImageTileArray& pixels) {
  const GRect old_bounds = GetReach();
  pixels_ = WithAlpha(pixels);
  pixels_.SetOrigin(pixels.GetBounds().Origin() - GetOrigin());
  Invalidate(old_bounds.Union(GetReach()), true, true, ChangeReason::kWholeLayer);
}

void PixelLayer::WritePixels(const ImageTile& tile) {
  ImageTile in_layer = tile;
  in_layer.SetOrigin(tile.GetBounds().Origin() - GetOrigin());
  pixels_.WriteTile(in_layer);
  Invalidate(GetSettings().GetEffects().GetBoundsWithEffects(tile.GetBounds()), true, true, ChangeReason::kPixels);
}

void PixelLayer::SetPixelBounds(const GRect& rect) {
  if (rect == GetBounds()) return;
  // A layer always has pixels: one transparent one when nothing is left.
  const GRect bounds = rect.IsEmpty() ? GRect::FromSize(1, 1) : rect.MovedBy(GPoint{} - GetOrigin());
  ImageTileArray resized(bounds, GetColorSpace(), 255, 0, true);
  const GRect kept = pixels_.GetChannel(kAlphaChannel).FindBoundsAbove(bounds.Intersection(pixels_.GetBounds()), 0);
  if (!kept.IsEmpty()) resized.CopyFrom(pixels_, kept, kept.Origin());
  pixels_ = resized;
}

void PixelLayer::ScalePixels(const GRect& to, ResampleMethod method, LProgressScope* progress) {
  ResampleImage(pixels_, pixels_.GetBounds(), to.MovedBy(GPoint{} - GetOrigin()), method, progress);
}

}  // namespace Tamarind
