#include "ui/panes/pane_view.h"

#include <algorithm>

#include "foundation/rounding.h"
#include "imaging/geometry/zoom_ladder.h"

void PaneView::SetImageSize(GPoint size) {
  image_size_ = size;
  SetScrollPosition(scroll_);
}

void PaneView::SetAreaSize(GPoint size) {
  area_size_ = size.Max({0, 0});
  SetScrollPosition(scroll_);
}

void PaneView::SetZoom(double zoom, GPoint anchor) {
  zoom = std::clamp(zoom, kMinZoom, kMaxZoom);
  const GPoint middle = ViewToScaled(anchor) * (zoom / zoom_);
  zoom_ = zoom;
  SetScrollPosition(middle - GPoint{area_size_.x / 2, area_size_.y / 2});
}

double PaneView::GetZoomToFit() const {
  if (image_size_.x <= 0 || image_size_.y <= 0) return zoom_;
  return std::min(double(area_size_.x) / image_size_.x, double(area_size_.y) / image_size_.y);
}

// Without an image there is nothing to hold the position against: it is kept for the one to come.
void PaneView::SetScrollPosition(GPoint position) {
  scroll_ = image_size_ == GPoint{} ? position : position.Min(GetScaledSize() - area_size_).Max({0, 0});
}

GRect PaneView::GetVisiblePart() const {
  const GRect part = GetArea().MovedBy(scroll_).Intersection(GRect::FromSize(GetScaledSize().x, GetScaledSize().y));
  return part.IsEmpty() ? GRect{} : part;
}

GRect PaneView::GetImageRect() const {
  const GRect part = GetVisiblePart();
  return GRect::FromSize(part.Width(), part.Height()).MovedBy(GetCenteringOffset());
}

GPoint PaneView::GetCenteringOffset() const {
  const GRect part = GetVisiblePart();
  return GPoint{(area_size_.x - 1 - part.Width()) / 2, (area_size_.y - 1 - part.Height()) / 2}.Max({0, 0});
}

GPoint PaneView::ScaledToImage(GPoint point) const { return {int32_t(point.x / zoom_), int32_t(point.y / zoom_)}; }

GPoint PaneView::ScaledToImageRounded(GPoint point) const {
  return {RoundToLong(point.x / zoom_), RoundToLong(point.y / zoom_)};
}

GPoint PaneView::ImageToScaled(GPoint point) const { return point * zoom_; }

GPoint PaneView::ImageToScaledRounded(GPoint point) const {
  return {RoundToLong(point.x * zoom_), RoundToLong(point.y * zoom_)};
}

GRect ScaleRect(const GRect& rect, double zoom) {
  // Slices may lie anywhere that 32 bits reach; this leaves room to add to their edges.
  constexpr double kFar = 1 << 29;
  const auto scale = [zoom, kFar](int32_t edge) { return int32_t(std::clamp(edge * zoom, -kFar, kFar)); };
  return {scale(rect.left), scale(rect.top), scale(rect.right), scale(rect.bottom)};
}
