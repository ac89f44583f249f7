#pragma once

#include <list>
#include <memory>
#include <span>
#include <vector>

#include "optimise/targets/target_result.h"

// Puts optimised pictures together to the picture of a page. The last few pages are kept, so that a pane may ask for
// its own whenever it draws.
class ViewComposer {
 public:
  struct Piece {
    TargetResultRef picture;  // null for transparent pixels
    GRegion region;           // where it is seen
  };

  Tamarind::ImageTileArray Compose(const GRect& bounds, std::span<const Piece> pieces, LProgressScope* progress);
  void Clear() { pages_.clear(); }

 private:
  struct Page {
    // Only watched: the cache of results decides how long they live.
    std::vector<std::pair<std::weak_ptr<const TargetResult>, GRegion>> pieces;
    Tamarind::ImageTileArray pixels;

    bool Shows(const GRect& bounds, std::span<const Piece> wanted) const;
    bool IsOutdated() const;
  };

  std::list<Page> pages_;  // the one that was asked for last stands first
};
