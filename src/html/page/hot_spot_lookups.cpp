#include "html/page/hot_spot_lookups.h"

#include <algorithm>

#include "foundation/text/native_text.h"
#include "foundation/text/text_editing.h"
#include "imaging/core/image/image.h"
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

bool NeedsServerMapFile(const CImageDocData& document, const HTMLSettings& settings) {
  if (!HasServerSideImageMap(settings.image_map_type) || !document.GetSliceLists().HasUserSlice()) return false;
  const auto touches_page = [&](const auto& map) {
    for (size_t i = 0; i < map->shapes.GetCount(); ++i)
      if (map->visible && map->shapes.GetBounds(i).Overlaps(document.GetImage().GetBounds())) return true;
    return false;
  };
  return std::ranges::any_of(document.GetImageMaps().GetMaps(), touches_page);
}

std::u16string MakeMapFileName(const FilePath& destination, size_t document) {
  const std::string number = document > 0 ? '.' + std::to_string(document + 1) : "";
  return StripExtension(NativeToWString(destination.GetName())) + NativeToWString(number + ".map");
}
