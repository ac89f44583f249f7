#pragma once

#include <cstdint>
#include <optional>

namespace Trellis {

// How a node of a layout is sized and placed. Its class fills in what the layout's text left open, and only what has a
// value goes back into the node: 0 is a value like any other.
struct MetricAdjustor {
  enum class Alignment { kFill = 1, kCenter, kProportional, kStart, kEnd };  // start is the top or the left
  enum class Placement { kColumn = 1, kRow, kOffscreen };

  std::optional<Alignment> vertical, horizontal, child_vertical, child_horizontal;
  std::optional<Placement> placement;

  std::optional<int32_t> width, height;
  std::optional<int32_t> margin, margin_width, margin_height, margin_top, margin_left, margin_bottom, margin_right;
  std::optional<int32_t> outset, top_outset, left_outset, bottom_outset, right_outset;
  std::optional<int32_t> spacing, inset, top_inset;

  bool wants_global_coords = false;
  bool is_enclosure = true;
  bool post_construct = false;
};

}  // namespace Trellis
