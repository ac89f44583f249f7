/*
 * Composites an image in two halves while layers are dragged: a still picture and a moving one,
 * each with its own cache, laid together on each request. SetTrackedLayers fills the set of moving
 * IDs and the rectangles, TrackedLayersMoved shifts the moving cache after each step, and
 * EndTracking drops everything and invalidates the image. In ghost mode the still half comes from
 * a copy of the image taken at the start; otherwise it is the live stack without the moving
 * layers.
 */
#include "imaging/editing/moving/tracker_compositor.h"

#include <utility>

#include "framework/core/progress_scope.h"
#include "imaging/core/image/image.h"
#include "imaging/editing/moving/overlay_pixels.h"
#include "imaging/pixels/tiles/scratch_tile.h"

namespace Tamarind {

// Layers over a rectangle of their own, so that nothing around it is composited.
class TrackerCompositor::LayerSelectionSource : public LayerCompositeSource {
 public:
  LayerSelectionSource(const CImage& image, std::vector<const CLayer*> layers, const GRect& bounds)
      : LayerCompositeSource(image, std::move(layers)), bounds_(bounds) {}

  GRect GetBounds() const override { return bounds_; }

 private:
  GRect bounds_;
};

// The ghost opacity counts only in ghost mode; lifted layers are laid over the rest at a full 255.
TrackerCompositor::TrackerCompositor(TrackingMode mode, uint8_t ghost_opacity)
    : mode_(mode), opacity_(mode == TrackingMode::kGhost ? ghost_opacity : 255) {}

TrackerCompositor::~TrackerCompositor() = default;

void TrackerCompositor::SetTrackedLayers(std::span<CLayer* const> layers) {
  // Comes first, as it also clears the IDs and rectangles that are set below.
  Reset();
  if (layers.empty()) return;
  const CImage& image = *layers.front()->GetImage();
  if (mode_ == TrackingMode::kGhost) snapshot_ = std::make_unique<CImage>(image);
  for (const CLayer* layer : layers) moving_.insert(layer->GetLayerID());
  start_rect_ = moving_rect_ = FindMovingArea(image);
  still_cache_ = image.GetCompositeCache();
  // The copied cache still shows the moving layers in their old place. That is right for a ghost,
  // whose snapshot has them there, but lifted layers have left the still picture, so their area
  // must be made anew.
  if (!snapshot_) still_cache_.InvalidateRect(moving_rect_);
}

// The rectangle joins the shifted old area with what shows now. A layer from -20 to 30 shows 0 to
// 30; moved by 10, its cached part lies at 10 to 40, while the layer shows 0 to 40.
void TrackerCompositor::TrackedLayersMoved(std::span<CLayer* const> layers, GPoint offset) {
  if (layers.empty() || offset == GPoint{}) return;
  moving_cache_.Offset(offset);
  // What comes in over the image's edge is missing from the cache, and so is made when it is asked for.
  moving_rect_ = moving_rect_.MovedBy(offset).Union(FindMovingArea(*layers.front()->GetImage()));
}

void TrackerCompositor::EndTracking(std::span<CLayer* const> layers) {
  // Taken before Reset, which empties both rectangles.
  const GRect touched = start_rect_.Union(moving_rect_);
  Reset();
  if (!layers.empty()) layers.front()->GetImage()->InvalidateRect(touched, true, true, ChangeReason::kWholeImage);
}

void TrackerCompositor::CacheComposite(const CImage& image, const GRect& area, LProgressScope* progress) {
  LProgressScope still(progress, 0.5);
  still_cache_.Fill(GetStillSource(image), area, &still);
  LProgressScope moving(progress);
  moving_cache_.Fill(GetMovingSource(image), area, &moving);
}

void TrackerCompositor::CompositeTile(const CImage& image, ImageTile& tile) const {
  still_cache_.GetCompositeTile(GetStillSource(image), tile);
  const LayerSelectionSource moving = GetMovingSource(image);
  // Where nothing moves, the still picture is the result, and the second composite is saved.
  if (!tile.GetBounds().Overlaps(moving.GetBounds())) return;
  StScratchImageTile above(tile.GetBounds(), image.GetColorSpace(), true);
  moving_cache_.GetCompositeTile(moving, above);
  OverlayTile(tile, above, opacity_);
}

void TrackerCompositor::CompositeChannel(const CImage& image, ChannelBuffer& buffer, int channel) const {
  const LayerCompositeSource still = GetStillSource(image);
  still_cache_.GetCompositeBuffer(still, buffer, channel);
  const LayerSelectionSource moving = GetMovingSource(image);
  const GRect& bounds = buffer.GetBounds();
  if (!bounds.Overlaps(moving.GetBounds())) return;

  StScratchChannelBuffer alpha(bounds);
  moving_cache_.GetCompositeBuffer(moving, alpha, kAlphaChannel);
  // Scales the moving picture's alpha before any shares are made of it: with an opacity of 128, an
  // opaque pixel counts as 128.
  alpha.MultiplyConstant(opacity_);
  if (channel == kAlphaChannel) return OverlayTransparency(buffer, alpha);

  StScratchChannelBuffer other(bounds);
  if (!GetStillLayers(image).empty()) {
    still_cache_.GetCompositeBuffer(still, other, kAlphaChannel);
    TurnIntoShares(alpha, other);
  }
  // The still transparency is no longer needed here, so its buffer takes the moving colours.
  moving_cache_.GetCompositeBuffer(moving, other, channel);
  MixByShares(buffer, other, alpha);
}

void TrackerCompositor::CompositeScaledTile(const CImage& image, ImageTile& tile, double scale,
                                            LProgressScope* progress) {
  LProgressScope still(progress, 0.5);
  still_cache_.GetScaledCompositeTile(GetStillSource(image), tile, scale, &still);
  LProgressScope moving(progress);
  StScratchImageTile above(tile.GetBounds(), image.GetColorSpace(), true);
  moving_cache_.GetScaledCompositeTile(GetMovingSource(image), above, scale, &moving);
  OverlayTile(tile, above, opacity_);
}

// Mode and opacity stay, so the same compositor can track another set of layers.
void TrackerCompositor::Reset() {
  still_cache_.Purge();
  moving_cache_.Purge();
  start_rect_ = moving_rect_ = {};
  snapshot_.reset();
  moving_.clear();
}

std::vector<const CLayer*> TrackerCompositor::FindLayers(const CImage& image, bool moving) const {
  std::vector<const CLayer*> layers = image.GetLayerStack();
  // Keeps the stack's order. The ID of a layer deleted during the drag matches nothing and does no
  // harm.
  std::erase_if(layers, [&](const CLayer* layer) { return moving_.contains(layer->GetLayerID()) != moving; });
  return layers;
}

GRect TrackerCompositor::FindMovingArea(const CImage& image) const {
  GRect area;
  for (const CLayer* layer : FindLayers(image, true)) area.UnionWith(layer->GetBoundsWithEffects());
  return area.Intersection(image.GetBounds());
}

std::vector<const CLayer*> TrackerCompositor::GetStillLayers(const CImage& image) const {
  return snapshot_ ? snapshot_->GetLayerStack() : FindLayers(image, false);
}

LayerCompositeSource TrackerCompositor::GetStillSource(const CImage& image) const {
  // The layers must come from the same image as the source: in ghost mode both are the snapshot's,
  // so the drag doesn't touch them.
  return {snapshot_ ? *snapshot_ : image, GetStillLayers(image)};
}

TrackerCompositor::LayerSelectionSource TrackerCompositor::GetMovingSource(const CImage& image) const {
  // After a shift the rectangle can reach past the image's edge, so it is cut to the image again.
  return {image, FindLayers(image, true), moving_rect_.Intersection(image.GetBounds())};
}

}  // namespace Tamarind
