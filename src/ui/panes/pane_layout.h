// Where the panes of the preview area lie.
#pragma once

#include <vector>

#include "foundation/regions/grect.h"

inline constexpr int kMaxPanes = 4;
inline constexpr int32_t kPaneGap = 6;

enum class ViewMode { kOriginal, kOptimized, kTwoUp, kFourUp };

constexpr int CountPanesOf(ViewMode mode) { return mode == ViewMode::kFourUp ? 4 : mode == ViewMode::kTwoUp ? 2 : 1; }

// The rectangles of 1, 2 or 4 panes within the preview area, row by row: in columns for a tall picture, in rows for a
// wide one. Any other count has no layout.
std::vector<GRect> LayOutPanes(const GRect& area, int count, const GRect& picture);
