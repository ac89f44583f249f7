/*
 * Draws themed parts through the suite's DrawThemed, whose presence alone decides whether a theme
 * is in use.
 */
#include "framework/widgets/visual_styles.h"

#include <algorithm>

#include "framework/dialogs/kvx_suites.h"

bool IsThemed() { return KVXDrawers().DrawThemed != nullptr; }

void StThemeData::DrawBackground(KVXDrawer& drawer, uint32_t state, const GRect& rect, const KVXText& title) const {
  ThrowIfNull(KVXDrawers().DrawThemed)(drawer.GetHandle(), part_, ToKVX(LimitRect(rect)), state, title.c_str());
}

GRect StThemeData::LimitRect(const GRect& rect) {
  constexpr int32_t kLimit = 15000;
  // A right edge of 40000 becomes 15000, but right and bottom never fall below the given left and
  // top.
  return {std::max(rect.left, -kLimit), std::max(rect.top, -kLimit), std::max(std::min(rect.right, kLimit), rect.left),
          std::max(std::min(rect.bottom, kLimit), rect.top)};
}
