#include "optimise/palette/inverse_color_map.h"

#include "framework/core/progress_scope.h"

namespace {

constexpr ptrdiff_t kSide = 64;
constexpr ptrdiff_t kCells = kSide * kSide * kSide;
constexpr uint16_t kUnreached = 0xFFFF;

struct Axis {
  ptrdiff_t step;  // from a cell to its neighbour
  int cost;
  double progress;  // when it is done
};
constexpr Axis kAxes[] = {{kSide, 6, 0.3}, {kSide * kSide, 3, 0.5}, {1, 2, 0.7}};  // green, red, blue

// Carries the nearest entry so far along a line of cells, and leaves it wherever it is nearer than the cell's own.
void SweepDistanceLine(uint16_t* distances, uint8_t* indexes, ptrdiff_t step, int cost) {
  int distance = kUnreached;
  uint8_t index = 0;
  for (ptrdiff_t at = 0; at != kSide * step; at += step) {
    distance += cost;
    if (distance < distances[at]) {
      distances[at] = uint16_t(distance);
      indexes[at] = index;
    } else {
      distance = distances[at];
      index = indexes[at];
    }
  }
}

}  // namespace

// A distance that is a sum over the axes can be found axis by axis.
CInverseColorMap::CInverseColorMap(const ColorTable& table, LProgressScope* progress)
    : table_(table), indexes_(kCells) {
  std::vector<uint16_t> distances(kCells, kUnreached);
  for (int i = 0; i < table.GetCount(); ++i) {
    const NativeQuad color = table.GetColor(i);
    if (color.alpha == 0) continue;
    indexes_[CellOf(color)] = uint8_t(i);
    distances[CellOf(color)] = 0;
  }
  for (const Axis& axis : kAxes) {
    for (ptrdiff_t line = 0; line < kSide * kSide; ++line) {
      const ptrdiff_t first = line / axis.step * axis.step * kSide + line % axis.step;
      const ptrdiff_t last = first + (kSide - 1) * axis.step;
      SweepDistanceLine(distances.data() + first, indexes_.data() + first, axis.step, axis.cost);
      SweepDistanceLine(distances.data() + last, indexes_.data() + last, -axis.step, axis.cost);
    }
    if (progress) progress->SetProgress(axis.progress);
  }
  if (progress) progress->SetProgress(1);
}
