#pragma once

#include <optional>

#include "foundation/regions/gregion.h"
#include "imaging/core/image/cache_source.h"
#include "imaging/pixels/tiles/image_tile_array.h"

class LProgressScope;

namespace Tamarind {

// The composited pixels of an image or a frame, kept until a change makes them stale, and then made anew only where it
// did. Copies share their pixels.
//
// The const requests never fill the cache, so that several threads may make them: they read what is valid and ask the
// source for the rest. Outside the bounds of the source all requests answer transparent white.
class ImageCompositeCache {
 public:
  bool IsValid() const { return pixels_ && stale_.IsEmpty(); }
  // The pixels when they are complete, else null.
  const ImageTileArray* GetValidPixels() const { return IsValid() ? &*pixels_ : nullptr; }
  // What is still to be made of this area.
  GRegion GetStaleRegion(const GRect& area) const;
  bool SharesPixelsWith(const ImageCompositeCache& other) const;  // both are complete and the very same

  void GetCompositeTile(const ImageCacheSource& source, ImageTile& tile) const;
  void GetCompositeBuffer(const ImageCacheSource& source, ChannelBuffer& buffer, int channel) const;
  ImageTileArray GetCompositeArea(const ImageCacheSource& source, const GRect& area,
                                  LProgressScope* progress = nullptr) const;  // spread over the cores

  // Makes and keeps what is missing in an area, spread over the cores.
  void Fill(const ImageCacheSource& source, const GRect& area, LProgressScope* progress = nullptr);
  // These fill first. The scaled tile takes the nearest pixels; its bounds are in scaled coordinates.
  ImageTileArray GetComposite(const ImageCacheSource& source, LProgressScope* progress = nullptr);
  void GetScaledCompositeTile(const ImageCacheSource& source, ImageTile& tile, double scale,
                              LProgressScope* progress = nullptr);

  void SetComposite(const ImageTileArray& pixels);
  void InvalidateRect(const GRect& rect) { InvalidateRegion(rect); }
  void InvalidateRegion(const GRegion& region);
  void Purge();

  // What is kept follows a source that moves or grows.
  void Offset(GPoint offset);
  void MoveTo(GPoint origin);
  void Resize(const GRect& bounds);  // what is new is stale

  // Without caching every request goes to the source. The switch is this object's own: copying leaves it out.
  void SetCaching(bool caching) { caching_.on = caching; }

  // A cache is held at first. Releasing a held one gives its pixels up; the next request makes them again.
  void Hold() { held_ = true; }
  void Release();

 private:
  struct OwnSwitch {
    OwnSwitch() = default;
    OwnSwitch(const OwnSwitch&) {}
    OwnSwitch& operator=(const OwnSwitch&) { return *this; }

    bool on = true;
  };

  bool Covers(const GRect& area) const;

  std::optional<ImageTileArray> pixels_;
  GRegion stale_;  // inside the pixels
  OwnSwitch caching_;
  bool held_ = true;
};

}  // namespace Tamarind
