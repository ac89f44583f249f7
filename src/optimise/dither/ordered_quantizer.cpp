#include "optimise/dither/ordered_quantizer.h"

#include <algorithm>
#include <array>
#include <vector>

#include "foundation/parallel.h"
#include "foundation/rounding.h"
#include "imaging/suites/sample_math.h"

namespace {

int FindEntry(const CNearestColorCache& search, NativeQuad pixel) {
  const int pinned = search.FindPinnedIndex(pixel);
  return pinned >= 0 ? pinned : search.FindNearestIndex(pixel);
}

// How far a mixture may reach beyond the colour in each channel: further, the fewer entries there are.
int GetSpread(int color_count) {
  return color_count >= 216 ? 25 : color_count >= 125 ? 32 : color_count >= 64 ? 42 : color_count >= 27 ? 64 : 127;
}

// Sixteen entries, from dark to light, whose mean comes near a colour.
struct Mixture {
  NativeQuad color{};
  std::array<uint8_t, 16> entries{};
};

class Mixer {
 public:
  explicit Mixer(const CNearestColorCache& search)
      : search_(search), spread_(GetSpread(search.GetColorTable().GetCount())) {}

  Mixture Mix(NativeQuad color) const {
    Mixture mixture{color};
    int index = FindEntry(search_, color);
    mixture.entries.fill(uint8_t(index));
    if (GetColor(index) == color) return mixture;  // no need to dither

    std::array<int, 3> missing{};  // what the entries so far lack in red, green and blue
    std::array<uint16_t, 16> by_luminance;
    for (uint16_t& entry : by_luminance) {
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
    std::ranges::sort(by_luminance);
    std::ranges::copy(by_luminance, mixture.entries.begin());  // the low bytes
    return mixture;
  }

 private:
  NativeQuad GetColor(int index) const { return search_.GetColorTable().GetColor(index); }

  const CNearestColorCache& search_;
  int spread_;
};

// Colours come back soon in most pictures, and a mixture takes long to make.
class RecentMixtures {
 public:
  explicit RecentMixtures(const CNearestColorCache& search) : mixer_(search) {}

  const Mixture& Get(NativeQuad color) {
    Mixture& mixture = mixtures_[color.ToNumber() * 0x9E3779B9u >> (32 - kBits)];
    if (mixture.color != color) mixture = mixer_.Mix(color);
    return mixture;
  }

 private:
  static constexpr int kBits = 12;

  Mixer mixer_;
  std::vector<Mixture> mixtures_ = std::vector<Mixture>(size_t{1} << kBits);
};

}  // namespace

template <class Finder>
void CPixelQuantizer::MapPixels(const PixelRows& rows, const Finder& finder) const {
  constexpr int32_t kBandRows = 32;
  const int32_t bands = DivideUp(rows.GetCount(), kBandRows);
  const auto map_band = [&](int64_t band) {
    Finder find = finder;
    const int32_t first = int32_t(band) * kBandRows;
    for (int32_t row = first; row < std::min(first + kBandRows, rows.GetCount()); ++row) {
      EndPieceIfGivenUp();
      GPoint place{rows.rect.left, rows.rect.top + row};
      for (NativeQuad& pixel : rows.Row(row)) {
        const NativeQuad settled = Settle(pixel);
        pixel = settled.alpha == 0 ? NativeQuad{} : GetColors()[find(settled, place)];
        ++place.x;
      }
    }
  };
  ParallelRows(bands, int64_t{rows.rect.Width()} * kBandRows, map_band, [&](double done) { rows.Report(done); });
}

void COrderedQuantizer::MapRows(const PixelRows& rows) {
  MapPixels(rows, [mixtures = RecentMixtures(*search_), this](NativeQuad pixel, GPoint place) mutable {
    return mixtures.Get(pixel).entries[matrix_.At(place.x, place.y) / 16];
  });
}

void CNoDitherQuantizer::MapRows(const PixelRows& rows) {
  MapPixels(rows, [this](NativeQuad pixel, GPoint) { return FindEntry(*search_, pixel); });
}

void CExactQuantizer::MapRows(const PixelRows& rows) {
  MapPixels(rows, [this](NativeQuad pixel, GPoint) { return index_.FindIndex(pixel); });
}
