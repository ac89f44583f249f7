#pragma once

#include <cstdint>
#include <string_view>

// The enumerations of the layout language, and the names that their constants have in a layout.

enum class Alignment : int32_t { kUnset, kFill, kCenter, kProportional, kStart, kEnd };  // start is left or top
enum class Placement : int32_t { kColumn, kRow, kPages };

struct LayoutEnumConstant {
  std::string_view type;
  std::string_view name;
  int32_t value;
};

inline constexpr LayoutEnumConstant kLayoutEnumConstants[] = {
    {"bool", "true", 1},
    {"bool", "false", 0},
    {"frame", "frame_none", 0},
    {"frame", "frame_bevel", 1},
    {"frame", "frame_rectangle", 2},
    {"horizontal", "align_fill", int32_t(Alignment::kFill)},
    {"horizontal", "align_center", int32_t(Alignment::kCenter)},
    {"horizontal", "align_proportional", int32_t(Alignment::kProportional)},
    {"horizontal", "align_left", int32_t(Alignment::kStart)},
    {"horizontal", "align_right", int32_t(Alignment::kEnd)},
    {"placement", "place_column", int32_t(Placement::kColumn)},
    {"placement", "place_row", int32_t(Placement::kRow)},
    {"placement", "place_offscreen", int32_t(Placement::kPages)},
    {"vertical", "align_fill", int32_t(Alignment::kFill)},
    {"vertical", "align_center", int32_t(Alignment::kCenter)},
    {"vertical", "align_proportional", int32_t(Alignment::kProportional)},
    {"vertical", "align_top", int32_t(Alignment::kStart)},
    {"vertical", "align_bottom", int32_t(Alignment::kEnd)},
};

// The outermost stack of pages lies this far below its place, out of sight.
inline constexpr int32_t kOffscreenShift = 10000;
