#pragma once

#include <cstdint>
#include <optional>

#include "foundation/regions/grect.h"
#include "imaging/core/layers/layer_locks.h"
#include "imaging/core/layers/layer_type.h"

class CImage;
class CImageDocData;
class CLayer;
class SReadStream;
class SWriteStream;

enum class FrameInfoLayout {
  kRecords,   // the older one, which begins with its version, 1
  kSections,  // the one that is written
};

// What a web document needs of its image beyond the image's own interface: the resources that tie frames and rollovers
// to its layers, and which layer lies under the pointer.
class CImageBackDoor {
 public:
  explicit CImageBackDoor(CImage& image) : image_(image) {}

  // For files whose layer records have no IDs: a count, then the IDs from the top down to the bottom layer. A layer
  // keeps its own in place of one that is none or taken.
  void ReadLayerIDs(SReadStream& stream);

  // The frames and frame sets, with the rollovers of the document, which may be null. Write this before the layers, and
  // read it after them. For `show_new_layers`, see ReadFrameInfoBlock().
  void WriteFrameInfo(SWriteStream& stream, CImageDocData* document);
  void ReadFrameInfo(SReadStream& stream, CImageDocData* document, FrameInfoLayout layout, bool show_new_layers);

  // The mean opacity of a layer's masked pixels in a rectangle. It is 0 when the layer or its group is hidden, or the
  // layer of another type than the one given.
  uint8_t GetLayerCoverage(const CLayer* layer, const GRect& rect, std::optional<LayerType> type = std::nullopt) const;
  // The topmost layer that covers at least so much of the pixel and hasn't the lock; null when there is none.
  CLayer* FindLayerAt(GPoint point, int32_t percent, std::optional<LayerType> type = std::nullopt,
                      std::optional<LayerLocks::Kind> unless_locked = std::nullopt) const;

 private:
  CImage& image_;
};
