#pragma once

#include "imaging/colors/layers/channel_tables_adjustment.h"

// Maps a range of levels to another, with a gamma: for all channels together, and for each. It reads three versions of
// its record and writes the second; one of a later version changes nothing.
class CLevelsAdjustmentLayer final : public Tamarind::ChannelTablesAdjustmentLayer {
 public:
  CLevelsAdjustmentLayer(const Tamarind::LayerBasics& basics, SReadStream& record);

  std::unique_ptr<CLayer> Clone() const override { return std::make_unique<CLevelsAdjustmentLayer>(*this); }
  Tamarind::AdjustmentKind GetAdjustmentKind() const override { return Tamarind::AdjustmentKind::kLevels; }

 private:
  void ReadVersion1(SReadStream& record);
  void ReadVersion2(SReadStream& record);
  void ReadSets(SReadStream& record, size_t first, int64_t end);  // `end` as it is stored
  void WriteData(SWriteStream& stream) const override;

  LevelsRecordSet sets_{};
};
