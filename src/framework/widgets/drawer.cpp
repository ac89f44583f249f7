#include "framework/widgets/drawer.h"

#include <vector>

#include "framework/dialogs/kvx_suites.h"

GRect KVXDrawer::GetBounds() const { return FromKVX(KVXDrawers().GetBounds(drawer_)); }
GRect KVXDrawer::GetClipRect() const { return FromKVX(KVXDrawers().GetClip(drawer_)); }
void KVXDrawer::SetClipRect(const GRect& clip) { KVXDrawers().SetClip(drawer_, ToKVX(clip)); }
void KVXDrawer::IntersectClipRect(const GRect& clip) { KVXDrawers().IntersectClip(drawer_, ToKVX(clip)); }

void KVXDrawer::SetOrigin(GPoint point) {
  KVXDrawers().MoveOrigin(drawer_, ToKVX(point));
  origin_ = origin_ + point;
}

void KVXDrawer::SetColor(RGBColor color) { KVXDrawers().SetColor(drawer_, ToKVX(color)); }
RGBColor KVXDrawer::GetColor() const { return FromKVX(KVXDrawers().GetColor(drawer_)); }
RGBColor KVXDrawer::GetStandardColor(int32_t number) { return FromKVX(KVXDrawers().GetStandardColor(number)); }
void KVXDrawer::SetFont(int32_t font) { KVXDrawers().SetFont(drawer_, font); }
int32_t KVXDrawer::GetFont() const { return KVXDrawers().GetFont(drawer_); }

void KVXDrawer::DrawLine(GPoint from, GPoint to) { KVXDrawers().DrawLine(drawer_, ToKVX(from), ToKVX(to)); }
void KVXDrawer::FrameRect(const GRect& rect) { KVXDrawers().FrameRect(drawer_, ToKVX(rect)); }
void KVXDrawer::FillRect(const GRect& rect) { KVXDrawers().FillRect(drawer_, ToKVX(rect)); }
void KVXDrawer::ClearRect(const GRect& rect) { KVXDrawers().ClearRect(drawer_, ToKVX(rect)); }
void KVXDrawer::DrawBevelRect(const GRect& rect) { KVXDrawers().DrawSunkenFrame(drawer_, ToKVX(rect)); }

void KVXDrawer::FillPolygon(std::span<const GPoint> corners) {
  std::vector<KVXPoint> points;
  for (GPoint corner : corners) points.push_back(ToKVX(corner));
  KVXDrawers().FillPolygon(drawer_, points.data(), int32_t(points.size()));
}

int32_t KVXDrawer::TextWidth(const KVXText& text) const { return KVXBasic().TextWidth(GetFont(), text.c_str()); }

void KVXDrawer::DrawTextAt(const KVXText& text, GPoint baseline_start) {
  KVXDrawers().DrawText(drawer_, text.c_str(), ToKVX(baseline_start));
}

void KVXDrawer::DrawTextInRect(const KVXText& text, const GRect& rect, int32_t justify) {
  KVXDrawers().DrawTextInRect(drawer_, text.c_str(), ToKVX(rect), justify);
}

void KVXDrawer::DrawIcon(const KVXIcon& icon, GPoint top_left) {
  KVXDrawers().DrawIcon(drawer_, icon.GetHandle(), ToKVX(top_left));
}

void KVXDrawer::DrawPixels(const NativeQuad* pixels, int32_t row_bytes, const GRect& rect) {
  KVXDrawers().DrawPixels(drawer_, reinterpret_cast<const uint8_t*>(pixels), row_bytes, ToKVX(rect));
}

StDrawerState::StDrawerState(KVXDrawer& drawer)
    : drawer_(drawer),
      color_(drawer.GetColor()),
      font_(drawer.GetFont()),
      clip_(drawer.GetClipRect()),
      origin_(drawer.origin_) {}

StDrawerState::~StDrawerState() {
  drawer_.SetOrigin(origin_ - drawer_.origin_);
  drawer_.SetClipRect(clip_);
  drawer_.SetFont(font_);
  drawer_.SetColor(color_);
}

KVXImageDrawer::KVXImageDrawer(KVXImage& image)
    : KVXDrawer(ThrowIfNull(KVXImages().BeginDraw(image.GetHandle()))), image_(image.GetHandle()) {}

KVXImageDrawer::~KVXImageDrawer() { KVXImages().EndDraw(image_); }
