/*
 * Paints gradients in two ways. Those laid over the picture are filled straight from their layout,
 * while those that follow a source level are first turned into tables of 256 entries, which
 * FillFromTables looks up for each pixel. Passes copy the tables, so any smoothing must be done
 * before a pass is made. Opacities are either handed to the driver through GetOpacityTable or
 * written into the paint's mask.
 */
#include "imaging/effects/drawing/gradient_passes.h"

#include <algorithm>
#include <numeric>
#include <span>

#include "imaging/effects/drawing/effect_fills.h"

using namespace Tamarind;

namespace {

constexpr int32_t kLevels = 256;
constexpr int32_t kStepsThatNeedNoSmoothing = 128;

bool IsOneColor(const Gradient& gradient) { return gradient.IsSolidColor() && gradient.IsOpaque(); }

template <class Entry>
void ApplyBoxFilter(std::span<Entry> table, int32_t reach) {
  // Averages must come from the old entries, as the table is overwritten on the way. The window is
  // cut at the ends and divided by what remains: with a reach of 4, entry 0 averages 4 entries and
  // entry 100 averages 8, from 96 to 103. A reach of 0 would divide by zero.
  const std::vector<Entry> old(table.begin(), table.end());
  for (int32_t i = 0; i < kLevels; ++i) {
    const int32_t first = std::max(0, i - reach), end = std::min(kLevels, i + reach);
    table[size_t(i)] = Entry(std::accumulate(old.begin() + first, old.begin() + end, 0) / (end - first));
  }
}

}  // namespace

void ApplyGradientFillFXProc::ProcessTile(ChannelBuffer& mask) {
  IsOneColor(paint_.gradient) ? PaintColor(paint_.gradient.GetFirstColor(), mask) : Paint(mask, StGradientFill(paint_));
}

void ExtractGradientFillFXProc::ProcessArrayTile(ImageTile& tile) const {
  IsOneColor(paint_.gradient) ? tile.FillFromColor(paint_.gradient.GetFirstColor())
                              : FillImageTile(paint_.gradient, tile, paint_.layout);
}

GradientTables::GradientTables(const Gradient& gradient, const ColorSpace* space, Options options)
    : gradient_(gradient), keeps_opacities_(options.keep_opacity_table) {
  if (keeps_opacities_ || !gradient.IsOpaqueToTransparentFade(options.reverse)) {
    opacities_ = gradient.GetRamp256(!options.reverse, kAlphaChannel, space);
    // Makes the high byte exact: an 8-bit value v, widened to v * 257, becomes v * 256, so 65535
    // turns into 65280, or 255 after the shift by 8.
    for (uint16_t& opacity : *opacities_) opacity = uint16_t(opacity * (256.0 / 257) + 0.5);
  }
  for (int channel = 0; VariesWithSource() && channel < space->GetChannelCount(); ++channel) {
    for (const uint16_t level : gradient.GetRamp256(!options.reverse, channel, space))
      colors_.push_back(uint8_t(level >> 8));
  }
}

void GradientTables::SmoothGradientTables(int32_t steps) {
  if (steps >= kStepsThatNeedNoSmoothing) return;
  // 10 steps give a reach of 25. With 0 or 1 step it is 256, so that each entry becomes the
  // average of the whole table.
  const int32_t reach = kLevels / std::max(steps, 1);
  if (!gradient_.IsSolidColor() && gradient_.HasManyColorStops()) {
    // Each channel is filtered by itself, or the end of one would bleed into the start of the
    // next.
    for (size_t first = 0; first < colors_.size(); first += kLevels)
      ApplyBoxFilter(std::span(colors_).subspan(first, kLevels), reach);
  }
  if (opacities_ && gradient_.HasManyTransparencyStops()) ApplyBoxFilter<uint16_t>(*opacities_, reach);
}

void GradientTables::FillFromTables(ImageTile& tile, const EffectBuffer<uint8_t>& source) const {
  if (!VariesWithSource()) return tile.FillFromColor(GetSolidColor());
  tile.MapIndexedThroughTables(colors_.data(), source.GetSamples().data(), 8, source.GetWidth());
  // Opacities that weren't kept for the pass are the driver's to apply; writing them here too
  // would count them twice. When they are kept, the constructor has always made the table.
  if (!keeps_opacities_ || !tile.HasMask()) return tile.SetMaskOpaque();
  ForSamples(
      tile.GetHeight(), tile.GetWidth(),
      [&](uint8_t level, uint8_t& opacity) { opacity = uint8_t((*opacities_)[level] >> 8); }, source.GetRows(),
      PlaneRows{tile.GetMask(), tile.GetRowBytes()});
}

void ApplyGradientMappedFXProc::ProcessTileWithSource(ChannelBuffer& mask, const EffectBuffer<uint8_t>& source) {
  Paint(mask, [&](ImageTile& paint) { tables_.FillFromTables(paint, source); });
}

// The mask must be recorded before it is overwritten. Painting at 255 fills the whole tile, so the
// stroke's edge survives only in the band. The recorder has no progress scope, which leaves the
// painting to report the tile once.
void ShapeBurstStrokeFXProc::RecordAndFill(ChannelBuffer& mask) {
  recorder_.ProcessTile(mask);
  mask.SetConstant(255);
}

void ShapeBurstStrokeFXProc::ProcessTile(ChannelBuffer& mask) {
  RecordAndFill(mask);
  ApplyGradientMappedFXProc::ProcessTile(mask);
}

void ShapeBurstStrokeFXProc::ProcessTileWithSource(ChannelBuffer& mask, const EffectBuffer<uint8_t>& source) {
  RecordAndFill(mask);
  ApplyGradientMappedFXProc::ProcessTileWithSource(mask, source);
}

void ExtractGradientMappedFXProc::ProcessTileWithSource(ChannelBuffer& mask, const EffectBuffer<uint8_t>& source) {
  Write(mask, [&](ImageTile& paint) { tables_.FillFromTables(paint, source); });
}
