#include "imaging/editing/layer_editor.h"

#include "foundation/exceptions.h"
#include "foundation/rounding.h"
#include "framework/core/progress_scope.h"
#include "imaging/core/image/image.h"
#include "imaging/core/layers/extension_slot.h"
#include "imaging/core/layers/indexed_layer.h"
#include "imaging/core/layers/pixel_layer.h"
#include "imaging/effects/combine_channels.h"
#include "imaging/pixels/scaling/rotate_channel.h"
#include "imaging/pixels/shapes/vector_mask_transform.h"
#include "imaging/suites/blend/blend_suite.h"

namespace Tamarind {

namespace {

constexpr int32_t kNearest = 0;

bool VectorMaskFollowsSettings(const CLayer& layer, const CLayerSettings& settings) {
  return layer.HasVectorMask() && (layer.IsVectorMaskTarget() || settings.GetVectorMaskLinked());
}

// A turned layer has soft edges. Its mask must not change to the colour outside it just there: what it hides would show
// as a line. So the mask goes on as it ends wherever anything of `area` can be.
void TurnMask(Channel& mask, const GRect& area, uint8_t outside, const PixelTransform& transform, int32_t interpolation,
              LProgressScope* progress) {
  mask.SetBounds(mask.GetBounds().Union(area), outside);
  const Channel cover = transform.TransformCover(mask.GetBounds(), interpolation);
  transform.TransformPixels(mask, interpolation, true, outside, progress);
  JoinChannels(cover, mask, mask.GetBounds(), [outside](const uint8_t* opacity, uint8_t* pixels, int32_t count) {
    BlendSuite::SetWhereZero8(opacity, pixels, 1, count, count, count, outside);
  });
}

// At least one pixel remains.
GRect ScaleRect(const GRect& rect, double scale_x, double scale_y) {
  const int32_t left = RoundToLong(rect.left * scale_x), top = RoundToLong(rect.top * scale_y);
  return {left, top, std::max(RoundToLong(rect.right * scale_x), Saturate<int32_t>(int64_t{left} + 1)),
          std::max(RoundToLong(rect.bottom * scale_y), Saturate<int32_t>(int64_t{top} + 1))};
}

}  // namespace

size_t RegisterLayerEditor() { return LayerExtensionSlot<LayerEditor>::Register(); }

LayerEditor& GetLayerEditor(CLayer& layer) { return LayerExtensionSlot<LayerEditor>::Get(layer); }

bool IsLayerMaskEdited(const CLayer& layer) { return layer.HasLayerMask() && layer.IsLayerMaskTarget(); }

bool ContentFollowsSettings(const CLayer& layer, const CLayerSettings* settings) {
  const CLayerSettings& links = settings ? *settings : layer.GetSettings();
  if (IsLayerMaskEdited(layer)) return links.GetLayerMaskLinked();
  return !layer.HasVectorMask() || !layer.IsVectorMaskTarget() || links.GetVectorMaskLinked();
}

bool LayerMaskFollowsSettings(const CLayer& layer, const CLayerSettings* settings) {
  return IsLayerMaskEdited(layer) ||
         (layer.HasLayerMask() && (settings ? *settings : layer.GetSettings()).GetLayerMaskLinked());
}

void OffsetLayerSettings(const CImage& image, CLayerSettings& settings, GPoint delta) {
  const CLayer* layer = image.FindLayerByID(settings.GetLayerID());
  if (!layer) return;
  if (ContentFollowsSettings(*layer, &settings)) settings.OffsetOrigins(delta);
  if (LayerMaskFollowsSettings(*layer, &settings)) settings.SetLayerMaskOffset(settings.LayerMaskOffset() + delta);
  if (VectorMaskFollowsSettings(*layer, settings)) settings.SetVectorMaskOffset(settings.VectorMaskOffset() + delta);
}

std::unique_ptr<LayerExtension> LayerEditor::Clone(CLayer& new_layer) const {
  return std::make_unique<LayerEditor>(new_layer);
}

void LayerEditor::BeginEdit() {
  if (ContentFollowsSettings(GetLayer(), nullptr)) EditBegun();
}

void LayerEditor::Offset(GPoint delta) {
  if (delta == GPoint{}) return;
  CLayer& layer = GetLayer();
  const bool content_moves = ContentFollowsSettings(layer, nullptr);
  if (content_moves) layer.OffsetOrigins(delta);
  if (LayerMaskFollowsSettings(layer, nullptr)) layer.SetLayerMaskOffset(layer.GetLayerMaskOffset() + delta);
  if (VectorMaskFollowsSettings(layer, layer.GetSettings()))
    layer.SetVectorMaskOffset(layer.GetVectorMaskOffset() + delta);
  if (content_moves) ContentMoved(delta);
}

void LayerEditor::EndEdit() {
  CLayer& layer = GetLayer();
  if (LayerMaskFollowsSettings(layer, nullptr)) layer.GrowLayerMaskToImage();
  if (keep_expanded_) layer.ExpandToImage();
  if (ContentFollowsSettings(layer, nullptr)) EditEnded();
}

void LayerEditor::OffsetAll(GPoint delta) {
  CLayer& layer = GetLayer();
  layer.OffsetOrigins(delta);
  if (layer.HasLayerMask()) layer.SetLayerMaskOffset(layer.GetLayerMaskOffset() + delta);
  if (layer.HasVectorMask()) layer.SetVectorMaskOffset(layer.GetVectorMaskOffset() + delta);
}

bool LayerEditor::ContentFollows(bool force) const {
  const CLayer& layer = GetLayer();
  return force || (layer.IsLayerMaskTarget() ? layer.IsLayerMaskLinked() : !layer.IsVectorMaskTarget());
}

bool LayerEditor::LayerMaskFollows(bool force) const {
  const CLayer& layer = GetLayer();
  return layer.HasLayerMask() &&
         (force || layer.IsLayerMaskTarget() || (!layer.IsVectorMaskTarget() && layer.IsLayerMaskLinked()));
}

bool LayerEditor::VectorMaskFollows(bool force) const {
  const CLayer& layer = GetLayer();
  if (!layer.HasVectorMask()) return false;
  if (force || layer.IsVectorMaskTarget() || (layer.HasLayerMask() && layer.IsLayerMaskLinked())) return true;
  return !layer.IsLayerMaskTarget() && layer.IsVectorMaskLinked();
}

void LayerEditor::Transform(const PixelTransform& transform, int32_t interpolation, bool force,
                            LProgressScope* progress) {
  CLayer& layer = GetLayer();
  const bool with_content = ContentFollows(force), with_layer_mask = LayerMaskFollows(force);
  const GRect old_content = layer.GetContentBounds();
  if (with_content) {
    LProgressScope step(progress, with_layer_mask ? 0.5 : 1);
    TransformContent(transform, interpolation, &step);
    step.SetProgress(1);
  }
  if (with_layer_mask) {
    LProgressScope step(progress);
    Channel mask = layer.GetLayerMask();
    const uint8_t outside = layer.GetLayerMaskDefaultColor();
    if (with_content && dynamic_cast<const PixelLayer*>(&layer) && !transform.KeepsRectangles())
      TurnMask(mask, old_content, outside, transform, interpolation, &step);
    else
      transform.TransformPixels(mask, interpolation, transform.KeepsRectangles(), outside, &step);
    layer.SetLayerMask(mask);
    step.SetProgress(1);
  }
  if (VectorMaskFollows(force) && layer.GetImage()) {
    VDPathRef path = layer.GetVectorMask();
    TransformVectorMask(path, transform);
    layer.SetVectorMask(path);
  }
  ReportReshaping({});
}

void LayerEditor::TransformContent(const PixelTransform& transform, int32_t interpolation, LProgressScope* progress) {
  if (auto* layer = dynamic_cast<PixelLayer*>(&GetLayer())) {
    ImageTileArray pixels = layer->GetPixels();
    transform.TransformPixels(pixels, interpolation, 255, progress);
    layer->SetPixels(pixels);
  } else if (auto* indexed = dynamic_cast<IndexedLayer*>(&GetLayer())) {
    Channel indexes = indexed->GetIndexChannel();
    transform.TransformPixels(indexes, kNearest, false, 0, progress);
    indexed->SetIndexChannel(indexes);
  }
}

void LayerEditor::Rotate(GPoint center, double degrees, bool interpolate, LProgressScope* progress) {
  if (auto* layer = dynamic_cast<PixelLayer*>(&GetLayer())) {
    ImageTileArray pixels = layer->GetPixels();
    RotatePixels(pixels, center, degrees, interpolate, progress);
    layer->SetPixels(pixels);
  } else if (auto* indexed = dynamic_cast<IndexedLayer*>(&GetLayer())) {
    indexed->SetIndexChannel(RotateChannel(indexed->GetIndexChannel(), center, degrees, false, 0, progress));
  }
}

void LayerEditor::Resample(double scale_x, double scale_y, ResampleMethod method, LProgressScope* progress) {
  CLayer& layer = GetLayer();
  if (layer.GetBounds().IsEmpty()) return;
  const GRect old_reach = layer.GetReach();
  layer.ScalePixels(ScaleRect(layer.GetBounds(), scale_x, scale_y), method, progress);
  ReportReshaping(old_reach);
}

void LayerEditor::SetPixelBounds(const GRect& rect, LProgressScope* progress) {
  CLayer& layer = GetLayer();
  const GRect old_bounds = layer.GetBounds(), old_reach = layer.GetReach();
  layer.SetPixelBounds(rect);
  if (layer.GetBounds() != old_bounds) ReportReshaping(old_reach);
  if (progress) progress->SetProgress(1);
}

void LayerEditor::SetBounds(const GRect& rect, LProgressScope* progress) {
  if (GetLayer().HasLayerMask()) {
    GetLayer().ResizeLayerMask(rect);
    if (progress) progress->SetProgress(0.5);
  }
  SetPixelBounds(rect, progress);
}

void LayerEditor::ReportReshaping(const GRect& old_reach) {
  GetLayer().Invalidate(old_reach.Union(GetLayer().GetReach()), true, true, ChangeReason::kWholeLayer);
}

void LayerEditor::ExpandToImage() {
  GetLayer().ExpandToImage();
  keep_expanded_ = true;
}

void LayerEditor::TrimToContent() {
  GetLayer().TrimToContent();
  keep_expanded_ = false;
}

void LayerEditor::AddBounds(GRect& bounds) const {
  bounds = tracked_bounds_.IsEmpty() ? GetLayer().ComputeBounds(true, true) : tracked_bounds_;
}

void LayerEditor::BeginBoundsTracking() {
  tracked_bounds_ = GetLayer().ComputeBounds(true, true);
  TrackingBegun();
}

void LayerEditor::EndBoundsTracking() {
  CLayer& layer = GetLayer();
  // Listeners that draw at once must find the new bounds.
  const GRect before = std::exchange(tracked_bounds_, {});
  const bool is_fill = layer.GetLayerType() == LayerType::kFill;  // its own gradient may be aligned with them
  const GRect now =
      is_fill || layer.GetLayerEffects().HasLayerAlignedEffect() ? layer.ComputeBounds(true, true) : before;
  if (now != before) {
    const GRect changed = is_fill
                              ? layer.GetReach()
                              : layer.GetLayerEffects().GetAlignedEffectsChange(before, now, layer.GetMaskedBounds());
    if (!changed.IsEmpty()) layer.Invalidate(changed, true, true, ChangeReason::kWholeLayer);
  }
  TrackingEnded();
}

}  // namespace Tamarind
