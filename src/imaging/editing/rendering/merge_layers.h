// Layers of an image as one array of pixels. The image stays as it is.
#pragma once

#include <optional>

#include "imaging/editing/rendering/layer_tree.h"

class CImage;
class LProgressScope;

struct MergeArea {
  bool trim_to_content = true;     // all that the layers show, also beyond the canvas; else the canvas
  std::optional<GRect> clip = {};  // and no more than this
};

// The composite of the chosen layers, with alpha; one transparent pixel when the area is empty. An image without layers
// fails an assertion.
Tamarind::ImageTileArray MergeLayers(const CImage& image, const LayerChoice& choice, const MergeArea& area = {},
                                     LProgressScope* progress = nullptr);

// The image's composite over any rectangle: what lies beyond the canvas is drawn too.
Tamarind::ImageTileArray RenderIntoTileArray(const CImage& image, const GRect& rect,
                                             LProgressScope* progress = nullptr);
