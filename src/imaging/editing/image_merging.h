// Commands that make one pixel layer of several. The layers are drawn before anything changes, so a failure or a cancel
// on the way leaves the image as it was. "Selected" are the layers of the image's editor.
//
// With `remove` off a command is a stamp: the merged pixels go where they would, and the other layers stay.
#pragma once

#include <set>

#include "imaging/core/image_ids.h"
#include "imaging/pixels/tiles/image_tile_array.h"

class CImage;
class CLayer;
class LProgressScope;

namespace Tamarind {

bool HasVisibleBackground(const CImage& image);
// Called after an edit that may have left holes in the background: files keep one without transparency, so that only a
// layer which covers the canvas can be it.
void ReleaseHollowBackground(CImage& image);
void PutMatteBehind(ImageTileArray& pixels, const Color& matte);

bool CanMergeDown(const CLayer& layer);
bool CanMergeDownSelected(const CImage& image);
bool CanMergeVisible(const CImage& image);
bool CanMergeLinked(CImage& image);
bool CanMergeGroup(CImage& image);
bool CanMergeClippingGroup(const CImage& image);
bool CanFlatten(const CImage& image);

// Merges into the layer beneath, whose effects stay effects. Throws for the bottom layer.
void MergeDown(CLayer& upper, bool remove = true, LProgressScope* progress = nullptr);
void MergeDownSelected(CImage& image, bool remove = true, LProgressScope* progress = nullptr);

// These three do nothing unless the sole selected layer is linked or a folder, or the base of a clipping group.
void MergeLinked(CImage& image, bool remove = true, LProgressScope* progress = nullptr);
void MergeGroup(CImage& image, bool remove = true, LProgressScope* progress = nullptr);
void MergeClippingGroup(CImage& image, bool remove = true, LProgressScope* progress = nullptr);

void MergeSelected(CImage& image, bool remove = true, LProgressScope* progress = nullptr);  // into the topmost
// Merges into the place of `target`, or above it if that is a folder which stays. Without `keep_groups` the settings of
// folders don't count; with it they do, and the merged layer takes the target's mode, opacity and masks.
void MergeLayerSet(const std::set<LayerID>& layers, CLayer& target, bool remove, bool keep_groups,
                   LProgressScope* progress = nullptr);
// Merges into the sole selected layer. Hidden layers stay, with their groups.
void MergeVisible(CImage& image, bool remove = true, LProgressScope* progress = nullptr);

// Leaves one layer over the canvas, and one frame. Without a visible background the matte, if any, goes behind it.
void Flatten(CImage& image, const Color* matte = nullptr, LProgressScope* progress = nullptr);

// What merging a layer, and perhaps those linked to it, would give; the image stays as it is.
ImageTileArray MergeLayersToArray(const CImage& image, LayerID id, bool with_linked, bool through_selection,
                                  LProgressScope* progress = nullptr);

}  // namespace Tamarind
