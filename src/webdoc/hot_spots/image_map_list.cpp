/*
 * Edits an ordered list of image maps that are shared and never changed in place. Edits look a map
 * up by its ID, change the vector through maps_.Write(), and end with Renumber, which brings the
 * numbers back in line with the places. New IDs come from NewImageMapID, which draws until the
 * caller's test accepts one.
 */
#include "webdoc/hot_spots/image_map_list.h"

#include <algorithm>
#include <mutex>
#include <set>

#include "foundation/exceptions.h"
#include "webdoc/id_sequence.h"

namespace {

// The statics belong to each instantiation, so every type of `is_taken` draws from its own
// sequence, and it is the test that keeps IDs apart within a list. The test runs under the lock
// and must not ask for another ID itself.
template <class IsTaken>
ImageMapID NewImageMapID(const IsTaken& is_taken) {
  static std::mutex mutex;
  static IDSequence sequence;
  const std::lock_guard lock(mutex);
  ImageMapID id;
  do id = ImageMapID(uint32_t(sequence.Next()));
  while (is_taken(id));
  return id;
}

}  // namespace

size_t CImageMapList::FindIndex(ImageMapID id) const {
  return size_t(std::ranges::find_if(*maps_, [=](const auto& map) { return map->id == id; }) - begin());
}

const CImageMap* CImageMapList::FindImageMap(ImageMapID id) const {
  const size_t index = FindIndex(id);
  return index == GetCount() ? nullptr : GetMaps()[index].get();
}

const CImageMap* CImageMapList::FindLayerBasedImageMap(ImageMapID id) const {
  const CImageMap* map = FindImageMap(id);
  return map && map->IsLayerBased() ? map : nullptr;
}

ImageMapID CImageMapList::AddImageMap(CImageMap map) { return InsertAt(GetCount(), std::move(map)); }

ImageMapID CImageMapList::InsertImageMap(CImageMap map, ImageMapID before) {
  NanoTrellis::Require(HasImageMap(before));
  return InsertAt(FindIndex(before), std::move(map));
}

// The place is passed as an index because an iterator taken earlier may not survive Write().
ImageMapID CImageMapList::InsertAt(size_t index, CImageMap map) {
  const ImageMapID id = map.id = NewImageMapID([this](ImageMapID drawn) { return HasImageMap(drawn); });
  Maps& maps = maps_.Write();
  maps.insert(maps.begin() + ptrdiff_t(index), std::make_shared<const CImageMap>(std::move(map)));
  Renumber();
  return id;
}

void CImageMapList::AppendStoredImageMaps(std::vector<CImageMap> maps) {
  std::set<ImageMapID> taken = {kNoImageMap};
  for (const auto& map : *this) taken.insert(map->id);
  std::vector<CImageMap*> without_id;
  // The first map to claim an ID keeps it. If the list has 5 and the stored maps bring 5, 7, 7 and
  // none, only the first 7 stays. New IDs wait until all stored ones are known, so that none is
  // given out that a later map brings along.
  for (CImageMap& map : maps)
    if (!taken.insert(map.id).second) without_id.push_back(&map);
  // The test also enters the ID that it accepts, which keeps the new IDs apart from each other.
  for (CImageMap* map : without_id) map->id = NewImageMapID([&](ImageMapID id) { return !taken.insert(id).second; });
  for (CImageMap& map : maps) maps_.Write().push_back(std::make_shared<const CImageMap>(std::move(map)));
  Renumber();
}

ImageMapID CImageMapList::ReplaceImageMap(ImageMapID old, const CImageMap& map) {
  const size_t index = FindIndex(old);
  const ImageMapID id = map.id;  // `map` may be the one that goes
  NanoTrellis::Require(index < GetCount() && (id == old || (id != kNoImageMap && !HasImageMap(id))));
  if (*GetMaps()[index] == map) return kNoImageMap;
  // The copy is complete before the old pointer is let go, so `map` can still be read when it
  // refers to the replaced one.
  maps_.Write()[index] = std::make_shared<const CImageMap>(map);
  Renumber();
  return id;
}

void CImageMapList::RemoveImageMap(ImageMapID id) {
  if (!HasImageMap(id)) return;
  std::erase_if(maps_.Write(), [=](const auto& map) { return map->id == id; });
  Renumber();
}

void CImageMapList::MoveBeside(ImageMapID id, ImageMapID anchor, size_t behind) {
  const size_t from = FindIndex(id), place = FindIndex(anchor);
  if (from == GetCount() || place == GetCount() || from == place) return;
  // Move counts places after the map has been taken out, so an anchor behind it slips down by one.
  // In A B C D, moving A after C gives 2 - 1 + 1 = 2, hence B C A D.
  Move(from, place - (from < place) + behind);
  Renumber();
}

void CImageMapList::ArrangeImageMaps(const std::vector<ImageMapID>& ids, ImageMapMove move) {
  // Going backwards keeps the given order at the start: with A B C D and the IDs B, C, first C and
  // then B goes to the front, giving B C A D.
  for (auto id = ids.rbegin(); id != ids.rend(); ++id) {
    // In an empty list `last` wraps around, but then no ID is found and it stays unused.
    const size_t from = FindIndex(*id), last = GetCount() - 1;
    if (from == GetCount()) continue;
    if (move == ImageMapMove::kToStart) Move(from, 0);
    if (move == ImageMapMove::kBack && from > 0) Move(from, from - 1);
    if (move == ImageMapMove::kForward && from < last) Move(from, from + 1);
    if (move == ImageMapMove::kToEnd) Move(from, last);
  }
  Renumber();
}

void CImageMapList::Move(size_t from, size_t to) {
  Maps& maps = maps_.Write();
  auto map = std::move(maps[from]);
  maps.erase(maps.begin() + ptrdiff_t(from));
  maps.insert(maps.begin() + ptrdiff_t(to), std::move(map));
}

// Other lists may hold the same maps, so one whose number changes is copied.
void CImageMapList::Renumber() {
  uint32_t number = 0;
  for (auto& map : maps_.Write()) {
    // The count goes up for skipped maps too, since the increment is part of the test.
    if (map->number == ++number) continue;
    CImageMap renumbered = *map;
    renumbered.number = number;
    map = std::make_shared<const CImageMap>(std::move(renumbered));
  }
}
