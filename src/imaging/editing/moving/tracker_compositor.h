#pragma once

#include <cstdint>
#include <memory>
#include <set>
#include <span>

#include "imaging/core/image/composite_cache.h"
#include "imaging/core/image/compositor.h"
#include "imaging/core/image_ids.h"

namespace Tamarind {

enum class TrackingMode : uint32_t {
  kPlain = 0,   // no tracker: the image composites as ever
  kLifted = 1,  // the moving layers are taken out of the stack and drawn over all others
  kGhost = 2,   // a translucent copy of them moves over the picture as it was
};

// Shows layers while they are dragged. Those that stand still and those that move are each composited once and kept;
// a step only shifts the one picture over the other.
class TrackerCompositor : public Compositor {
 public:
  TrackerCompositor(TrackingMode mode, uint8_t ghost_opacity);
  ~TrackerCompositor() override;

  // The layers belong to one image. An empty list only forgets the last one.
  void SetTrackedLayers(std::span<CLayer* const> layers);
  void TrackedLayersMoved(std::span<CLayer* const> layers, GPoint offset);  // after they did
  void EndTracking(std::span<CLayer* const> layers);                        // invalidates all that they touched

  void CacheComposite(const CImage& image, const GRect& area, LProgressScope* progress) override;
  void CompositeTile(const CImage& image, ImageTile& tile) const override;
  void CompositeChannel(const CImage& image, ChannelBuffer& buffer, int channel) const override;
  void CompositeScaledTile(const CImage& image, ImageTile& tile, double scale, LProgressScope* progress) override;

 private:
  class LayerSelectionSource;

  void Reset();
  std::vector<const CLayer*> FindLayers(const CImage& image, bool moving) const;
  GRect FindMovingArea(const CImage& image) const;
  std::vector<const CLayer*> GetStillLayers(const CImage& image) const;
  LayerCompositeSource GetStillSource(const CImage& image) const;
  LayerSelectionSource GetMovingSource(const CImage& image) const;

  TrackingMode mode_;
  uint8_t opacity_;
  std::set<LayerID> moving_;          // by ID, since a layer may be deleted on the way
  std::unique_ptr<CImage> snapshot_;  // for a ghost
  ImageCompositeCache still_cache_;
  ImageCompositeCache moving_cache_;
  GRect moving_rect_;  // around what the moving layers show in the image
  GRect start_rect_;
};

}  // namespace Tamarind
