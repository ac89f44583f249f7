#pragma once

#include "imaging/core/layers/layer.h"
#include "imaging/core/pixels/image_tile_array.h"

namespace Tamarind {

// A layer that holds pixels, with their transparency.
class PixelLayer : public CLayer {
 public:
  // The pixels are shared until one side is written to. A layer without an ID gets one from the image that takes it.
  explicit PixelLayer(const ImageTileArray& pixels, const LayerName& name = {}, LayerID id = kNoLayer);

  std::unique_ptr<CLayer> Clone() const override { return std::make_unique<PixelLayer>(*this); }
  LayerType GetLayerType() const override;
  GRect GetBounds() const override { return pixels_.GetBounds().MovedBy(GetOrigin()); }
  GRect GetContentBounds() const override;
  bool IsEmpty() const override { return pixels_.IsTransparent(pixels_.GetBounds()); }
  bool IsKnownBlank(const GRect& rect) const override;
  bool IsKnownOpaque() const override;
  void GetTile(ImageTile& tile) const override;
  void GetChannelBuffer(ChannelBuffer& buffer, int channel) const override;
  void SetPixelBounds(const GRect& rect) override;
  void ScalePixels(const GRect& to, ResampleMethod method, LProgressScope* progress) override;

  ImageTileArray GetPixels() const;  // in image coordinates; shares the pixels
  void SetPixels(const ImageTileArray& pixels);
  void WritePixels(const ImageTile& tile);

 private:
  ImageTileArray pixels_;  // with alpha; in layer coordinates, to which the settings' origin is added
};

}  // namespace Tamarind
