// Where a composite cache takes its pixels from, and the walks that turn tiles into larger pictures.
#pragma once

#include <functional>
#include <optional>
#include <vector>

#include "foundation/regions/gregion.h"
#include "imaging/pixels/tiles/image_tile_array.h"

class CImage;
class CLayer;
class LProgressScope;

namespace Tamarind {

// Fills a tile with the pixels over its bounds. Called on several threads at once.
using TileFiller = std::function<void(ImageTile& tile)>;

// How the tiles of a picture are made, and how large they should be for it.
struct TileWork {
  TileFiller fill;
  int32_t tile_side = Channel::kTileSize;  // or a multiple of that
};

// Makes the pixels of a region of `pixels`, in tiles spread over the cores. Progress and cancelling stay on the calling
// thread.
void FillTiles(ImageTileArray& pixels, const GRegion& region, const TileWork& work, LProgressScope* progress);
inline void FillTiles(ImageTileArray& pixels, const GRegion& region, const TileFiller& fill, LProgressScope* progress) {
  FillTiles(pixels, region, TileWork{fill}, progress);
}

// A channel over `area` whose pixels `fill` makes, piece by piece.
Channel MakeChannel(const GRect& area, const std::function<void(ChannelBuffer& piece)>& fill);

// Fills a buffer with one plane of the tiles that `fill` makes.
void FillChannelFromTiles(ChannelBuffer& buffer, int channel, const ColorSpace* space, const TileFiller& fill);

// Makes the pixels of a picture when asked for them, on several threads at once.
class ImageCacheSource {
 public:
  virtual ~ImageCacheSource() = default;

  virtual GRect GetBounds() const = 0;
  virtual const ColorSpace* GetColorSpace() const = 0;
  virtual bool CanCache() const = 0;  // whether keeping the pixels is worth the memory
  // Both are asked for areas inside the bounds only.
  virtual void GetTile(ImageTile& tile) const = 0;
  virtual void GetChannelBuffer(ChannelBuffer& buffer, int channel) const = 0;
  // GetTile() for many tiles of an area, with what they have in common done once. Valid as long as the source is.
  virtual TileWork PrepareTiles(const GRect& area) const;
  // The whole picture, when the source has it as it is and can share it.
  virtual std::optional<ImageTileArray> FindReadyPixels() const { return std::nullopt; }
};

// The composite of layers of an image, over its canvas.
class LayerCompositeSource : public ImageCacheSource {
 public:
  explicit LayerCompositeSource(const CImage& image);                            // all of them
  LayerCompositeSource(const CImage& image, std::vector<const CLayer*> layers);  // the bottom one first

  GRect GetBounds() const override;
  const ColorSpace* GetColorSpace() const override;
  bool CanCache() const override;  // not when they are large, and not when one layer is as quick to read
  bool IsLarge() const;            // from 400 MB on
  void GetTile(ImageTile& tile) const override;
  void GetChannelBuffer(ChannelBuffer& buffer, int channel) const override;
  TileWork PrepareTiles(const GRect& area) const override;
  std::optional<ImageTileArray> FindReadyPixels() const override;

 private:
  const CImage& image_;
  std::vector<const CLayer*> layers_;
};

}  // namespace Tamarind
