// The composite of an image.
#include "foundation/exceptions.h"
#include "imaging/core/image/image.h"

using Tamarind::Channel;
using Tamarind::ChannelBuffer;
using Tamarind::ImageTile;
using Tamarind::ImageTileArray;
using Tamarind::LayerCompositeSource;

namespace {

const LayerRenderer* layer_renderer = nullptr;  // set at start-up

}  // namespace

void SetLayerRenderer(const LayerRenderer* renderer) { layer_renderer = renderer; }

const LayerRenderer& GetLayerRenderer() {
  NanoTrellis::Require(layer_renderer != nullptr);
  return *layer_renderer;
}

void CImage::CompositeTile(ImageTile& tile) const {
  composite_cache_.GetCompositeTile(LayerCompositeSource(*this), tile);
}

void CImage::CompositeChannel(ChannelBuffer& buffer, int channel) const {
  composite_cache_.GetCompositeBuffer(LayerCompositeSource(*this), buffer, channel);
}

void CImage::RenderCompositeTile(ImageTile& tile) const { GetLayerRenderer().RenderTile(GetLayerStack(), tile); }

ImageTileArray CImage::GetCompositeArea(const GRect& area, LProgressScope* progress) const {
  ImageTileArray pixels(area, color_space_, 255, 0, true);
  Tamarind::FillTiles(
      pixels, area, [this](ImageTile& tile) { CompositeTile(tile); }, progress);
  return pixels;
}

Channel CImage::GetFlattenedChannel(int channel, LProgressScope* progress) const {
  NanoTrellis::Require(channel >= Tamarind::kAlphaChannel && channel < color_space_->GetChannelCount());
  return GetCompositeArea(GetBounds(), progress).GetChannel(channel);
}

std::vector<Channel> CImage::GetFlattenedChannels(bool with_transparency, LProgressScope* progress) const {
  const ImageTileArray pixels = GetCompositeArea(GetBounds(), progress);
  std::vector<Channel> channels;
  for (int channel = 0; channel < pixels.GetColorChannelCount(); ++channel)
    channels.push_back(pixels.GetChannel(channel));
  if (with_transparency) channels.push_back(pixels.GetChannel(Tamarind::kAlphaChannel));
  return channels;
}

void CImage::CacheComposite(const GRect& area, LProgressScope* progress) {
  composite_cache_.Fill(LayerCompositeSource(*this), area, progress);
}

ImageTileArray CImage::GetComposite(LProgressScope* progress) {
  return composite_cache_.GetComposite(LayerCompositeSource(*this), progress);
}

void CImage::CompositeScaledTile(ImageTile& tile, double scale, LProgressScope* progress) {
  composite_cache_.GetScaledCompositeTile(LayerCompositeSource(*this), tile, scale, progress);
}
