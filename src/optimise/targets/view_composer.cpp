#include "optimise/targets/view_composer.h"

#include <algorithm>

#include "framework/core/progress_scope.h"

using Tamarind::ImageTileArray;

namespace {

// One for each pane, and fewer of large pages: the panes hold what they show themselves.
size_t CountPagesToKeep(const GRect& bounds) {
  constexpr int64_t kPixelsToKeep = 1 << 26;
  return size_t(std::clamp<int64_t>(kPixelsToKeep / std::max<int64_t>(1, bounds.Area()), 1, 4));
}

}  // namespace

bool ViewComposer::Page::Shows(const GRect& bounds, std::span<const Piece> wanted) const {
  const auto is_same = [](const auto& kept, const Piece& piece) {
    return kept.first.lock() == piece.picture && kept.second == piece.region;
  };
  return pixels.GetBounds() == bounds && std::ranges::equal(pieces, wanted, is_same);
}

bool ViewComposer::Page::IsOutdated() const {
  return std::ranges::any_of(pieces, [](const auto& piece) { return piece.first.expired(); });
}

ImageTileArray ViewComposer::Compose(const GRect& bounds, std::span<const Piece> pieces, LProgressScope* progress) {
  std::vector<Piece> seen(pieces.begin(), pieces.end());
  std::erase_if(seen, [](const Piece& piece) { return !piece.picture; });
  if (seen.empty()) return MakeTransparentPixels(bounds);

  pages_.remove_if([](const Page& page) { return page.IsOutdated(); });
  const auto known = std::ranges::find_if(pages_, [&](const Page& page) { return page.Shows(bounds, seen); });
  if (known != pages_.end()) {
    pages_.splice(pages_.begin(), pages_, known);
    return known->pixels;
  }

  while (pages_.size() >= CountPagesToKeep(bounds)) pages_.pop_back();
  Page page{{}, MakeTransparentPixels(bounds)};
  for (const Piece& piece : seen) {
    LProgressScope step(progress, double(page.pieces.size() + 1) / double(seen.size()));
    piece.picture->CopyTo(page.pixels, piece.region, &step);
    page.pieces.emplace_back(piece.picture, piece.region);
  }
  return pages_.emplace_front(std::move(page)).pixels;
}
