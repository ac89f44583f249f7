#pragma once

#include <algorithm>
#include <array>

#include "imaging/colors/layers/adjustment_layer.h"
#include "imaging/pixels/adjustments/tone_tables.h"
#include "imaging/pixels/tiles/image_tile.h"

namespace Tamarind {

// What levels and curves have in common: a table for each channel, and a record whose first part is kept to what old
// readers know, with the rest behind a marker.
class ChannelTablesAdjustmentLayer : public AdjustmentLayer {
 public:
  void ApplyToTile(const ImageTile& source, ImageTile& destination) const override {
    destination.ApplyTables(source, tables_.data());
  }

 protected:
  static constexpr size_t kFirstPartCount = 29;

  using AdjustmentLayer::AdjustmentLayer;

  // The first of them is the composite, which the builders have folded into the others.
  void SetTables(const ToneTableSet& tables) {
    auto next = tables_.begin();
    for (size_t c = 1; c <= ImageTile::kMaxChannels; ++c) next = std::copy(tables[c].begin(), tables[c].end(), next);
  }

 private:
  std::array<uint8_t, ImageTile::kMaxChannels * sizeof(ByteTable)> tables_{};
};

}  // namespace Tamarind
