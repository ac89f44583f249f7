#include "plugin/editor/host_image_drawer.h"

#include <algorithm>
#include <vector>

#include "api/export_record.h"
#include "framework/core/properties/property_values.h"
#include "framework/widgets/drawer.h"
#include "ui/panes/scaled_image.h"

namespace {

// Our pixels in the editor's terms. It points into itself, so it stays where it was made.
struct PixelMap : VDPixelMap {
  PixelMap(const ConstQuadPixels& pixels, bool masked, int32_t kind) : VDPixelMap{} {
    version = masked ? kVDPixelMapMasked : kVDPixelMapPlain;
    bounds = {.top = 0, .left = 0, .bottom = pixels.bounds.Height(), .right = pixels.bounds.Width()};
    image_mode = kVDImageModeRGB;
    row_bytes = int32_t(pixels.row_bytes);
    column_bytes = sizeof(NativeQuad);
    plane_bytes = -1;  // blue comes first in memory
    samples = &pixels.base->red;
    alpha = {&pixels.base->alpha, row_bytes, column_bytes};
    mask = &alpha;
    mask_phase_row = pixels.bounds.top;
    mask_phase_column = pixels.bounds.left;
    mask_kind = kind;
  }
  PixelMap(const PixelMap&) = delete;

  VDPixelMask alpha;
};

int32_t GetDisplayKind(ColorCompMethod method, bool is_srgb) {
  if (method == ColorCompMethod::kMacintosh) return kVDDisplayGamma18;
  return method == ColorCompMethod::kWindows || is_srgb ? kVDDisplaySRGB : kVDDisplayDocumentProfile;
}

}  // namespace

VDImageDrawer::VDImageDrawer(VDDisplayPixelsProc display_pixels)
    : display_pixels_(display_pixels), can_draw_masked_(ProbeHost()) {}

bool VDImageDrawer::CanDraw(ColorCompMethod method) const {
  switch (method) {
    case ColorCompMethod::kNone:
      return true;
    case ColorCompMethod::kWindows:
    case ColorCompMethod::kMacintosh:
      return can_draw_masked_;
    case ColorCompMethod::kDocumentProfile:
      return display_pixels_ != nullptr;
  }
  return false;
}

void VDImageDrawer::Draw(KVXDrawer& drawer, const ImagePortion& portion, ColorCompMethod method) {
  method == ColorCompMethod::kNone ? DrawImagePortion(drawer, portion) : DrawThroughHost(drawer, portion, method);
}

void VDImageDrawer::DrawThroughHost(KVXDrawer& drawer, const ImagePortion& portion, ColorCompMethod method) const {
  if (display_pixels_ == nullptr) return;
  NativeQuadBuffer picture = MakePreviewPicture(portion, !can_draw_masked_);
  const QuadPixels pixels = GetQuadPixels(picture);
  if (pixels.bounds.IsEmpty()) return;
  const PixelMap map(pixels, can_draw_masked_, GetDisplayKind(method, portion.is_srgb));
  display_pixels_(&map, &map.bounds, portion.destination.top, portion.destination.left, drawer.GetHandle());
}

// Where the editor draws transparent pixels, its checkerboard shows.
bool VDImageDrawer::ProbeHost() const {
  if (display_pixels_ == nullptr) return false;
  constexpr GRect kBounds = GRect::FromSize(50, 20);
  const std::vector<NativeQuad> clear(size_t(kBounds.Width() * kBounds.Height()), NativeQuad{0, 0, 0, 0});
  KVXImage image(kBounds.Width(), kBounds.Height(), false);
  const auto draw = [&](bool masked) {
    const PixelMap map(ConstQuadPixels::Packed(kBounds, clear.data()), masked, kVDDisplaySRGB);
    return display_pixels_(&map, &map.bounds, 0, 0, KVXImageDrawer(image).GetHandle()) == kVDNoError;
  };
  // An editor that takes no mask draws these pixels black, which says nothing about its checkerboard.
  if (!draw(true)) return false;
  ReadCheckerboard(image);
  return true;
}

void VDImageDrawer::ReadCheckerboard(const KVXImage& image) {
  constexpr int32_t kUsualSize = 8;
  const auto opaque = [](NativeQuad pixel) { return NativeQuad{pixel.blue, pixel.green, pixel.red, 255}; };
  const std::span<const NativeQuad> row = image.GetRow(0);
  const auto other = std::ranges::find_if(row, [&](NativeQuad pixel) { return opaque(pixel) != opaque(row[0]); });
  PropertyScope& properties = GetDefaultProperties();
  SetPixelProperty(properties, "CheckerBoardColor1", opaque(row[0]));
  SetPixelProperty(properties, "CheckerBoardColor2", opaque(other == row.end() ? row.back() : *other));
  properties.SetInteger("CheckerBoardSize", other == row.end() ? kUsualSize : int32_t(other - row.begin()));
}
