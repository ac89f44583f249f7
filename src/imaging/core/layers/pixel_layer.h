#pragma once

#include "imaging/core/layers/layer.h"
#include "imaging/pixels/tiles/image_tile_array.h"

namespace Tamarind {

// A layer that holds pixels, with their transparency.
class PixelLayer : public CLayer {
 public:
  // The pixels are shared until one side is written to. A layer without an ID gets one from the image that takes it.
  explicit PixelLayer(const ImageTileArray& pixels, const LayerName& name = {}, LayerID id = kNoLayer);
  PixelLayer(const PixelLayer& other) = default;
  PixelLayer& operator=(const PixelLayer& other);

  std::unique_ptr<CLayer> Clone() const override { return std::make_unique<PixelLayer>(*this); }
  LayerType GetLayerType() const override;
  GRect GetBounds() const override { return pixels_.GetBounds().MovedBy(GetOrigin()); }
  GRect GetContentBounds() const override;
  GRect GetTightContentBounds() const override;
  bool IsEmpty() const override { return pixels_.IsTransparent(pixels_.GetBounds()); }
  bool IsKnownBlank(const GRect& rect) const override;
  bool IsKnownOpaque() const override;
  void GetTile(ImageTile& tile) const override { GetTileWithEdgeMode(tile, EdgeMode::kDefault); }
  void GetChannelBuffer(ChannelBuffer& buffer, int channel) const override;
  ImageTileArray Rasterize(LProgressScope* progress = nullptr) const override;
  // Grey values go into all three colours of an RGB layer.
  void SetChannelBuffer(ChannelBuffer& buffer, int channel, ChannelValues values = ChannelValues::kOfChannel) override;
  void SetPixelBounds(const GRect& rect) override;
  void ScalePixels(const GRect& to, ResampleMethod method, LProgressScope* progress) override;
  void ExpandToImage() override;  // fails when that would be too large
  void TrimToContent() override;
  GPoint RebasePixels() override;

  ImageTileArray GetPixels() const;              // in image coordinates; shares the pixels
  void SetPixels(const ImageTileArray& pixels);  // which have the layer's colour space
  void GetTileWithEdgeMode(ImageTile& tile, EdgeMode edge) const;
  void ReadRawPixels(const GRect& rect, uint8_t* destination, ptrdiff_t row_bytes, ptrdiff_t column_bytes, int channel,
                     EdgeMode edge, uint8_t default_value = 0) const;

  // What lies outside the layer's bounds is ignored.
  void WritePixels(const ImageTile& tile);
  void WriteChannelBuffer(ChannelBuffer& buffer, int channel);
  void WriteRawPixels(const GRect& rect, const uint8_t* source, ptrdiff_t row_bytes, ptrdiff_t column_bytes,
                      int channel);  // without a report

 private:
  GRect ToLayer(const GRect& rect) const { return rect.MovedBy(GPoint{} - GetOrigin()); }
  GRect FindContentAbove(uint8_t threshold) const;

  ImageTileArray pixels_;  // with alpha; in layer coordinates, to which the settings' origin is added
};

}  // namespace Tamarind
