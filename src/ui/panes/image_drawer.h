#pragma once

#include "foundation/values/native_quad_buffer.h"
#include "imaging/suites/display/quad_pixels.h"
#include "ui/panes/color_comp_method.h"

class CImageDocument;
class KVXDrawer;
class ScaledImage;

// A part of a picture of the document, and where it is to be shown.
struct ImagePortion {
  const CImageDocument& document;
  ScaledImage& image;
  double zoom;
  GPoint scroll;         // the point of the scaled image at the destination's corner
  GRect destination;     // in the drawer's coordinates
  bool is_srgb = false;  // its colours were converted, so the document's profile says nothing of them
};

// What stands for transparency, as the preferences have it.
Checkerboard GetPreviewCheckerboard();

// Draws as much of the portion as the image has, with the slices over it while they are shown; its bounds are those in
// the scaled image. It is opaque over the checkerboard, which is fixed to the image, and keeps its alpha without.
NativeQuadBuffer MakePreviewPicture(const ImagePortion& portion, bool over_checkerboard);

// Puts pictures on the screen, in their own colours. A subclass that can show them as other screens do takes its place:
// all panes draw through the newest drawer that lives.
class ImageDrawer {
 public:
  ImageDrawer();
  virtual ~ImageDrawer();
  ImageDrawer(const ImageDrawer&) = delete;
  ImageDrawer& operator=(const ImageDrawer&) = delete;

  static ImageDrawer& GetCurrent();  // there must be one

  virtual bool CanDraw(ColorCompMethod method) const { return method == ColorCompMethod::kNone; }
  // A method that it can't draw fails an assertion.
  virtual void Draw(KVXDrawer& drawer, const ImagePortion& portion, ColorCompMethod method);

 protected:
  virtual void DrawImagePortion(KVXDrawer& drawer, const ImagePortion& portion);

 private:
  ImageDrawer* before_;
};
