#pragma once

#include <cstdint>

#include "foundation/regions/grect.h"

class CImage;
class LProgressScope;
struct ImageInvalidation;

namespace Tamarind {

class ChannelBuffer;
class ImageTile;

// Answers the requests for an image's composite in place of the image's own cache, for as long as it is installed. The
// requests are those of CImage, and as there the const ones may come on several threads at once.
class Compositor {
 public:
  virtual ~Compositor() = default;

  virtual void ImageDidChangeSize(CImage& /*image*/, int32_t /*width*/, int32_t /*height*/) {}
  virtual void ImageDidInvalidate(CImage& /*image*/, const ImageInvalidation& /*change*/) {}  // when pixels changed

  // Comes before an area is asked for on many threads: the time to fill caches.
  virtual void CacheComposite(const CImage& image, const GRect& area, LProgressScope* progress) = 0;
  virtual void CompositeTile(const CImage& image, ImageTile& tile) const = 0;
  virtual void CompositeChannel(const CImage& image, ChannelBuffer& buffer, int channel) const = 0;
  virtual void CompositeScaledTile(const CImage& image, ImageTile& tile, double scale, LProgressScope* progress) = 0;
};

}  // namespace Tamarind
