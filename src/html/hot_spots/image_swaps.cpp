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

std::u16string ImageSwaps::ListChanges(const Change& change) {
  std::set<size_t> candidates;
  const auto add_cells = [&](FrameSetID look) {
    if (const auto found = cells_of_look_.find(look); found != cells_of_look_.end())
      candidates.insert(found->second.begin(), found->second.end());
  };
  add_cells(change.target);
  std::ranges::for_each(change.ended, add_cells);

  std::u16string list;
  for (size_t index : candidates) {
    const Cell& cell = cells_[index];
    NanoTrellis::Require(cell.contains(kDocumentFrameSet));
    const std::u16string& resting = cell.at(cell.contains(change.at_rest) ? change.at_rest : kDocumentFrameSet)->url;
    const bool has_target = change.target != kDocumentFrameSet && cell.contains(change.target);
    const std::u16string& wanted = has_target ? cell.at(change.target)->url : resting;
    const auto may_differ = [&](const Cell::value_type& image) {
      return image.second->url != wanted &&
             (change.ended.contains(image.first) || change.lasting.contains(image.first));
    };
    if (wanted != resting || std::ranges::any_of(cell, may_differ)) AddPair(cell, wanted, list);
  }
  return list;
}

std::u16string ImageSwaps::ListAll(FrameSetID target) {
  std::u16string list;
  for (const Cell& cell : cells_)
    if (cell.contains(target)) AddPair(cell, cell.at(target)->url, list);
  return list;
}

void ImageSwaps::AddPair(const Cell& cell, const std::u16string& url, std::u16string& list) {
  NanoTrellis::Require(cell.contains(kDocumentFrameSet));
  StateImageRecord& normal = *cell.at(kDocumentFrameSet);
  normal.script_target = true;
  list += (list.empty() ? u"'" : u", '") + normal.js_name + u"', '" + url + u"'";
}

}  // namespace Vireo
