#include "document/document_slices.h"

#include "imaging/core/image/image.h"
#include "webdoc/slices/slice_transform.h"

void TransformDocumentSlices(CImageDocument& document, const FloatMatrix& matrix, bool clip) {
  const GRect canvas = document.GetDocData().GetImage().GetBounds();
  const auto transform = clip ? TransformAndClipSlices : TransformSlices;
  document.SetSliceLists(transform(document.GetSliceLists(), canvas, matrix));
}

void ScaleDocumentSlices(CImageDocument& document, double horizontal, double vertical) {
  TransformDocumentSlices(document, FloatMatrix::Scale(horizontal, vertical), false);
}

void OffsetDocumentSlices(CImageDocument& document, GPoint offset, bool clip) {
  TransformDocumentSlices(document, FloatMatrix::Shift(offset.x, offset.y), clip);
}
