#include "html/hot_spots/image_swaps.h"

#include <algorithm>

#include "foundation/exceptions.h"

namespace Vireo {

ImageSwaps::ImageSwaps(const std::vector<Slice>& cells, StateImageTable& images) : cells_(cells.size()) {
  for (size_t i = 0; i < cells.size(); ++i) {
    const auto end = images.upper_bound({cells[i], FrameSetID(INT32_MAX)});
    for (auto image = images.lower_bound({cells[i], FrameSetID(INT32_MIN)}); image != end; ++image) {
      const FrameSetID look = image->first.frame_set;
      cells_[i][look] = &image->second;
      if (look != kDocumentFrameSet) cells_of_look_[look].push_back(i);
    }
  }
}

std::u16string ImageSwaps::ListChanges(const Looks& before, FrameSetID target, FrameSetID selected) {
  const FrameSetID wanted = target == kDocumentFrameSet ? selected : target;
  // Where two looks differ, one of them isn't the normal one.
  std::set<size_t> candidates;
  const auto add_cells = [&](FrameSetID look) {
    if (const auto found = cells_of_look_.find(look); found != cells_of_look_.end())
      candidates.insert(found->second.begin(), found->second.end());
  };
  add_cells(wanted);
  if (target == kDocumentFrameSet) std::ranges::for_each(before, add_cells);

  std::u16string list;
  for (size_t index : candidates) {
    const Cell& cell = cells_[index];
    const auto image = cell.find(cell.contains(wanted) ? wanted : target);
    const auto differs = [&](const Cell::value_type& other) {
      return other.first != target && before.contains(other.first) && other.second->url != image->second->url;
    };
    if (image != cell.end() && std::ranges::any_of(cell, differs)) AddPair(cell, *image->second, list);
  }
  return list;
}

std::u16string ImageSwaps::ListAll(FrameSetID target) {
  std::u16string list;
  for (const Cell& cell : cells_)
    if (cell.contains(target)) AddPair(cell, *cell.at(target), list);
  return list;
}

void ImageSwaps::AddPair(const Cell& cell, const StateImageRecord& image, std::u16string& list) {
  NanoTrellis::Require(cell.contains(kDocumentFrameSet));
  StateImageRecord& normal = *cell.at(kDocumentFrameSet);
  normal.script_target = true;
  list += (list.empty() ? u"'" : u", '") + normal.js_name + u"', '" + image.url + u"'";
}

}  // namespace Vireo
