/*
 * Gathers whatever makes a layer fainter by multiplying one factor after another into a buffer
 * that starts at an even opacity. The order matters in the mode "dissolve": what is multiplied in
 * before the scattering decides how many pixels remain, and what follows only fades those.
 */
#include "imaging/editing/rendering/layer_coverage.h"

#include "imaging/core/image/image.h"
#include "imaging/suites/blend/blend_suite.h"

using Tamarind::ChannelBuffer;
using Tamarind::ImageTile;
using Tamarind::StScratchChannelBuffer;

namespace {

bool IsAllOrNothing(const ChannelBuffer& buffer) { return buffer.IsConstant(0) || buffer.IsConstant(255); }

// Only an alpha of 0 counts: with alphas 0, 1 and 200 a coverage of 90 becomes 0, 90 and 90.
void ClearWhereTransparent(const uint8_t* alpha, uint8_t* coverage, int32_t count) {
  for (int32_t i = 0; i < count; ++i) coverage[i] = alpha[i] == 0 ? 0 : coverage[i];
}

}  // namespace

LayerCoverage::LayerCoverage(const CLayer& layer, const GRect& bounds, uint8_t opacity)
    : StScratchChannelBuffer(bounds), layer_(layer) {
  SetConstant(opacity);
}

void LayerCoverage::LimitToTransparencyOf(ImageTile& content) {
  Multiply(ChannelBuffer(content, Tamarind::kAlphaChannel));
}

void LayerCoverage::LeaveOutTransparentPixelsOf(const ImageTile& tile) {
  if (!tile.HasMask() || IsConstant(0)) return;
  Materialize();
  for (int32_t row = 0; row < tile.GetHeight(); ++row)
    ClearWhereTransparent(tile.GetMask() + row * tile.GetRowBytes(), GetBase() + row * GetRowBytes(), tile.GetWidth());
}

void LayerCoverage::Dissolve() {
  if (layer_.GetBlendMode() != BlendMode::kDissolve || IsAllOrNothing(*this)) return;
  Materialize();
  const GRect& bounds = GetBounds();
  // The corner goes along so that the pattern can follow the place in the image, not the tile.
  BlendSuite::Dissolve8(GetBase(), bounds.top, bounds.left, bounds.Height(), bounds.Width(), GetRowBytes());
}

// Only the layer's own layer mask is scattered with it; the other masks keep their soft edges.
void LayerCoverage::DissolveAndMask(Masks masks) {
  const CLayerSettings& settings = layer_.GetSettings();
  const bool global = masks == Masks::kGlobal;
  // Each mask counts in just one of the two steps, the one that matches its setting; otherwise it
  // would be multiplied in twice.
  const bool with_layer_mask = layer_.HasEnabledLayerMask() && settings.GetLayerMaskAsGlobalMask() == global;
  if (with_layer_mask && !global) LimitToLayerMask();
  Dissolve();
  if (with_layer_mask && global) LimitToLayerMask();
  if (layer_.HasEnabledVectorMask() && settings.GetVectorMaskAsGlobalMask() == global) LimitToVectorMask();
}

void LayerCoverage::LimitToLayerMask() {
  StScratchChannelBuffer mask(GetBounds());
  layer_.GetImage()->ApplyLayerMasks(mask, layer_, false);
  LimitTo(mask);
}

void LayerCoverage::LimitToVectorMask() {
  StScratchChannelBuffer mask(GetBounds());
  // Starts from 255, which hides nothing, so that only the vector mask itself takes coverage away.
  mask.SetConstant(255);
  layer_.ApplyVectorMask(mask);
  LimitTo(mask);
}

void LayerCoverage::LimitTo(ChannelBuffer& mask) {
  // As a factor of all pixels an even grey would be rounded otherwise than in a larger tile that isn't even.
  if (!IsAllOrNothing(mask)) mask.Materialize();
  Multiply(mask);
}

// Must test the same conditions as DissolveAndMask does for Masks::kGlobal, or the painter would
// skip the step that applies such a mask.
bool HasGlobalMask(const CLayer& layer) {
  const CLayerSettings& settings = layer.GetSettings();
  return (layer.HasEnabledLayerMask() && settings.GetLayerMaskAsGlobalMask()) ||
         (layer.HasEnabledVectorMask() && settings.GetVectorMaskAsGlobalMask());
}
