#include "imaging/colors/layers/simple_adjustments.h"

#include <algorithm>

#include "imaging/colors/layers/record_fields.h"
#include "imaging/pixels/tiles/image_tile.h"

using Tamarind::ImageTile;
using Tamarind::LayerBasics;

namespace {

// 32 levels are those of a display of five bits a channel.
ByteTable BuildPosterizeTable(int32_t levels) {
  ByteTable table;
  for (int32_t i = 0; i < std::ssize(table); ++i)
    table[size_t(i)] = uint8_t(levels == 32 ? (i & 0xF8) | i >> 5 : (i * levels >> 8) * 255 / (levels - 1));
  return table;
}

}  // namespace

void CInvertAdjustmentLayer::ApplyToTile(const ImageTile& source, ImageTile& destination) const {
  destination.InvertFrom(source);
}

CBrightnessContrastAdjustmentLayer::CBrightnessContrastAdjustmentLayer(const LayerBasics& basics, SReadStream& record)
    : C1dLutAdjustmentLayer(basics) {
  Tamarind::ReadShorts(record, brightness_, contrast_, midpoint_);
  first_plane_only_ = record.ReadBoolean();
  table_ = BuildBrightnessContrastTable(brightness_, contrast_, midpoint_);
}

void CBrightnessContrastAdjustmentLayer::ApplyToTile(const ImageTile& source, ImageTile& destination) const {
  destination.ApplyTableToLuminance(source, table_.data(), first_plane_only_);
}

void CBrightnessContrastAdjustmentLayer::WriteData(SWriteStream& stream) const {
  Tamarind::WriteShorts(stream, brightness_, contrast_, midpoint_);
  stream.WriteBoolean(first_plane_only_);
}

CThresholdAdjustmentLayer::CThresholdAdjustmentLayer(const LayerBasics& basics, SReadStream& record)
    : C1dLutAdjustmentLayer(basics), level_(record.ReadShort()) {
  table_ = BuildThresholdTable(level_);
}

void CThresholdAdjustmentLayer::ApplyToTile(const ImageTile& source, ImageTile& destination) const {
  destination.ApplyLuminosityTable(source, table_.data());
}

void CThresholdAdjustmentLayer::WriteData(SWriteStream& stream) const { stream.WriteShort(level_); }

CPosterizeAdjustmentLayer::CPosterizeAdjustmentLayer(const LayerBasics& basics, SReadStream& record)
    : C1dLutAdjustmentLayer(basics), levels_(record.ReadShort()) {
  table_ = BuildPosterizeTable(std::max<int32_t>(levels_, 2));
}

void CPosterizeAdjustmentLayer::ApplyToTile(const ImageTile& source, ImageTile& destination) const {
  destination.ApplyTable(source, table_.data());
}

void CPosterizeAdjustmentLayer::WriteData(SWriteStream& stream) const { stream.WriteShort(levels_); }
