#include "host/documents/picture.h"

#include <zlib.h>

#include <algorithm>
#include <cmath>
#include <cstring>
#include <functional>
#include <numeric>
#include <unordered_map>
#include <unordered_set>

#include "platform/memory.h"

size_t CountPictureBytes(int width, int height) {
  const size_t bytes = size_t(width) * size_t(height) * 4;
  platform::RequireMemory(bytes);
  return bytes;
}

bool IsOpaque(const Picture& picture) {
  uint8_t all = 255;
  for (size_t i = 3; i < picture.rgba.size(); i += 4) all &= picture.rgba[i];
  return all == 255;
}

bool HasFewColors(const Picture& picture, size_t limit) {
  std::unordered_set<uint32_t> colors;
  uint32_t previous = 0;
  for (size_t i = 0; i < picture.rgba.size(); i += 4) {
    uint32_t color;
    std::memcpy(&color, &picture.rgba[i], 4);
    if (color == previous && i != 0) continue;
    previous = color;
    if (colors.insert(color).second && colors.size() > limit) return false;
  }
  return true;
}

bool HasSoftTransparency(const Picture& picture) {
  for (size_t i = 3; i < picture.rgba.size(); i += 4)
    if (picture.rgba[i] != 0 && picture.rgba[i] != 255) return true;
  return false;
}

bool PacksInto(const Picture& picture, size_t bytes) {
  constexpr size_t kBestRatio = 1032;  // of the method
  if (picture.rgba.size() > bytes * kBestRatio) return false;
  // Gradients are packed well as differences from the pixel on the left and the one above.
  std::vector<uint8_t> differences(picture.rgba.begin(), picture.rgba.end()), packed(bytes);
  for (const size_t distance : {size_t(4), size_t(picture.width) * 4})
    for (size_t i = differences.size(); i-- > distance;) differences[i] -= differences[i - distance];
  uLongf packed_bytes = uLongf(bytes);
  return compress(packed.data(), &packed_bytes, differences.data(), uLong(differences.size())) == Z_OK;
}

namespace {

// Some rows tell enough of a large picture.
int GetRowStep(const Picture& picture) {
  constexpr int kRowsToLookAt = 500;
  return 1 + picture.height / kRowsToLookAt;
}

std::vector<int64_t> CountColors(const Picture& picture) {
  std::unordered_map<uint32_t, int64_t> counts;
  for (int y = 0; y < picture.height; y += GetRowStep(picture)) {
    const uint8_t* row = picture.Row(y);
    int start = 0;  // of pixels of one colour
    for (int x = 1; x <= picture.width; ++x) {
      if (x < picture.width && std::memcmp(row + 4 * x, row + 4 * start, 4) == 0) continue;
      uint32_t color;
      std::memcpy(&color, row + 4 * start, 4);
      counts[color] += x - start;
      start = x;
    }
  }
  std::vector<int64_t> sums;
  sums.reserve(counts.size());
  for (const auto& [color, count] : counts) sums.push_back(count);
  return sums;
}

constexpr int kLittle = 3 * 24;  // the sum over red, green and blue

int Difference(const uint8_t* a, const uint8_t* b) {
  return std::abs(a[0] - b[0]) + std::abs(a[1] - b[1]) + std::abs(a[2] - b[2]);
}

}  // namespace

double MeasureGrain(const Picture& picture) {
  const auto differ_a_little = [](const uint8_t* a, const uint8_t* b) {
    const int difference = Difference(a, b);
    return difference > 0 && difference <= kLittle;
  };
  int64_t all = 0, across = 0, down = 0;
  for (int y = 1; y < picture.height; y += GetRowStep(picture)) {
    const uint8_t *row = picture.Row(y), *above = picture.Row(y - 1);
    for (int x = 1; x < picture.width; ++x, ++all) {
      across += differ_a_little(row + 4 * x, row + 4 * (x - 1));
      down += differ_a_little(row + 4 * x, above + 4 * x);
    }
  }
  return all == 0 ? 0 : double(std::min(across, down)) / double(all);
}

bool IsBlurred(const Picture& picture) {
  for (int y = 1; y < picture.height; y += GetRowStep(picture)) {
    const uint8_t *row = picture.Row(y), *above = picture.Row(y - 1);
    for (int x = 4; x < 4 * picture.width; x += 4)
      if (std::max(Difference(row + x, row + x - 4), Difference(row + x, above + x)) > kLittle) return false;
  }
  return true;
}

double MeasureFrequentColors(const Picture& picture) {
  constexpr size_t kTable = 256;
  std::vector<int64_t> counts = CountColors(picture);
  const size_t held = std::min(counts.size(), kTable);
  std::partial_sort(counts.begin(), counts.begin() + ptrdiff_t(held), counts.end(), std::greater());
  const int64_t all = std::accumulate(counts.begin() + 1, counts.end(), int64_t(0));
  const int64_t frequent = std::accumulate(counts.begin() + 1, counts.begin() + ptrdiff_t(held), int64_t(0));
  return all == 0 ? 1 : double(frequent) / double(all);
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
