#include <cstring>

#include "host/window/conversions.h"
#include "host/window/drawer.h"
#include "host/window/look/theme.h"
#include "host/window/suites/suites.h"

namespace window {
namespace {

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

}  // namespace

using Drawer = KVXDrawerHandle;

const KVXDrawerSuite kDrawerSuite = {
    .size = sizeof(KVXDrawerSuite),
    .version = kKVXDrawerSuiteVersion,

    .GetBounds = [](Drawer drawer) { return drawer ? ToKVX(drawer->GetBounds()) : KVXRect{}; },
    .SetClip =
        [](Drawer drawer, KVXRect clip) {
          if (drawer) drawer->SetClip(ToQt(clip));
        },
    .GetClip = [](Drawer drawer) { return drawer ? ToKVX(drawer->GetClip()) : KVXRect{}; },
    .IntersectClip =
        [](Drawer drawer, KVXRect clip) {
          if (drawer) drawer->SetClip(ToQt(clip).isValid() ? drawer->GetClip() & ToQt(clip) : QRect());
        },
    .MoveOrigin =
        [](Drawer drawer, KVXPoint offset) {
          if (drawer) drawer->MoveOrigin(ToQt(offset));
        },

    .SetColor =
        [](Drawer drawer, KVXColor color) {
          if (drawer) drawer->color = ToQt(color);
        },
    .GetColor = [](Drawer drawer) { return drawer ? ToKVX(drawer->color) : KVXColor{}; },
    .GetStandardColor = [](int32_t number) { return ToKVX(StandardColor(number)); },
    .SetFont =
        [](Drawer drawer, int32_t font) {
          if (drawer) drawer->font = font;
        },
    .GetFont = [](Drawer drawer) { return drawer ? drawer->font : 0; },

    .DrawLine =
        [](Drawer drawer, KVXPoint from, KVXPoint to) {
          if (drawer) drawer->DrawLine(ToQt(from), ToQt(to));
        },
    .FrameRect =
        [](Drawer drawer, KVXRect rect) {
          if (drawer) drawer->Frame(ToQt(rect), drawer->color);
        },
    .FillRect =
        [](Drawer drawer, KVXRect rect) {
          if (drawer) drawer->Fill(ToQt(rect), drawer->color);
        },
    .ClearRect =
        [](Drawer drawer, KVXRect rect) {
          if (drawer) drawer->Fill(ToQt(rect), CurrentTheme().window);
        },
    .FillPolygon =
        [](Drawer drawer, const KVXPoint* points, int32_t count) {
          if (!drawer || !points) return;
          QPolygon polygon;
          for (int32_t i = 0; i < count; ++i) polygon << ToQt(points[i]);
          drawer->FillPolygon(polygon);
        },
    .DrawSunkenFrame =
        [](Drawer drawer, KVXRect rect) {
          if (drawer) drawer->Frame(ToQt(rect), CurrentTheme().line);
        },

    .DrawText =
        [](Drawer drawer, const char* text, KVXPoint baseline_start) {
          if (drawer) drawer->DrawText(ToQt(text), ToQt(baseline_start));
        },
    .DrawTextInRect =
        [](Drawer drawer, const char* text, KVXRect rect, int32_t justify) {
          if (drawer) drawer->DrawTextInRect(ToQt(text), ToQt(rect), justify);
        },

    .DrawIcon =
        [](Drawer drawer, KVXIconHandle icon, KVXPoint top_left) {
          if (drawer && icon) drawer->DrawIcon(*icon, ToQt(top_left));
        },
    .DrawPixels =
        [](Drawer drawer, const uint8_t* pixels, int32_t row_bytes, KVXRect rect) {
          const QRect place = ToQt(rect);
          if (!drawer || !pixels || !place.isValid()) return;
          QImage picture(pixels, place.width(), place.height(), row_bytes, QImage::Format_ARGB32);
          if (IsOpaque(picture)) picture.reinterpretAsFormat(QImage::Format_RGB32);  // Qt copies that without a look
          drawer->DrawPixels(picture, place.topLeft());
        },
    .DrawThemed =
        [](Drawer drawer, int32_t part, KVXRect rect, uint32_t state, const char* title) {
          if (drawer) drawer->DrawThemed(part, ToQt(rect), state, ToQt(title));
        },
};

}  // namespace window
