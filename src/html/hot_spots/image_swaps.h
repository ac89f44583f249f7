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

  struct Change {
    FrameSetID target;
    FrameSetID at_rest = kDocumentFrameSet;  // shows where no other look has a say; the normal one where it has none
    Looks ended = {};                        // the page may show these, and the cells that they changed go back to rest
    Looks lasting = {};                      // the page may show these, and they stay where the target has no say
  };

  // "'name', 'address', …" for the cells whose image may be another one than they should show.
  std::u16string ListChanges(const Change& change);

  // The same for every cell that has an image in `target`.
  std::u16string ListAll(FrameSetID target);

 private:
  using Cell = std::map<FrameSetID, StateImageRecord*>;  // its images

  static void AddPair(const Cell& cell, const std::u16string& url, std::u16string& list);

  std::vector<Cell> cells_;
  std::map<FrameSetID, std::vector<size_t>> cells_of_look_;  // all looks but the normal one
};

}  // namespace Vireo
