#pragma once

#include <map>
#include <set>
#include <string>
#include <vector>

#include "html/page/state_image_table.h"

namespace Vireo {

// Finds the images that a script must swap to get from one look of a page to another, and marks them in the table as
// targets of scripts. A question costs as much as the looks differ, not as much as the page is large.
class ImageSwaps {
 public:
  using Looks = std::set<FrameSetID>;

  // `cells` are in the order of the page. The table must outlive this object, and keep its keys.
  ImageSwaps(const std::vector<Slice>& cells, StateImageTable& images);

  // "'name', 'address', …" for the cells whose image in `target` isn't that of one of the looks `before`. While a hot
  // spot is selected, its look `selected` stands in for the normal one in the cells that it reaches.
  std::u16string ListChanges(const Looks& before, FrameSetID target, FrameSetID selected = kDocumentFrameSet);

  // The same for every cell that has an image in `target`.
  std::u16string ListAll(FrameSetID target);

 private:
  using Cell = std::map<FrameSetID, StateImageRecord*>;  // its images

  static void AddPair(const Cell& cell, const StateImageRecord& image, std::u16string& list);

  std::vector<Cell> cells_;
  std::map<FrameSetID, std::vector<size_t>> cells_of_look_;  // all looks but the normal one
};

}  // namespace Vireo
