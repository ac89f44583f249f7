#pragma once

#include "foundation/regions/grect.h"

// Which part of a picture a pane shows, and where. Three kinds of points meet here: those of the image; those of the
// scaled image, which is the image times the zoom; and those of the view, from the corner of the pane's image area. A
// picture that is smaller than the area stands in its middle, a larger one always fills it.
class PaneView {
 public:
  void SetImageSize(GPoint size);
  void SetAreaSize(GPoint size);
  GRect GetArea() const { return GRect::FromSize(area_size_.x, area_size_.y); }

  double GetZoom() const { return zoom_; }
  void SetZoom(double zoom, GPoint anchor);  // what was at that point of the view comes to its middle
  double GetZoomToFit() const;               // the present zoom without an image

  // The point of the scaled image at the view's corner.
  GPoint GetScrollPosition() const { return scroll_; }
  void SetScrollPosition(GPoint position);

  GPoint GetScaledSize() const { return ImageToScaled(image_size_); }
  GRect GetVisiblePart() const;  // of the scaled image
  GRect GetImageRect() const;    // where that part lies in the view

  GPoint ViewToScaled(GPoint point) const { return point + scroll_ - GetCenteringOffset(); }
  GPoint ScaledToView(GPoint point) const { return point - scroll_ + GetCenteringOffset(); }
  GPoint ScaledToImage(GPoint point) const;
  GPoint ScaledToImageRounded(GPoint point) const;
  GPoint ImageToScaled(GPoint point) const;
  GPoint ImageToScaledRounded(GPoint point) const;

 private:
  GPoint GetCenteringOffset() const;

  GPoint image_size_;
  GPoint area_size_;
  double zoom_ = 1;
  GPoint scroll_;
};

// A rectangle of the image in the scaled image.
GRect ScaleRect(const GRect& rect, double zoom);
