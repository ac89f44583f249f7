// Dividers, adjustments and fills have no pixels to store. One record says all about them: a signature, a key, the
// length of the data, and the data.
#pragma once

#include <cstdint>
#include <memory>

#include "imaging/core/layers/layer.h"
#include "imaging/core/layers/layer_factory.h"

namespace Tamarind {

// What every layer is made with.
struct LayerBasics {
  const ColorSpace* color_space;
  LayerName name{};
  LayerID id = kNoLayer;
};

// Unless a kind says otherwise, it spans its image, has no pixels, and reads as opaque white.
class RecordLayer : public CLayer {
 public:
  GRect GetBounds() const override { return GetImageRect(); }
  GRect GetContentBounds() const override { return GetBounds(); }
  bool HasPixels() const override { return false; }
  void GetTile(ImageTile& tile) const override;
  void GetChannelBuffer(ChannelBuffer& buffer, int channel) const override;

  bool HasAdditionalInfo() const final { return true; }
  uint32_t AdditionalInfoKey() const override = 0;
  uint32_t AdditionalInfoLength() const final;
  void WriteAdditionalInfo(SWriteStream& stream) const final;

 protected:
  RecordLayer(LayerType type, const LayerBasics& basics) : CLayer(type, basics.color_space, basics.name, basics.id) {}

  virtual void WriteRecordData(SWriteStream& stream) const = 0;
};

// Hands its kind a stream over the data alone, so that a damaged record can't be read on into its neighbours.
class RecordLayerFactory : public LayerFactory {
 public:
  bool Accepts(uint32_t signature, uint32_t key) const final;
  std::unique_ptr<CLayer> CreateLayer(const CImage& image, const LayerKindRecord& record, SReadStream& stream,
                                      LayerID id) const final;

 private:
  virtual bool KnowsKey(uint32_t key) const = 0;
  virtual std::unique_ptr<CLayer> ReadLayer(const LayerBasics& basics, uint32_t key, SReadStream& data) const = 0;
};

}  // namespace Tamarind
