#include "ui/panes/pane_layout.h"

#include "foundation/regions/rect_fitting.h"

namespace {

constexpr int32_t kMargin = 8;

struct Grid {
  int columns = 0;
  int rows = 0;
};

Grid ChooseGrid(int count, const GRect& picture) {
  const double ratio = picture.Width() > 1 && picture.Height() > 1 ? double(picture.Width()) / picture.Height() : 1;
  if (count == 1) return {1, 1};
  if (count == 2) return ratio >= 2 ? Grid{1, 2} : Grid{2, 1};
  if (count == 4) return ratio < 0.7 ? Grid{4, 1} : ratio <= 3 ? Grid{2, 2} : Grid{1, 4};
  return {};
}

// Where the part of that index begins, when parts and the gaps behind them share a length and one gap more.
int32_t StartOf(int index, int parts, int32_t length) { return index * (length + kPaneGap) / parts; }

}  // namespace

std::vector<GRect> LayOutPanes(const GRect& area, int count, const GRect& picture) {
  const GRect room = InsetRect(area, kMargin);
  const auto [columns, rows] = ChooseGrid(count, picture);
  std::vector<GRect> panes;
  for (int row = 0; row < rows; ++row) {
    for (int column = 0; column < columns; ++column) {
      const GRect pane{StartOf(column, columns, room.Width()), StartOf(row, rows, room.Height()),
                       StartOf(column + 1, columns, room.Width()) - kPaneGap,
                       StartOf(row + 1, rows, room.Height()) - kPaneGap};
      panes.push_back(pane.MovedBy(room.Origin()));
    }
  }
  return panes;
}
