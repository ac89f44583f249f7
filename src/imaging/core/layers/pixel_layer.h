#pragma once

#include "imaging/core/layers/layer.h"
#include "imaging/core/pixels/image_tile_array.h"

class LProgressScope;

namespace Tamarind {

// A layer that holds pixels with their transparency.
class PixelLayer : public CLayer {
 public:
  // `pixels` are in image coordinates. The array is shared until one side is written to.
  PixelLayer(CImage* image, const ImageTileArray& pixels, const LayerName& name, LayerID id, bool visible = true,
             BlendMode mode = BlendMode::kNormal, uint8_t opacity = 255);
  PixelLayer(const PixelLayer&) = default;

  std::unique_ptr<CLayer> Clone() const override { return std::make_unique<PixelLayer>(*this); }
  LayerType GetLayerType() const override;
  GRect GetBounds() const override { return pixels_.GetBounds().MovedBy(GetOrigin()); }
  GRect GetContentBounds(bool tight) const override;
  bool IsEmpty() const override { return pixels_.IsTransparent(pixels_.GetBounds()); }
  void GetTile(ImageTile& tile) const override;
  void GetChannelBuffer(ChannelBuffer& buffer, int channel) const override;
  void ExpandToImage() override;
  void TrimToContent() override;

  ImageTileArray GetPixels() const;  // in image coordinates; shares the pixels
  void SetPixels(const ImageTileArray& pixels);
  void WritePixels(const ImageTile& tile);
  void WriteChannelBuffer(ChannelBuffer& buffer, int channel);
  // Crops or extends the layer, transparent where it is new. Reports nothing.
  void SetPixelBounds(const GRect& rect);

 private:
  ImageTileArray pixels_;  // in layer coordinates: the settings' origin is added
};

}  // namespace Tamarind
