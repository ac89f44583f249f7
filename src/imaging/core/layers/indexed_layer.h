#pragma once

#include <array>
#include <vector>

#include "foundation/values/native_quad.h"
#include "imaging/core/layers/layer.h"

namespace Tamarind {

// A layer whose pixels are entries of a palette: the pictures that are written as GIF, PNG-8 and WBMP travel in one.
// Seen from outside it is a layer of RGB pixels with transparency.
class IndexedLayer : public CLayer {
 public:
  using Palette = std::vector<NativeQuad>;  // up to 256 colours; an index without a colour is transparent

  // The indexes are in image coordinates, and shared until one side is written to.
  IndexedLayer(const Channel& indexes, Palette palette, const LayerName& name = {}, LayerID id = kNoLayer);
  IndexedLayer(const IndexedLayer& other) = default;
  IndexedLayer& operator=(const IndexedLayer& other);

  std::unique_ptr<CLayer> Clone() const override { return std::make_unique<IndexedLayer>(*this); }
  LayerType GetLayerType() const override { return LayerType::kIndexed; }
  GRect GetBounds() const override { return indexes_.GetBounds().MovedBy(GetOrigin()); }
  GRect GetContentBounds() const override { return GetBounds(); }
  void GetTile(ImageTile& tile) const override;
  void GetChannelBuffer(ChannelBuffer& buffer, int channel) const override;
  // Takes nothing but indexes.
  void SetChannelBuffer(ChannelBuffer& buffer, int channel, ChannelValues values = ChannelValues::kOfChannel) override;
  void SetPixelBounds(const GRect& rect) override;  // what is new gets index 0
  void ScalePixels(const GRect& to, ResampleMethod method, LProgressScope* progress) override;  // invents no colours
  void ExpandToImage() override;
  GPoint RebasePixels() override;

  Channel GetIndexChannel() const;  // in image coordinates
  const Palette& GetPalette() const { return palette_; }
  void SetIndexChannel(const Channel& indexes);
  void SetPalette(Palette palette);
  void TakeIndexChannel(const IndexedLayer& other) { indexes_ = other.indexes_; }  // without a report

  // What lies outside the layer's bounds is ignored.
  void WriteIndexBuffer(ChannelBuffer& buffer);
  void FillIndexRect(const GRect& rect, uint8_t index);

 private:
  std::array<uint8_t, 256> MakeTable(int channel) const;  // what each index means for a colour channel or the alpha

  Channel indexes_;  // in layer coordinates
  Palette palette_;
};

}  // namespace Tamarind
