#include "webdoc/hot_spots/image_map_list.h"

#include <algorithm>

#include "foundation/exceptions.h"

const CImageMap* CImageMapList::FindImageMap(ImageMapID id) const {
  auto found = std::ranges::find_if(*maps_, [=](const auto& map) { return map->id == id; });
  return found == end() ? nullptr : found->get();
}

void CImageMapList::AddImageMap(CImageMap map) {
  NanoTrellis::Require(map.id != kNoImageMap && !FindImageMap(map.id));
  map.number = uint32_t(GetCount() + 1);
  maps_.Write().push_back(std::make_shared<const CImageMap>(std::move(map)));
}

void CImageMapList::RemoveImageMap(ImageMapID id) {
  if (!FindImageMap(id)) return;
  Maps& maps = maps_.Write();
  std::erase_if(maps, [=](const auto& map) { return map->id == id; });
  uint32_t number = 0;
  for (auto& map : maps) {
    if (map->number == ++number) continue;
    CImageMap renumbered = *map;
    renumbered.number = number;
    map = std::make_shared<const CImageMap>(std::move(renumbered));
  }
}
