// The image editor's side of dragging layers.
#include <algorithm>

#include "imaging/core/image/image.h"
#include "imaging/editing/image_editor.h"
#include "imaging/editing/layer_editor.h"
#include "imaging/editing/moving/tracker_compositor.h"

namespace Tamarind {

namespace {

// Whether moving the layers shifts their picture and changes nothing else about it.
bool MoveAsAPicture(std::span<CLayer* const> layers) {
  const auto leaves_a_mask = [](const CLayer* layer) {
    return (layer->HasLayerMask() && !layer->IsLayerMaskLinked()) ||
           (layer->HasVectorMask() && !layer->IsVectorMaskLinked());
  };
  return std::ranges::none_of(layers, leaves_a_mask) && std::ranges::any_of(layers, &CLayer::HasPixels);
}

}  // namespace

void ImageEditor::BeginLayerTracking(std::span<CLayer* const> layers, TrackingMode mode, uint8_t ghost_opacity) {
  if (layers.empty()) return;
  if (mode == TrackingMode::kPlain || !MoveAsAPicture(layers)) {
    compositor_ = nullptr;
  } else {
    if (!compositor_) compositor_ = std::make_shared<TrackerCompositor>(mode, ghost_opacity);
    compositor_->SetTrackedLayers(layers);
  }
  image_.SetCompositor(compositor_);
  for (CLayer* layer : layers) GetLayerEditor(*layer).BeginEdit();
}

void ImageEditor::MoveTrackedLayers(std::span<CLayer* const> layers, GPoint offset) {
  const StInvalDefer defer(image_);  // whoever hears of the move must find the tracker's picture moved too
  for (CLayer* layer : layers) GetLayerEditor(*layer).Offset(offset);
  if (compositor_) compositor_->TrackedLayersMoved(layers, offset);
}

void ImageEditor::EndLayerTracking(std::span<CLayer* const> layers) {
  if (layers.empty()) return;
  image_.SetCompositor(nullptr);
  if (const std::shared_ptr<TrackerCompositor> tracker = std::move(compositor_)) tracker->EndTracking(layers);
  for (CLayer* layer : layers) GetLayerEditor(*layer).EndEdit();
}

}  // namespace Tamarind
