// Makes the layers that a file describes by a block of settings instead of pixels: adjustments, fills and dividers.
#pragma once

#include <cstdint>
#include <memory>
#include <optional>

#include "imaging/core/image_ids.h"
#include "imaging/core/layers/layer_type.h"

class CImage;
class CLayer;
class SReadStream;

namespace Tamarind {

// What a factory needs of a layer's record: the block that tells its kind, which lies in the file's stream.
struct LayerKindRecord {
  uint32_t key = 0;
  uint64_t data_offset = 0;
  uint32_t data_length = 0;
  uint8_t mask_default_color = 255;
};

class LayerFactory {
 public:
  virtual ~LayerFactory() = default;

  virtual LayerType GetLayerType() const = 0;
  virtual bool Accepts(uint32_t signature, uint32_t key) const = 0;
  // A layer fit for the image, which it doesn't belong to yet. The stream ends up where it was.
  virtual std::unique_ptr<CLayer> CreateLayer(const CImage& image, const LayerKindRecord& record, SReadStream& stream,
                                              LayerID id) const = 0;
};

// A factory stays the caller's, and replaces the one that was there for its type.
void RegisterLayerFactory(const LayerFactory& factory);
void UnregisterLayerFactory(const LayerFactory& factory);
bool IsLayerTypeRegistered(LayerType type);

// The lowest type whose factory accepts such a block.
std::optional<LayerType> FindLayerTypeForRecord(uint32_t signature, uint32_t key);
// The type must be registered.
std::unique_ptr<CLayer> CreateLayerOfType(LayerType type, const CImage& image, const LayerKindRecord& record,
                                          SReadStream& stream, LayerID id);

}  // namespace Tamarind
