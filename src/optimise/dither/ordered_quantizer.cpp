#include "optimise/dither/ordered_quantizer.h"

#include <algorithm>
#include <array>

#include "foundation/parallel.h"
#include "imaging/suites/sample_math.h"

namespace {

// Replaces each pixel that isn't transparent by the colour of the entry that `find(pixel, place)` gives it. Each row
// starts with a finder of its own.
template <class Finder>
void MapPixels(const PixelRows& rows, const OutputColors& colors, const Finder& finder) {
  ParallelFor(rows.GetCount(), [&](int64_t row) {
    Finder find = finder;
    GPoint place{rows.rect.left, int32_t(rows.rect.top + row)};
    for (NativeQuad& pixel : rows.Row(row)) {
      pixel = pixel.alpha == 0 ? NativeQuad{} : colors[find(pixel, place)];
      ++place.x;
    }
  });
}

int FindEntry(const CNearestColorCache& search, NativeQuad pixel) {
  const int pinned = search.FindPinnedIndex(pixel);
  return pinned >= 0 ? pinned : search.FindNearestIndex(pixel);
}

// How far a mixture may reach beyond the colour in each channel: further, the fewer entries there are.
int GetSpread(int color_count) {
  return color_count >= 216 ? 25 : color_count >= 125 ? 32 : color_count >= 64 ? 42 : color_count >= 27 ? 64 : 127;
}

// Sixteen entries, from dark to light, whose mean comes near a colour.
class Mixture {
 public:
  explicit Mixture(const CNearestColorCache& search)
      : search_(search), spread_(GetSpread(search.GetColorTable().GetCount())) {}

  int operator()(NativeQuad pixel, const ThresholdMatrix& matrix, GPoint place) {
    if (pixel != color_) Mix(pixel);
    return entries_[matrix.At(place.x, place.y) / 16] & 255;
  }

 private:
  void Mix(NativeQuad color) {
    color_ = color;
    int index = FindEntry(search_, color);
    if (GetColor(index) == color) return entries_.fill(uint16_t(index));  // no need to dither

    std::array<int, 3> missing{};  // what the entries so far lack in red, green and blue
    for (uint16_t& entry : entries_) {
      const NativeQuad chosen = GetColor(index);
      entry = uint16_t(Luminance(chosen.red, chosen.green, chosen.blue) << 8 | index);
      const auto next = [&](int& lack, int wanted, int got) {
        lack += wanted - got;
        return uint8_t(std::clamp(std::clamp(wanted + (lack >> 1), wanted - spread_, wanted + spread_), 0, 255));
      };
      const uint8_t red = next(missing[0], color.red, chosen.red), green = next(missing[1], color.green, chosen.green),
                    blue = next(missing[2], color.blue, chosen.blue);
      index = search_.FindNearestIndex({blue, green, red, 255});
    }
    std::ranges::sort(entries_);
  }
  NativeQuad GetColor(int index) const { return search_.GetColorTable().GetColor(index); }

  const CNearestColorCache& search_;
  int spread_;
  NativeQuad color_{};                  // transparent: none yet
  std::array<uint16_t, 16> entries_{};  // brightness, then index
};

}  // namespace

void COrderedQuantizer::MapRows(const PixelRows& rows) {
  MapPixels(rows, GetColors(), [mixture = Mixture(*search_), this](NativeQuad pixel, GPoint place) mutable {
    return mixture(pixel, matrix_, place);
  });
}

void CNoDitherQuantizer::MapRows(const PixelRows& rows) {
  MapPixels(rows, GetColors(), [this](NativeQuad pixel, GPoint) { return FindEntry(*search_, pixel); });
}

void CExactQuantizer::MapRows(const PixelRows& rows) {
  MapPixels(rows, GetColors(), [this](NativeQuad pixel, GPoint) { return index_.FindIndex(pixel); });
}
