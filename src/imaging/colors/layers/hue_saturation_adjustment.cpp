/*
 * Brings both versions of the record to the same settings and builds from them one of two kinds of
 * tables, for colorizing or for shifting. Tiles are later mapped through these tables alone. For
 * version 1 the original numbers are kept beside the converted ones; their presence tells the
 * layer which kind it is and which version to write.
 */
#include "imaging/colors/layers/hue_saturation_adjustment.h"

#include "imaging/colors/layers/record_fields.h"
#include "imaging/pixels/tiles/image_tile.h"

using Tamarind::AdjustmentKind;
using Tamarind::HueRange;
using Tamarind::HueShift;

namespace {

int16_t FromPercent(int16_t percent, int32_t low, int32_t high) {
  // The range -100 to 100 is stretched over low to high: 50 gives 90 for -180 to 180, and 0 gives
  // 50 for 0 to 100.
  return int16_t(LinearMap(std::clamp<int32_t>(percent, -100, 100), -100, 100, low, high));
}

// Version 1 has fixed ranges, which peak at a primary or secondary hue and end at its neighbours.
std::array<int16_t, 4> GetOldBounds(size_t range) {
  // Range 0 gets 300, 0, 1 and 60, and so runs across the zero of the hue circle; range 5 gets
  // 240, 300, 301 and 0.
  const int peak = 60 * int(range);
  return {int16_t((peak + 300) % 360), int16_t(peak), int16_t(peak + 1), int16_t((peak + 60) % 360)};
}

void ReadShift(SReadStream& record, HueShift& shift) {
  Tamarind::ReadShorts(record, shift.hue, shift.saturation, shift.lightness);
}

void WriteShift(SWriteStream& stream, const HueShift& shift) {
  Tamarind::WriteShorts(stream, shift.hue, shift.saturation, shift.lightness);
}

}  // namespace

CHueSaturationAdjustmentLayer::CHueSaturationAdjustmentLayer(const Tamarind::LayerBasics& basics, SReadStream& record)
    : AdjustmentLayer(basics) {
  const int16_t version = record.ReadShort();
  Tamarind::RequireKnownAdjustment(version == 1 || version == 2);
  Settings& settings = hue_settings_;
  settings.colorize = record.ReadBoolean();
  record.Skip(1);
  version == 1 ? ReadVersion1(record) : ReadVersion2(record);
  // Records count the hue from -180 to 180, so -30 becomes 330. WriteData turns it back.
  if (settings.tint.hue < 0) settings.tint.hue += 360;

  // The variant holds only the tables for this flag. ApplyToTile chooses by the same flag, and
  // std::get would throw if the two disagreed.
  if (settings.colorize) {
    tables_ = GetColorSpace()->BuildColorizeTables(settings.tint);
  } else {
    tables_ = GetColorSpace()->BuildHueSaturationTables(settings.master, settings.ranges);
  }
}

void CHueSaturationAdjustmentLayer::ReadVersion1(SReadStream& record) {
  OldValues old;
  Tamarind::ReadShorts(record, old.tint, old.shifts);
  const auto shift_at = [&old](size_t i, int32_t widest_turn) {
    // The record lists seven hues, then seven saturations, then seven lightnesses, so one shift is
    // gathered across the three rows. Only the hue changes its unit: 50 turns the master by 90
    // degrees but a range by 30.
    return HueShift{FromPercent(old.shifts[0][i], -widest_turn, widest_turn), old.shifts[1][i], old.shifts[2][i]};
  };
  hue_settings_.tint = {FromPercent(old.tint[0], -180, 180), FromPercent(old.tint[1], 0, 100), old.tint[2]};
  hue_settings_.master = shift_at(0, 180);
  for (size_t r = 0; r < hue_settings_.ranges.size(); ++r)
    hue_settings_.ranges[r] = {GetOldBounds(r), shift_at(r + 1, 60)};
  // Scaling rounds and clamps, so the old numbers couldn't be had back from the settings.
  old_values_ = old;
}

void CHueSaturationAdjustmentLayer::ReadVersion2(SReadStream& record) {
  ReadShift(record, hue_settings_.tint);
  ReadShift(record, hue_settings_.master);
  for (HueRange& range : hue_settings_.ranges) {
    Tamarind::ReadShorts(record, range.bounds);
    ReadShift(record, range.shift);
  }
}

AdjustmentKind CHueSaturationAdjustmentLayer::GetAdjustmentKind() const {
  return old_values_ ? AdjustmentKind::kOldHueSaturation : AdjustmentKind::kHueSaturation;
}

void CHueSaturationAdjustmentLayer::ApplyToTile(const Tamarind::ImageTile& source,
                                                Tamarind::ImageTile& destination) const {
  if (hue_settings_.colorize) {
    destination.ApplyLightnessTables(source, std::get<Tamarind::ColorizeTables>(tables_));
  } else {
    destination.ApplyHueSaturation(source, std::get<Tamarind::HueSaturationTables>(tables_));
  }
}

void CHueSaturationAdjustmentLayer::WriteData(SWriteStream& stream) const {
  stream.WriteShort(old_values_ ? 1 : 2);
  stream.WriteBoolean(hue_settings_.colorize);
  stream.WriteByte(0);
  // Ends here for version 1, whose numbers need no conversion.
  if (old_values_) return Tamarind::WriteShorts(stream, old_values_->tint, old_values_->shifts);

  // A copy, so that the settings keep their hue from 0 to 359.
  HueShift tint = hue_settings_.tint;
  if (tint.hue > 180) tint.hue -= 360;
  WriteShift(stream, tint);
  WriteShift(stream, hue_settings_.master);
  for (const HueRange& range : hue_settings_.ranges) {
    Tamarind::WriteShorts(stream, range.bounds);
    WriteShift(stream, range.shift);
  }
}
