#include "ui/panes/image_drawer.h"

#include <utility>

#include "foundation/null_check.h"
#include "framework/core/properties/property_values.h"
#include "framework/widgets/drawer.h"
#include "ui/panes/scaled_image.h"
#include "ui/panes/slices/slice_display_settings.h"
#include "ui/panes/slices/slice_overlay.h"

namespace {

ImageDrawer* current_drawer = nullptr;

NativeQuad ReadCellColor(Atom key, uint8_t gray) {
  NativeQuad color{gray, gray, gray, 255};
  GetPixelProperty(GetGlobalProperties(), key, color);
  return {color.blue, color.green, color.red, 255};
}

ConstQuadPixels GetScaledPixels(const ImagePortion& portion) {
  const GRect part = portion.destination.MovedBy(portion.scroll - portion.destination.Origin());
  return portion.image.GetPart(part, portion.zoom);
}

}  // namespace

Checkerboard GetPreviewCheckerboard() {
  return {ReadCellColor("CheckerBoardColor1", 0xFF), ReadCellColor("CheckerBoardColor2", 0xD7),
          GetGlobalProperties().GetInteger("CheckerBoardSize", 8)};
}

NativeQuadBuffer MakePreviewPicture(const ImagePortion& portion, bool over_checkerboard) {
  const ConstQuadPixels scaled = GetScaledPixels(portion);
  NativeQuadBuffer picture;
  picture.Allocate(scaled.bounds);
  const QuadPixels pixels = GetQuadPixels(picture);
  if (over_checkerboard) {
    FillWithCheckerboard(pixels, GetPreviewCheckerboard());
    CompositeOverChannels(scaled, pixels);
  } else {
    CopyQuadRect(scaled, pixels);
  }
  if (AreSlicesShown()) DrawSliceOverlays(portion.document, portion.zoom, pixels);
  return picture;
}

ImageDrawer::ImageDrawer() : before_(std::exchange(current_drawer, this)) {}
ImageDrawer::~ImageDrawer() { current_drawer = before_; }
ImageDrawer& ImageDrawer::GetCurrent() { return *ThrowIfNull(current_drawer); }

void ImageDrawer::Draw(KVXDrawer& drawer, const ImagePortion& portion, ColorCompMethod method) {
  NanoTrellis::Require(method == ColorCompMethod::kNone);
  DrawImagePortion(drawer, portion);
}

void ImageDrawer::DrawImagePortion(KVXDrawer& drawer, const ImagePortion& portion) {
  ConstQuadPixels pixels = GetScaledPixels(portion);
  NativeQuadBuffer picture;  // only when something shows beneath or over the image
  if (AreSlicesShown() || !AreQuadsOpaque(pixels)) {
    picture = MakePreviewPicture(portion, true);
    pixels = GetQuadPixels(picture);
  }
  drawer.DrawPixels(pixels.base, int32_t(pixels.row_bytes),
                    pixels.bounds.MovedBy(portion.destination.Origin() - pixels.bounds.Origin()));
}
