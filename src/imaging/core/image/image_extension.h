#pragma once

#include <cstdint>
#include <memory>
#include <span>

#include "foundation/regions/grect.h"
#include "imaging/core/image_ids.h"
#include "imaging/core/layers/extension_registry.h"
#include "imaging/geometry/float_matrix.h"

class CImage;
class CLayer;
class SReadStream;
class SWriteStream;
struct ImageInvalidation;

namespace Tamarind {

class ChannelBuffer;
class ImageTile;

// How the three places of a layer have changed: each is the old one minus the new one.
struct LayerMove {
  LayerID layer = kNoLayer;
  GPoint origin = {};
  GPoint layer_mask = {};
  GPoint vector_mask = {};
};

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
  // The offsets say by how much the new layer's place and those of its masks differ from those of the old one.
  virtual void ImageDidReplaceLayer(CLayer& /*layer*/, GPoint /*origin_offset*/, GPoint /*mask_offset*/,
                                    GPoint /*vector_mask_offset*/) {}
  // The image has a new size; `transform` leads from the old positions to the new ones.
  virtual void ImageDidTransform(const FloatMatrix& /*transform*/) {}
  virtual void ImageDidAddLayerMask(CLayer& /*layer*/) {}
  virtual void ImageDidChangeLayerMask(CLayer& /*layer*/) {}
  virtual void LayerDidChangeEverywhere(LayerID /*layer*/) {}  // others were merged into it
  virtual void ImageDidMoveLayers(std::span<const LayerMove> /*moves*/) {}
  virtual void ImageDidChangeEffectsVisibility() {}

  virtual void CommitEdits() {}  // what is held back is to be stored now
  virtual void SyncState() {}    // likewise, asked of one extension and never by the image

  // An extension may lay pixels over those of a layer. These are called while drawing, on several threads at once.
  virtual bool OverridesLayerPixels(LayerID /*layer*/) const { return false; }
  virtual void AdjustLayerTile(ImageTile& /*tile*/, LayerID /*layer*/) const {}
  virtual void AdjustLayerChannel(ChannelBuffer& /*buffer*/, LayerID /*layer*/, int /*channel*/) const {}
  virtual void AdjustLayerBounds(GRect& /*bounds*/, LayerID /*layer*/) const {}
  virtual void AdjustLayerMaskBounds(GRect& /*bounds*/, LayerID /*layer*/) const {}

  // An extension may keep blocks of its own in a layered file.
  virtual void ImageWillWrite() {}
  virtual void WriteImageResources(SWriteStream& /*out*/) {}
  virtual void ImageDidWrite(bool /*was_current*/) {}  // whether the original of this copy is the current image
  virtual void ImageWillReadResources() {}
  // Answers whether it took the block, whose data reach from where the stream stands to `data_end`.
  virtual bool ReadImageResource(uint32_t /*signature*/, uint32_t /*key*/, SReadStream& /*in*/, uint64_t /*data_end*/) {
    return false;
  }
  virtual void ImageDidReadResources() {}
};

// The extensions that every new image gets.
ExtensionRegistry<CImage, ImageExtension>& GetImageExtensions();

}  // namespace Tamarind
