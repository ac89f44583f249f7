#pragma once

#include <cstddef>
#include <cstdint>
#include <memory>

#include "foundation/regions/grect.h"
#include "imaging/core/image_ids.h"
#include "imaging/core/layers/extension_registry.h"
#include "imaging/geometry/float_matrix.h"

class CImage;
class CLayer;
struct ImageInvalidation;

namespace Tamarind {

// Goes along with an image and adds what the image itself doesn't know, such as the animation. It hears of every change
// of the structure and overrides what it cares about.
class ImageExtension {
 public:
  virtual ~ImageExtension() = default;

  virtual std::unique_ptr<ImageExtension> Clone(CImage& new_image) const = 0;
  virtual void Assign(const ImageExtension& other) = 0;  // `other` is of the same class
  virtual void BroadcastPendingChanges() {}              // after an assignment is complete

  // Something changed. Comes at once, also while the image defers its reports or is silent.
  virtual void ImageDidChange(const ImageInvalidation& /*change*/) {}
  virtual void ImageDidAddLayer(CLayer& /*layer*/, bool /*show_in_other_frames*/) {}
  virtual void ImageWillRemoveLayer(CLayer& /*layer*/) {}
  virtual void ImageDidRemoveLayer(CLayer& /*layer*/) {}
  // The offsets say by how much the new layer's place and its mask's differ from those of the old one.
  virtual void ImageDidReplaceLayer(CLayer& /*layer*/, GPoint /*origin_offset*/, GPoint /*mask_offset*/) {}
  // The image has a new size; `transform` leads from the old positions to the new ones.
  virtual void ImageDidTransform(const FloatMatrix& /*transform*/) {}
};

// The extensions that every new image gets.
ExtensionRegistry<CImage, ImageExtension>& GetImageExtensions();

}  // namespace Tamarind
