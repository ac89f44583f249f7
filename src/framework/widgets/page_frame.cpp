/*
 * Frames a page in grey, then paints over the top edge below the tab, its first pixel in a colour
 * of its own.
 */
#include "framework/widgets/page_frame.h"

void DrawPageFrame(KVXDrawer& drawer, const GRect& page, const GRect& tab) {
  drawer.SetColor(kPageFrameColor);
  drawer.FrameRect(page);
  if (tab.Width() <= 0) return;
  drawer.SetStandardColor(kKVXColorWindow);
  drawer.DrawLine({tab.left + 2, page.top}, {tab.right, page.top});
  drawer.SetStandardColor(kKVXColorField);
  drawer.DrawLine({tab.left + 1, page.top}, {tab.left + 1, page.top});
}
