#pragma once

#include "imaging/geometry/float_matrix.h"
#include "webdoc/slices/slice_list.h"

// The slices on a canvas that was scaled or moved. Corners are mapped one by one, so that neighbours stay neighbours,
// and a slice never gets thinner than a pixel. Automatic slices are made anew.
Vireo::SliceList TransformSlices(const Vireo::SliceList& slices, const GRect& canvas, const FloatMatrix& matrix);

// The same, cut off at the edges of the canvas: slices that lie outside are gone.
Vireo::SliceList TransformAndClipSlices(const Vireo::SliceList& slices, const GRect& canvas, const FloatMatrix& matrix);
