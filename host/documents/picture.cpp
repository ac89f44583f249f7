#include "host/documents/picture.h"

#include <algorithm>
#include <cmath>
#include <cstring>

bool IsOpaque(const Picture& picture) {
  uint8_t all = 255;
  for (size_t i = 3; i < picture.rgba.size(); i += 4) all &= picture.rgba[i];
  return all == 255;
}

namespace {

// One pixel over another, neither multiplied by its alpha.
void DrawPixel(uint8_t* below, const uint8_t* above, double opacity) {
  const double alpha = above[3] / 255.0 * opacity;
  const double rest = below[3] / 255.0 * (1 - alpha);
  const double sum = alpha + rest;
  if (sum < 0.5 / 255) return;  // stays transparent, and tells no colour
  for (int c = 0; c < 3; ++c) below[c] = uint8_t(std::lround((above[c] * alpha + below[c] * rest) / sum));
  below[3] = uint8_t(std::lround(sum * 255));
}

void DrawRow(uint8_t* below, const uint8_t* above, int count, double opacity) {
  for (int x = 0; x < count; ++x, below += 4, above += 4) {
    if (above[3] == 255 && opacity == 1) {
      std::memcpy(below, above, 4);
    } else if (above[3] != 0) {
      DrawPixel(below, above, opacity);
    }
  }
}

}  // namespace

void DrawOver(Picture& canvas, const Picture& layer, int left, int top, double opacity) {
  const int64_t x0 = std::max<int64_t>(left, 0);
  const int64_t x1 = std::min<int64_t>(int64_t(left) + layer.width, canvas.width);
  const int64_t y0 = std::max<int64_t>(top, 0);
  const int64_t y1 = std::min<int64_t>(int64_t(top) + layer.height, canvas.height);
  if (x0 >= x1) return;
  for (int64_t y = y0; y < y1; ++y)
    DrawRow(canvas.Row(int(y)) + x0 * 4, layer.Row(int(y - top)) + (x0 - left) * 4, int(x1 - x0), opacity);
}
