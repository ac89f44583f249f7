#pragma once

#include "imaging/suites/display/quad_pixels.h"

class CImageDocument;

// Draws the document's slices over a part of its scaled image, as the slice display settings say: a screen over those
// that aren't selected, their lines, their badges, and frames around the selected ones. Parts that are drawn apart
// join up.
void DrawSliceOverlays(const CImageDocument& document, double zoom, const QuadPixels& pixels);
