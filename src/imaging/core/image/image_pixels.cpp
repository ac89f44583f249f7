// The composite of an image.
#include "foundation/exceptions.h"
#include "framework/core/progress_scope.h"
#include "imaging/core/image/compositor.h"
#include "imaging/core/image/image.h"

using Tamarind::Channel;
using Tamarind::ChannelBuffer;
using Tamarind::ImageTile;
using Tamarind::ImageTileArray;
using Tamarind::LayerCompositeSource;

// With null, the methods below go back to `composite_cache_`. Invalidate keeps that cache informed
// even while a compositor is set, so it doesn't hold outdated areas when it is used again.
void CImage::SetCompositor(std::shared_ptr<Tamarind::Compositor> compositor) { compositor_ = std::move(compositor); }

void CImage::CompositeTile(ImageTile& tile) const {
  if (compositor_) return compositor_->CompositeTile(*this, tile);
  composite_cache_.GetCompositeTile(LayerCompositeSource(*this), tile);
}

void CImage::CompositeChannel(ChannelBuffer& buffer, int channel) const {
  if (compositor_) return compositor_->CompositeChannel(*this, buffer, channel);
  composite_cache_.GetCompositeBuffer(LayerCompositeSource(*this), buffer, channel);
}

// Draws the layer stack directly, past both the compositor and the cache. The other calls here may
// answer from either.
void CImage::RenderCompositeTile(ImageTile& tile) const { GetLayerRenderer().RenderTile(GetLayerStack(), tile); }

ImageTileArray CImage::GetCompositeArea(const GRect& area, LProgressScope* progress) const {
  if (!compositor_) return composite_cache_.GetCompositeArea(LayerCompositeSource(*this), area, progress);
  ImageTileArray pixels(area, color_space_, 255, 0, true);
  // Each tile goes through CompositeTile, which hands it to `compositor_`, because this point is
  // reached only when there is one.
  Tamarind::FillTiles(
      pixels, area, [this](ImageTile& tile) { CompositeTile(tile); }, progress);
  return pixels;
}

bool CImage::IsSingleSimpleLayer() const { return GetLayerRenderer().IsSingleSimpleLayer(GetLayerStack()); }

// Composites the whole image to get one channel, so GetFlattenedChannels is cheaper for several.
// In a color space of three channels, 2 is the last color channel that passes the check and 3
// fails it.
Channel CImage::GetFlattenedChannel(int channel, LProgressScope* progress) const {
  NanoTrellis::Require(channel >= Tamarind::kAlphaChannel && channel < color_space_->GetChannelCount());
  return GetCompositeArea(GetBounds(), progress).GetChannel(channel);
}

// One composite serves all the channels. The color channels come first in their own order and
// transparency is last, so with three color channels it stands at index 3.
std::vector<Channel> CImage::GetFlattenedChannels(bool with_transparency, LProgressScope* progress) const {
  const ImageTileArray pixels = GetCompositeArea(GetBounds(), progress);
  std::vector<Channel> channels;
  for (int channel = 0; channel < pixels.GetColorChannelCount(); ++channel)
    channels.push_back(pixels.GetChannel(channel));
  if (with_transparency) channels.push_back(pixels.GetChannel(Tamarind::kAlphaChannel));
  return channels;
}

void CImage::CacheComposite(const GRect& area, LProgressScope* progress) {
  if (compositor_) return compositor_->CacheComposite(*this, area, progress);
  composite_cache_.Fill(LayerCompositeSource(*this), area, progress);
}

// Without a compositor the cache does both steps itself. Otherwise the compositor is first asked
// to cache the whole image, with 0.9 of the progress set aside for that, and the tiles are then
// collected from it by GetCompositeArea.
ImageTileArray CImage::GetComposite(LProgressScope* progress) {
  if (!compositor_) return composite_cache_.GetComposite(LayerCompositeSource(*this), progress);
  LProgressScope caching(progress, 0.9);
  CacheComposite(GetBounds(), &caching);
  LProgressScope joining(progress);
  return GetCompositeArea(GetBounds(), &joining);
}

void CImage::CompositeScaledTile(ImageTile& tile, double scale, LProgressScope* progress) {
  if (compositor_) return compositor_->CompositeScaledTile(*this, tile, scale, progress);
  composite_cache_.GetScaledCompositeTile(LayerCompositeSource(*this), tile, scale, progress);
}
