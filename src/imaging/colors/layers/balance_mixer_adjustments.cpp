/*
 * Reads the colour balance and channel mixer records, turns them into tables or weights in the
 * constructor, and applies these to tiles. The values as read are kept beside the tables, because
 * WriteData() writes the record from them. Reading and writing must use the same order of fields.
 */
#include "imaging/colors/layers/balance_mixer_adjustments.h"

#include <algorithm>

#include "imaging/colors/layers/record_fields.h"
#include "imaging/pixels/tiles/image_tile.h"

using Tamarind::ImageTile;
using Tamarind::LayerBasics;

namespace {

constexpr int16_t kMixerVersion = 1;

}  // namespace

CColorBalanceAdjustmentLayer::CColorBalanceAdjustmentLayer(const LayerBasics& basics, SReadStream& record)
    : AdjustmentLayer(basics) {
  Tamarind::ReadShorts(record, values_.ranges);
  preserve_luminosity_ = record.ReadBoolean();
  tables_ = GetColorSpace()->BuildColorBalanceTables(preserve_luminosity_, values_);
}

void CColorBalanceAdjustmentLayer::ApplyToTile(const ImageTile& source, ImageTile& destination) const {
  destination.ApplyBalanceTables(source, tables_);
}

void CColorBalanceAdjustmentLayer::WriteData(SWriteStream& stream) const {
  Tamarind::WriteShorts(stream, values_.ranges);
  stream.WriteBoolean(preserve_luminosity_);
}

CChannelMixerAdjustmentLayer::CChannelMixerAdjustmentLayer(const LayerBasics& basics, SReadStream& record)
    : AdjustmentLayer(basics) {
  Tamarind::RequireKnownAdjustment(record.ReadShort() == kMixerVersion);
  // Any number but 0 counts as set, and WriteData() writes it back as 1.
  monochrome_ = record.ReadShort() != 0;
  Tamarind::ReadShorts(record, rows_);
  if (monochrome_) {
    // Only the first row makes the grey, but all four were read, so that writing gives the others
    // back.
    weights_ = GetColorSpace()->BuildMonochromeMixer(rows_[0]);
  } else {
    // Without the grey result the weights come from the percentages alone and the colour space is
    // not asked.
    std::ranges::transform(rows_, weights_.rows.begin(), Tamarind::PercentagesToWeights);
  }
}

void CChannelMixerAdjustmentLayer::ApplyToTile(const ImageTile& source, ImageTile& destination) const {
  destination.ApplyMixer(source, weights_);
}

void CChannelMixerAdjustmentLayer::WriteData(SWriteStream& stream) const {
  Tamarind::WriteShorts(stream, kMixerVersion, int16_t{monochrome_}, rows_);
}
