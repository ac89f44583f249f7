#include "html/page/hot_spot_lookups.h"

#include "foundation/text/native_text.h"
#include "foundation/text/text_editing.h"
#include "webdoc/hot_spots/hot_spot_states.h"
#include "webdoc/image_doc_data.h"

std::u16string GetHotSpotScriptName(const CImageDocData& document, HotSpotID hot_spot, const StateImageTable& images) {
  if (!hot_spot.IsType(HotSpotType::kSlice)) return GetHotSpotName(document, hot_spot).UTF16();
  for (const auto& [key, record] : images)
    if (key.frame_set == kDocumentFrameSet && key.slice.GetSliceID() == hot_spot.GetSliceID()) return record.js_name;
  return {};
}

bool HasClientSideImageMap(ImageMapType type) {
  return type == ImageMapType::kClient || type == ImageMapType::kClientAndNcsa || type == ImageMapType::kClientAndCern;
}

bool HasServerSideImageMap(ImageMapType type) {
  return type >= ImageMapType::kServerNcsa && type <= ImageMapType::kClientAndCern;
}

bool FirstImageMapOverlapsFirstUserSlice(const CImageDocData& document, const HTMLSettings& settings) {
  const Vireo::SliceList& slices = document.GetSliceLists();
  const Vireo::Slice* slice = slices.HasUserSlice() ? slices.FindSlice(slices.GetFirstUserSliceID()) : nullptr;
  if (!HasServerSideImageMap(settings.image_map_type) || !slice || document.GetImageMaps().GetCount() == 0)
    return false;
  const CImageMapShapes& shapes = document.GetImageMaps().GetMaps()[0]->shapes;
  for (size_t i = 0; i < shapes.GetCount(); ++i)
    if (shapes.GetBounds(i).Overlaps(slice->GetBounds())) return true;
  return false;
}

std::u16string MakeMapFileName(const FilePath& destination) {
  return StripExtension(NativeToWString(destination.GetName())) + u".map";
}
