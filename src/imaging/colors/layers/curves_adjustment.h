#pragma once

#include <map>

#include "imaging/colors/layers/channel_tables_adjustment.h"
#include "imaging/core/styles/contour_curve.h"

// Maps levels along curves: entry 0 is for all channels together, and one for each channel follows. A record gives them
// all either by a few points or level by level, as maps; it is written back in the form that it had.
class CCurvesAdjustmentLayer final : public Tamarind::ChannelTablesAdjustmentLayer {
 public:
  CCurvesAdjustmentLayer(const Tamarind::LayerBasics& basics, SReadStream& record);

  std::unique_ptr<CLayer> Clone() const override { return std::make_unique<CCurvesAdjustmentLayer>(*this); }
  Tamarind::AdjustmentKind GetAdjustmentKind() const override { return Tamarind::AdjustmentKind::kCurves; }

  bool IsMapForm() const { return map_form_; }
  const ByteTable& GetMap(size_t index) const;
  ContourCurve GetCurve(size_t index) const;  // of a map, nine points on it

 private:
  struct Entry {
    ByteTable map;
    ContourCurve curve;
  };

  int GetIndexedVersion() const { return map_form_ ? 3 : 4; }
  void ReadPart(SReadStream& record);
  void ReadEntry(SReadStream& record, size_t index);
  void WriteEntry(SWriteStream& stream, const Entry& entry) const;
  void WriteData(SWriteStream& stream) const override;

  bool map_form_;
  std::map<size_t, Entry> entries_;  // those that aren't the diagonal
};
