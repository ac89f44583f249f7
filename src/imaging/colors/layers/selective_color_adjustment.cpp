#include "imaging/colors/layers/selective_color_adjustment.h"

#include "foundation/rounding.h"
#include "imaging/colors/layers/record_fields.h"
#include "imaging/pixels/colors/rgb_color_space.h"
#include "imaging/pixels/tiles/image_tile.h"
#include "imaging/suites/sample_math.h"

namespace {

using Inks = CSelectiveColorAdjustmentLayer::Inks;

constexpr int16_t kVersion = 1;
constexpr size_t kBlack = 3;

// RGB has no channel for black: there it is more of all three.
Inks FoldBlack(Inks inks) {
  for (size_t i = 0; i < kBlack; ++i)
    inks[i] = Saturate<int16_t>(RoundToLong((inks[i] + 100) * double(inks[kBlack] + 100) / 100) - 100);
  return inks;
}

// Channels hold light, so more ink lowers them. Both kinds of table are straight, and level off at the ends.
ByteTable BuildInkTable(int32_t percent, bool relative) {
  ByteTable table = IdentityTable;
  if (percent > 0) {
    const int32_t whole = 100 + percent;
    const int32_t black_until =
        relative ? 255 - Clamp8((whole / 2 + 25500) / whole) : Clamp8((255 * percent + 50) / 100);
    FillByteRange(table, 0, black_until - 1, 0);
    LinearRamp(table, black_until, 255, 0, relative ? 255 : 255 - black_until);
  } else if (percent < 0) {
    const int32_t lift = relative ? 255 - Clamp8((255 * percent + 25550) / 100) : Clamp8((50 - 255 * percent) / 100);
    table.fill(255);
    LinearRamp(table, 0, relative ? 255 : 255 - lift, lift, 255);
  }
  return table;
}

}  // namespace

CSelectiveColorAdjustmentLayer::CSelectiveColorAdjustmentLayer(const Tamarind::LayerBasics& basics, SReadStream& record)
    : AdjustmentLayer(basics) {
  Tamarind::RequireKnownAdjustment(record.ReadShort() == kVersion);
  Inks unused;
  Tamarind::ReadShorts(record, method_, unused, ranges_);
  BuildTables();
}

void CSelectiveColorAdjustmentLayer::BuildTables() {
  const bool lacks_black = GetColorSpace() == Tamarind::RGBColorSpace::Instance();
  auto table = tables_.curves.begin();
  for (const Inks& inks : ranges_)
    for (int16_t percent : lacks_black ? FoldBlack(inks) : inks) *table++ = BuildInkTable(percent, method_ == 0);
}

void CSelectiveColorAdjustmentLayer::ApplyToTile(const Tamarind::ImageTile& source,
                                                 Tamarind::ImageTile& destination) const {
  destination.ApplySelectiveColor(source, tables_);
}

void CSelectiveColorAdjustmentLayer::WriteData(SWriteStream& stream) const {
  Tamarind::WriteShorts(stream, kVersion, method_, Inks{}, ranges_);
}
