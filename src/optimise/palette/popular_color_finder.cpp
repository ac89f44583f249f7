#include "optimise/palette/popular_color_finder.h"

#include <algorithm>

#include "optimise/palette/color_histogram.h"
#include "optimise/palette/count_by_bands.h"

CPopularColorFinder::CPopularColorFinder(const MatteSpec& matte, int precision, std::span<const NativeQuad> candidates)
    : matte_(matte), mask_(GetPrecisionMask(precision)) {
  for (const NativeQuad candidate : candidates) candidates_.push_back(candidate.ToNumber() & mask_);
}

void CPopularColorFinder::AddImage(const Tamarind::ImageTileArray& image, const GRect& rect,
                                   const Tamarind::Channel* weights, LProgressScope* progress) {
  const auto make_empty = [this] {
    CPopularColorFinder empty = *this;
    empty.table_ = {};
    return empty;
  };
  CountByBands(*this, make_empty, image, rect, weights, progress);
}

void CPopularColorFinder::AddPixels(std::span<const NativeQuad> pixels, const uint8_t* weights) {
  for (size_t i = 0; i < pixels.size(); ++i) {
    const NativeQuad color = matte_.Apply(pixels[i]);
    if (color.alpha != 0 && std::ranges::find(candidates_, color.ToNumber() & mask_) != candidates_.end()) {
      Add(ColorGroup::FromPixel(color, color.ToNumber(), weights ? weights[i] + 1u : 1u));
    }
  }
}

void CPopularColorFinder::Merge(const CPopularColorFinder& other) {
  other.table_.ForEachGroup([this](const ColorGroup& group) { Add(group); });
}

std::vector<ColorCount> CPopularColorFinder::GetTopColors(size_t limit) const {
  return IsFull() ? std::vector<ColorCount>() : table_.GetTopColors(limit);
}
