// Makes adjustment layers of their records.
#pragma once

#include <memory>

#include "imaging/colors/layers/adjustment_layer.h"

namespace Tamarind {

// `record` holds the data and nothing else. Null for a number that is no kind.
std::unique_ptr<AdjustmentLayer> CreateAdjustmentLayer(AdjustmentKind kind, const LayerBasics& basics,
                                                       SReadStream& record);

class AdjustmentLayerFactory final : public RecordLayerFactory {
 public:
  LayerType GetLayerType() const override { return LayerType::kAdjustment; }

 private:
  bool KnowsKey(uint32_t key) const override { return FindAdjustmentKind(key).has_value(); }
  std::unique_ptr<CLayer> ReadLayer(const LayerBasics& basics, uint32_t key, SReadStream& data) const override;
};

void InitAdjustmentLayer();  // registers the factory

}  // namespace Tamarind
