#pragma once

#include "document/image_document.h"
#include "foundation/regions/grect.h"
#include "imaging/geometry/float_matrix.h"

// Moves and scales the user's and the layers' slices of a document; its listeners hear of it when something changed.
// With `clip` they are cut off at the edges of the picture, and those outside it are gone.
void TransformDocumentSlices(CImageDocument& document, const FloatMatrix& matrix, bool clip);
void ScaleDocumentSlices(CImageDocument& document, double horizontal, double vertical);
void OffsetDocumentSlices(CImageDocument& document, GPoint offset, bool clip);
