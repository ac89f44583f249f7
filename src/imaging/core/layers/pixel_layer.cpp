#include "imaging/core/layers/pixel_layer.h"

#include "framework/core/progress_scope.h"
#include "imaging/core/layers/placed_channel.h"
#include "imaging/pixels/scaling/resample_channel.h"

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

PixelLayer& PixelLayer::operator=(const PixelLayer& other) {
  if (this == &other) return *this;
  ChangeLayer(ChangeReason::kWholeLayer, [&] {
    CLayer::operator=(other);
    pixels_ = other.pixels_;
  });
  return *this;
}

LayerType PixelLayer::GetLayerType() const { return LayerType(GetColorSpace()->GetPixelLayerType()); }

GRect PixelLayer::FindContentAbove(uint8_t threshold) const {
  if (GetSettings().GetTransparencyShapesLayer())
    return pixels_.GetChannel(kAlphaChannel).FindBoundsAbove(pixels_.GetBounds(), threshold).MovedBy(GetOrigin());
  return GetImage() ? GetBounds().Intersection(GetImageRect()) : GetBounds();
}

GRect PixelLayer::GetContentBounds() const { return FindContentAbove(0); }

GRect PixelLayer::GetTightContentBounds() const { return FindContentAbove(127); }

bool PixelLayer::IsKnownBlank(const GRect& rect) const {
  return pixels_.GetChannel(kAlphaChannel).GetKnownValue(ToLayer(rect)) == 0;
}

bool PixelLayer::IsKnownOpaque() const {
  return pixels_.GetChannel(kAlphaChannel).GetKnownValue(pixels_.GetBounds()) == 255;
}

void PixelLayer::GetTileWithEdgeMode(ImageTile& tile, EdgeMode edge) const {
  ImageTile in_layer = tile;
  in_layer.SetOrigin(tile.GetBounds().Origin() - GetOrigin());
  pixels_.ReadTile(in_layer, edge);
}

void PixelLayer::GetChannelBuffer(ChannelBuffer& buffer, int channel) const {
  MovedBy(pixels_.GetChannel(channel), GetOrigin())
      .ReadBuffer(buffer, EdgeMode::kDefault, channel == kAlphaChannel ? 0 : 255);
}

void PixelLayer::ReadRawPixels(const GRect& rect, uint8_t* destination, ptrdiff_t row_bytes, ptrdiff_t column_bytes,
                               int channel, EdgeMode edge, uint8_t default_value) const {
  pixels_.GetChannel(channel).ReadPixels(ToLayer(rect), destination, row_bytes, column_bytes, edge, default_value);
}

ImageTileArray PixelLayer::Rasterize(LProgressScope* progress) const {
  if (progress) progress->SetProgress(1);
  return GetPixels();
}

ImageTileArray PixelLayer::GetPixels() const {
  ImageTileArray pixels = pixels_;
  pixels.SetOrigin(GetBounds().Origin());
  return pixels;
}

void PixelLayer::SetPixels(const ImageTileArray& pixels) {
  NanoTrellis::Require(pixels.GetColorSpace() == GetColorSpace());
  ChangeLayer(ChangeReason::kWholeLayer, [&] {
    pixels_ = WithAlpha(pixels);
    pixels_.SetOrigin(pixels.GetBounds().Origin() - GetOrigin());
  });
}

void PixelLayer::WritePixels(const ImageTile& tile) {
  ImageTile in_layer = tile;
  in_layer.SetOrigin(tile.GetBounds().Origin() - GetOrigin());
  pixels_.WriteTile(in_layer);
  InvalidatePixels(tile.GetBounds(), ChangeReason::kPixels);
}

void PixelLayer::WriteChannelBuffer(ChannelBuffer& buffer, int channel) {
  NanoTrellis::Require(channel >= kAlphaChannel && channel < pixels_.GetColorChannelCount());
  WriteBufferAt(pixels_.GetChannel(channel), GetOrigin(), buffer);
  InvalidatePixels(buffer.GetBounds(), ChangeReason::kPixels);
}

void PixelLayer::WriteRawPixels(const GRect& rect, const uint8_t* source, ptrdiff_t row_bytes, ptrdiff_t column_bytes,
                                int channel) {
  pixels_.GetChannel(channel).WritePixels(ToLayer(rect), source, row_bytes, column_bytes);
}

void PixelLayer::SetChannelBuffer(ChannelBuffer& buffer, int channel, ChannelValues values) {
  if (channel == kLayerMaskChannel) {
    WriteLayerMask(buffer);
  } else if (channel == kAlphaChannel) {
    WriteChannelBuffer(buffer, channel);
  } else if (values == ChannelValues::kGray && GetLayerType() == LayerType::kRGB) {
    for (int color = 0; color < pixels_.GetColorChannelCount(); ++color) WriteChannelBuffer(buffer, color);
  } else if (values != ChannelValues::kIndexes) {
    WriteChannelBuffer(buffer, channel);
  }
}

void PixelLayer::SetPixelBounds(const GRect& rect) {
  if (rect == GetBounds()) return;
  const GRect bounds = ToLayer(rect);
  // A layer always has pixels: one transparent one when nothing is left.
  ImageTileArray resized(bounds.IsEmpty() ? GRect::FromSize(1, 1) : bounds, GetColorSpace(), 255, 0, true);
  const GRect kept = pixels_.GetChannel(kAlphaChannel).FindBoundsAbove(bounds.Intersection(pixels_.GetBounds()), 0);
  if (!kept.IsEmpty()) resized.CopyFrom(pixels_, kept, kept.Origin());
  pixels_ = resized;
}

void PixelLayer::ScalePixels(const GRect& to, ResampleMethod method, LProgressScope* progress) {
  ResampleImage(pixels_, pixels_.GetBounds(), ToLayer(to), method, progress);
}

// Content bounds would end at the image for a layer that isn't shaped by its transparency, and pixels be lost.
void PixelLayer::ExpandToImage() {
  NanoTrellis::Require(GetImage() != nullptr);
  SetPixelBounds(GetExpandedRect(pixels_.GetContentBounds().MovedBy(GetOrigin())));
}

void PixelLayer::TrimToContent() {
  SetPixelBounds(GetContentBounds().Union(pixels_.GetContentBounds().MovedBy(GetOrigin())));
}

GPoint PixelLayer::RebasePixels() {
  pixels_.SetOrigin(GetBounds().Origin());
  return CLayer::RebasePixels();
}

}  // namespace Tamarind
