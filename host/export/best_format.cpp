#include "host/export/best_format.h"

#include <zlib.h>

#include <algorithm>
#include <cstdlib>
#include <cstring>
#include <functional>
#include <numeric>
#include <unordered_map>

#include "platform/png_prediction.h"

namespace {

// Whether pixels are neither transparent nor opaque anywhere.
bool HasSoftTransparency(const Picture& picture) {
  for (size_t i = 3; i < picture.rgba.size(); i += 4)
    if (picture.rgba[i] != 0 && picture.rgba[i] != 255) return true;
  return false;
}

// Whether the pixels take at most so many bytes when they are packed without loss.
bool PacksInto(const Picture& picture, size_t bytes) {
  if (picture.rgba.size() > bytes * platform::kMostUnpacked) return false;
  // Gradients are packed well as differences from the pixel on the left and the one above.
  std::vector<uint8_t> differences(picture.rgba.begin(), picture.rgba.end()), packed(bytes);
  for (const size_t distance : {size_t(4), size_t(picture.width) * 4})
    for (size_t i = differences.size(); i-- > distance;) differences[i] -= differences[i - distance];
  uLongf packed_bytes = uLongf(bytes);
  return compress(packed.data(), &packed_bytes, differences.data(), uLong(differences.size())) == Z_OK;
}

// Some rows tell enough of a large picture.
int GetRowStep(const Picture& picture) {
  constexpr int kRowsToLookAt = 500;
  return 1 + picture.height / kRowsToLookAt;
}

struct Grain {
  double share = 0;        // of the pixels that differ a little from their neighbours, across and down
  bool is_blurred = true;  // none differs much
};

// In a drawing neighbours are alike or differ much.
Grain MeasureGrain(const Picture& picture) {
  constexpr int kLittle = 3 * 24;  // the sum over red, green and blue
  const auto difference = [](const uint8_t* a, const uint8_t* b) {
    return std::abs(a[0] - b[0]) + std::abs(a[1] - b[1]) + std::abs(a[2] - b[2]);
  };
  int64_t all = 0, across = 0, down = 0;
  int largest = 0;
  for (int y = 1; y < picture.height; y += GetRowStep(picture)) {
    const uint8_t *pixel = picture.Row(y), *above = picture.Row(y - 1);
    for (int x = 1; x < picture.width; ++x, ++all) {
      const int left = difference(pixel + 4 * x, pixel + 4 * (x - 1)), top = difference(pixel + 4 * x, above + 4 * x);
      across += left > 0 && left <= kLittle;
      down += top > 0 && top <= kLittle;
      largest = std::max({largest, left, top});
    }
  }
  return {all == 0 ? 0 : double(std::min(across, down)) / double(all), largest <= kLittle};
}

// How many pixels have each colour. Ends where there are more than `limit`.
std::vector<int64_t> CountColors(const Picture& picture, size_t limit = SIZE_MAX) {
  std::unordered_map<uint32_t, int64_t> counts;
  for (int y = 0; y < picture.height && counts.size() <= limit; y += GetRowStep(picture)) {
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
  for (const auto& [color, sum] : counts) sums.push_back(sum);
  return sums;
}

bool HasFewColors(const Picture& picture, size_t limit) { return CountColors(picture, limit).size() <= limit; }

// The share of pixels whose colour a table of 256 would hold, were the most frequent colours in it. The ground, which
// is the most frequent of all, doesn't count.
double MeasureFrequentColors(const Picture& picture) {
  constexpr size_t kTable = 256;
  std::vector<int64_t> counts = CountColors(picture);
  const size_t held = std::min(counts.size(), kTable);
  std::partial_sort(counts.begin(), counts.begin() + ptrdiff_t(held), counts.end(), std::greater());
  const int64_t all = std::accumulate(counts.begin() + 1, counts.end(), int64_t(0));
  const int64_t frequent = std::accumulate(counts.begin() + 1, counts.begin() + ptrdiff_t(held), int64_t(0));
  return all == 0 ? 1 : double(frequent) / double(all);
}

// Smooth letters and shadows alone bring thousands of colours, but most pixels of a drawing have one of a few. What was
// a JPEG has the noise of one, which tables hold badly. A photograph in greys has no more colours than a GIF can hold.
bool IsPhotograph(const Picture& picture) {
  constexpr size_t kPaletteColors = 256;
  // Smooth skies and plain backdrops take up much of a photograph. Where all is smooth, only gradients have less grain.
  constexpr double kGrainOfBlur = 0.1, kGrainOfGreys = 1 / 6.0, kGrainOfColors = 1 / 3.0, kColorsOfDrawings = 0.5;
  if (picture.was_jpeg) return true;
  const auto [grain, is_blurred] = MeasureGrain(picture);
  if (grain > kGrainOfBlur && is_blurred) return true;
  if (HasFewColors(picture, kPaletteColors)) return grain > kGrainOfGreys;
  return grain > kGrainOfColors || MeasureFrequentColors(picture) < kColorsOfDrawings;
}

}  // namespace

FormatRow FindBestFormat(const Document& document, double pixels, FormatRow with_table) {
  constexpr size_t kFlatColors = 32, kColorTableBytes = 3 * 256;
  const Picture& picture = document.frames[0].picture;
  const bool is_transparent = document.has_transparency, may_be_png = with_table == kPNG8;
  const bool is_scaled = pixels != double(document.width) * document.height;
  if (document.frames.size() > 1) return with_table;
  if (is_transparent && HasSoftTransparency(picture)) return kPNG24;
  if (is_transparent && is_scaled && may_be_png) return kPNG24;  // its hard edges become soft
  if (HasFewColors(picture, kFlatColors)) return with_table;
  // Flags, icons and small gradients take less than a colour table alone, or the tables of a JPEG.
  if (may_be_png && !picture.was_jpeg &&
      (pixels * 3 <= kColorTableBytes || (!is_scaled && PacksInto(picture, kColorTableBytes))))
    return kPNG24;
  return !is_transparent && IsPhotograph(picture) ? kJPEG : with_table;
}
