#include <cstring>

#include "host/window/drawer.h"
#include "host/window/look/theme.h"
#include "host/window/suites/forward.h"
#include "host/window/suites/suites.h"

namespace window {
namespace {

using Drawer = KVXDrawerBody;

void IntersectClip(Drawer& drawer, const QRect& clip) {
  drawer.SetClip(clip.isValid() ? drawer.GetClip() & clip : QRect());
}

void FrameRect(Drawer& drawer, const QRect& rect) { drawer.Frame(rect, drawer.color); }
void FillRect(Drawer& drawer, const QRect& rect) { drawer.Fill(rect, drawer.color); }
void ClearRect(Drawer& drawer, const QRect& rect) { drawer.Fill(rect, CurrentTheme().window); }
void DrawSunkenFrame(Drawer& drawer, const QRect& rect) { drawer.Frame(rect, CurrentTheme().line); }

void FillPolygon(Drawer& drawer, const KVXPoint* points, int32_t count) {
  QPolygon polygon;
  for (int32_t i = 0; points && i < count; ++i) polygon << ToQt(points[i]);
  drawer.FillPolygon(polygon);
}

void DrawIcon(Drawer& drawer, KVXIconHandle icon, QPoint top_left) {
  if (icon) drawer.DrawIcon(*icon, top_left);
}

// Two pixels at a time, as every repaint of a preview comes through here.
bool IsOpaque(const QImage& pixels) {
  constexpr quint64 kTwoAlphas = 0xFF000000FF000000;
  const int width = pixels.width();
  for (int y = 0; y < pixels.height(); ++y) {
    const auto* row = reinterpret_cast<const QRgb*>(pixels.constScanLine(y));
    quint64 common_bits = kTwoAlphas;
    for (int x = 0; x + 1 < width; x += 2) {
      quint64 two;
      std::memcpy(&two, row + x, sizeof two);
      common_bits &= two;
    }
    if ((common_bits & kTwoAlphas) != kTwoAlphas || qAlpha(row[width - 1]) != 255) return false;
  }
  return true;
}

void DrawPixels(Drawer& drawer, const uint8_t* pixels, int32_t row_bytes, const QRect& place) {
  if (!pixels || !place.isValid()) return;
  QImage picture(pixels, place.width(), place.height(), row_bytes, QImage::Format_ARGB32);
  if (IsOpaque(picture)) picture.reinterpretAsFormat(QImage::Format_RGB32);  // Qt copies that without a look
  drawer.DrawPixels(picture, place.topLeft());
}

}  // namespace

const KVXDrawerSuite kDrawerSuite = {
    .size = sizeof(KVXDrawerSuite),
    .version = kKVXDrawerSuiteVersion,
    .GetBounds = Forward<Drawer, &Drawer::GetBounds>,
    .SetClip = Forward<Drawer, &Drawer::SetClip>,
    .GetClip = Forward<Drawer, &Drawer::GetClip>,
    .IntersectClip = Forward<Drawer, IntersectClip>,
    .MoveOrigin = Forward<Drawer, &Drawer::MoveOrigin>,
    .SetColor = Forward<Drawer, &Drawer::color>,
    .GetColor = Forward<Drawer, &Drawer::color>,
    .GetStandardColor = [](int32_t number) { return ToKVX(StandardColor(number)); },
    .SetFont = Forward<Drawer, &Drawer::font>,
    .GetFont = Forward<Drawer, &Drawer::font>,
    .DrawLine = Forward<Drawer, &Drawer::DrawLine>,
    .FrameRect = Forward<Drawer, FrameRect>,
    .FillRect = Forward<Drawer, FillRect>,
    .ClearRect = Forward<Drawer, ClearRect>,
    .FillPolygon = Forward<Drawer, FillPolygon>,
    .DrawSunkenFrame = Forward<Drawer, DrawSunkenFrame>,
    .DrawText = Forward<Drawer, &Drawer::DrawText>,
    .DrawTextInRect = Forward<Drawer, &Drawer::DrawTextInRect>,
    .DrawIcon = Forward<Drawer, DrawIcon>,
    .DrawPixels = Forward<Drawer, DrawPixels>,
    .DrawThemed = Forward<Drawer, &Drawer::DrawThemed>,
};

}  // namespace window
