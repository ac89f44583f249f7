// Changes the size and shape of an image together with all of its layers, masks, extra channels and frames, and moves
// or transforms some layers. Each call is one step for the image's listeners; a failure leaves the image as it was.
#pragma once

#include <cstdint>

#include "imaging/core/image/image.h"
#include "imaging/pixels/scaling/resample_channel.h"

class LayerIDList;

namespace Tamarind {
class PixelTransform;
}

// The image as a whole. These drop what floats and deselect all pixels. Afterwards the layers are other objects: hold
// on to their IDs. A background that doesn't cover the new canvas becomes an ordinary layer.

enum class CropMode {
  kKeepPixels,  // layers go on beyond the image; a background that moves becomes an ordinary layer
  kCutPixels,   // down to what the frames and comps show
};

// What trimming takes away: transparent pixels, or those that look like one of the corners.
enum class TrimBasis { kTransparent = 1, kTopLeft, kTopRight, kBottomLeft, kBottomRight };

struct TrimSides {
  bool left = true;
  bool top = true;
  bool right = true;
  bool bottom = true;
};

// These make a rectangle the whole image, and answer by how much everything has moved. The last two do nothing when
// nothing would remain.
GPoint CropImage(CImage& image, const GRect& rect, CropMode mode = CropMode::kCutPixels,
                 LProgressScope* progress = nullptr);
GPoint CropToSelection(CImage& image, CropMode mode, LProgressScope* progress = nullptr);  // which stays
GPoint Trim(CImage& image, TrimBasis basis, CropMode mode, TrimSides sides = {}, LProgressScope* progress = nullptr);

// Gives the image another size and moves everything by `offset`. New parts of the background get the colour.
void ResizeCanvas(CImage& image, int32_t width, int32_t height, GPoint offset, const Tamarind::Color& background,
                  LProgressScope* progress = nullptr);

// Scales everything to a new size.
void ResizeImage(CImage& image, int32_t width, int32_t height, ResampleMethod method,
                 LProgressScope* progress = nullptr);

// Clockwise; the canvas grows to hold the corners. Only quarter turns leave a background one.
void RotateImage(CImage& image, double degrees, ResampleMethod method, LProgressScope* progress = nullptr);
void FlipImageHorizontal(CImage& image, LProgressScope* progress = nullptr);
void FlipImageVertical(CImage& image, LProgressScope* progress = nullptr);

// Parts of the image. Layers take along those that are linked to them, and folders their groups.

// What floats, or else the selected layers.
void TransformSelected(CImage& image, const Tamarind::PixelTransform& transform, ResampleMethod method,
                       LProgressScope* progress = nullptr);
void TransformSelectionLinkedLayers(CImage& image, const LayerIDList& layers, const Tamarind::PixelTransform& transform,
                                    ResampleMethod method, LProgressScope* progress = nullptr);

enum class NudgeDirection { kUp = 1, kRight, kDown, kLeft };  // unknown numbers mean left

// A mask that is edited and not linked moves alone. This one takes no step back when a layer can't grow as it must.
void NudgeLayer(CImage& image, LayerID id, NudgeDirection direction, int32_t distance);
void NudgeSelection(CImage& image, NudgeDirection direction, int32_t distance);
