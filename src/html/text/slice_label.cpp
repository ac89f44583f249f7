#include "html/text/slice_label.h"

#include "foundation/text/native_text.h"
#include "foundation/text/number_format.h"
#include "webdoc/image_doc_data.h"
#include "webdoc/slices/slice_name_helper.h"

std::u16string GetSliceLabel(const CImageDocData& document, SliceID id) {
  const Vireo::Slice* slice = document.GetSliceLists().FindSlice(id);
  if (!slice) return {};
  if (slice->HasName()) return slice->GetName(Vireo::ImageDocDataSliceNameHelper(document)).AsWString();
  return NativeToWString(NumberFormatter("%02u").FormatInteger(slice->GetSliceNumber()));
}
