#pragma once

#include <functional>
#include <optional>

#include "foundation/regions/gregion.h"
#include "imaging/core/pixels/image_tile_array.h"

class LProgressScope;

namespace Tamarind {

// Fills a tile with the pixels over its bounds. Called on several threads at once.
using TileFiller = std::function<void(ImageTile& tile)>;

// Has `fill` make the pixels of a region of `pixels`, in tiles spread over the cores. Progress and cancelling stay on
// the calling thread.
void FillTiles(ImageTileArray& pixels, const GRegion& region, const TileFiller& fill, LProgressScope* progress);

// The composited pixels of an image or a frame, kept until a change makes them stale, and then made anew only where it
// did. Copies share their pixels. Reading a cache never changes it, so that several threads may.
class ImageCompositeCache {
 public:
  bool IsValid() const { return pixels_ && stale_.IsEmpty(); }
  // The pixels when they are complete, else null.
  const ImageTileArray* GetValidPixels() const { return IsValid() ? &*pixels_ : nullptr; }
  // Fills the tile when all of it is kept here and valid.
  bool ReadTile(ImageTile& tile) const;
  // What is still to be made of a picture with these bounds.
  GRegion GetStaleRegion(const GRect& bounds) const;

  void SetComposite(const ImageTileArray& pixels);
  void InvalidateRect(const GRect& rect);
  void Purge();

  // Makes what is missing and answers the whole picture. Pictures of more than 400 MB aren't kept.
  ImageTileArray Complete(const GRect& bounds, const ColorSpace* space, const TileFiller& fill,
                          LProgressScope* progress);

 private:
  std::optional<ImageTileArray> pixels_;
  GRegion stale_;
};

}  // namespace Tamarind
