/*
 * Finds the palette entry nearest to a colour, by trying all entries or through a tree over the
 * colour cube. The build fills a grid of equal cells, each with the entries that can be nearest
 * somewhere inside it, then splits crowded cells into eight while the capacity lasts. A lookup
 * picks a grid cell by the high bits of the colour, goes down by one more bit per axis at each
 * level and compares just the leaf's entries. Ties go to the lower index either way, so both
 * searches agree on an unchanged palette.
 */
#include <algorithm>
#include <limits>

#include "imaging/suites/conversion/indexed_color.h"
#include "imaging/suites/core_suite.h"

namespace IndexedColor {
namespace {

using Node = PaletteTree::Node;

struct Cell {
  Color origin;
  int32_t side;

  // One of those that cut it into `count` along each axis, red counting most.
  Cell GetPart(int32_t index, int32_t count) const {
    // `count` must divide the side. Part 5 with a count of 2 has the steps 1, 0, 1: a cell of side
    // 8 gives its origin plus (4, 0, 4) and side 4. TreeLookup relies on this order.
    const int32_t small = side / count;
    return {{origin[0] + index / count / count * small, origin[1] + index / count % count * small,
             origin[2] + index % count * small},
            small};
  }
};

// Whether `rival` wins against `entry` in the whole cell. The plane between them is flat, so one corner tells.
bool Beats(const IndexedPalette& palette, int32_t rival, int32_t entry, const Cell& cell) {
  Color corner = cell.origin;
  // Takes the corner that favours `entry` most, the far end of each axis on which it lies above
  // the rival.
  for (size_t k = 0; k < 3; ++k) corner[k] += palette[entry][k] > palette[rival][k] ? cell.side - 1 : 0;
  const int32_t lead = SquaredDistance(corner, palette[entry]) - SquaredDistance(corner, palette[rival]);
  return lead > 0 || (lead == 0 && rival < entry);
}

Node CellCandidates(const IndexedPalette& palette, const Cell& cell) {
  // The entry nearest to the middle rules out most others.
  const int32_t half = cell.side / 2;
  const int32_t central =
      NearestColorSearch(palette, {cell.origin[0] + half, cell.origin[1] + half, cell.origin[2] + half});
  std::vector<int32_t> near;
  for (int32_t i = 0; i < palette.count; ++i) {
    if (i != palette.transparent_index && !Beats(palette, central, i, cell)) near.push_back(i);
  }

  Node node;
  for (const int32_t entry : near) {
    if (std::ranges::any_of(near, [&](int32_t rival) { return Beats(palette, rival, entry, cell); })) continue;
    // A full list still raises the count once more, to one above the room for entries. TreeLookup
    // takes that as incomplete and searches the whole palette.
    if (node.count++ == std::ssize(node.entries)) break;
    node.entries[size_t(node.count - 1)] = uint8_t(entry);
  }
  return node;
}

// Splits until no leaf has more than `limit` entries; false when the nodes run out.
bool RefineCell(const IndexedPalette& palette, PaletteTree& tree, size_t index, const Cell& cell, int32_t limit) {
  // Child blocks follow the grid, so none starts at node 0 and a 0 can mark a leaf. Nodes are
  // reached by index because push_back may move them.
  if (tree.nodes[index].first_child == 0) {
    if (tree.nodes[index].count <= limit) return true;
    CoreSuite::CheckAbort();
    if (std::ssize(tree.nodes) + 8 > tree.capacity) return false;
    tree.nodes[index].first_child = int32_t(tree.nodes.size());
    for (int32_t child = 0; child < 8; ++child) tree.nodes.push_back(CellCandidates(palette, cell.GetPart(child, 2)));
  }
  for (int32_t child = 0; child < 8; ++child) {
    if (!RefineCell(palette, tree, size_t(tree.nodes[index].first_child + child), cell.GetPart(child, 2), limit))
      return false;
  }
  return true;
}

template <class EntryAt>
uint8_t FindNearest(const IndexedPalette& palette, const Color& color, int32_t count, const EntryAt& entry_at) {
  int32_t nearest = 0, least = std::numeric_limits<int32_t>::max();
  for (int32_t i = 0; i < count; ++i) {
    const int32_t entry = entry_at(i), distance = SquaredDistance(color, palette[entry]);
    if (distance < least && entry != palette.transparent_index) least = distance, nearest = entry;
  }
  return uint8_t(nearest);
}

}  // namespace

void BuildPaletteTree(const IndexedPalette& palette, PaletteTree& tree) {
  constexpr Cell kCube{{0, 0, 0}, 256};
  // The level is the binary logarithm of a grid cell's side: 5 gives 8 cells per axis, 512 in all,
  // and 8 a single cell. It rises until the grid fits the capacity.
  tree.level = 5;
  while (tree.level < 8 && 1 << 3 * (8 - tree.level) > tree.capacity) ++tree.level;
  const int32_t across = 256 >> tree.level, top_cells = across * across * across;

  tree.nodes.clear();
  for (int32_t i = 0; i < top_cells; ++i) {
    if (i % 8 == 0) CoreSuite::CheckAbort();
    tree.nodes.push_back(CellCandidates(palette, kCube.GetPart(i, across)));
  }
  // The most crowded cells get the spare nodes first.
  for (const int32_t limit : {8, 7, 6}) {
    for (int32_t i = 0; i < top_cells; ++i) {
      if (!RefineCell(palette, tree, size_t(i), kCube.GetPart(i, across), limit)) return;
    }
  }
}

uint8_t NearestColorSearch(const IndexedPalette& palette, const Color& color) {
  return FindNearest(palette, color, palette.count, [](int32_t i) { return i; });
}

uint8_t TreeLookup(const IndexedPalette& palette, const PaletteTree* tree, const Color& color) {
  if (tree == nullptr || tree->nodes.empty()) return NearestColorSearch(palette, color);
  // At level 5 the colour (200, 30, 90) has the steps 6, 0, 2 and falls in cell (6 * 8 + 0) * 8 +
  // 2 = 386. The next bits, 0, 1, 1, lead to child 3.
  const auto part = [&color](int32_t shift, int32_t count) {
    return (((color[0] >> shift) % count * count) + (color[1] >> shift) % count) * count + (color[2] >> shift) % count;
  };
  int32_t shift = tree->level;
  const Node* node = &tree->nodes[size_t(part(shift, 256 >> shift))];
  while (node->first_child != 0) node = &tree->nodes[size_t(node->first_child + part(--shift, 2))];

  if (node->count > std::ssize(node->entries)) return NearestColorSearch(palette, color);
  return FindNearest(palette, color, node->count, [node](int32_t i) { return node->entries[size_t(i)]; });
}

}  // namespace IndexedColor
