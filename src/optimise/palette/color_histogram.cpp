/*
 * Sorts matted pixels into transparent weight and colour groups, and keeps the table small by
 * coarsening its keys. Bands are counted in histograms of their own and merged; both ways lead
 * through Add, which masks the key to the current precision and coarsens further when needed.
 */
#include "optimise/palette/color_histogram.h"

#include <utility>

#include "optimise/palette/count_by_bands.h"

namespace {

// Must stay below ColorCountTable::kLimit, since Add goes over it by one before coarsening.
constexpr uint32_t kMaxColors = 6553;  // a fuller table would become slow

}  // namespace

void CHistogram::AddImage(const Tamarind::ImageTileArray& image, const GRect& rect, const Tamarind::Channel* weights,
                          LProgressScope* progress) {
  CountByBands(
      *this, [this] { return CHistogram(matte_); }, image, rect, weights, progress);
}

void CHistogram::AddPixels(std::span<const NativeQuad> pixels, const uint8_t* weights) {
  for (size_t i = 0; i < pixels.size(); ++i) {
    const uint64_t weight = weights ? weights[i] + 1u : 1u;
    total_ += weight;
    // Looks at the alpha before the matte rules change it.
    if (pixels[i].alpha != 0 && pixels[i].alpha != 255) partial_alpha_ += weight;
    const NativeQuad color = matte_.Apply(pixels[i]);
    if (color.alpha == 0) {
      transparent_ += weight;
    } else {
      Add(ColorGroup::FromPixel(color, color.ToNumber(), weight));
    }
  }
}

void CHistogram::Merge(const CHistogram& other) {
  // The coarser precision wins; finer keys from `other` are masked in Add.
  if (other.precision_ > precision_) SetPrecision(other.precision_);
  other.table_.ForEachGroup([this](const ColorGroup& group) { Add(group); });
  total_ += other.total_;
  transparent_ += other.transparent_;
  partial_alpha_ += other.partial_alpha_;
}

inline void CHistogram::Add(ColorGroup group) {
  group.key &= GetPrecisionMask(precision_);
  table_.Add(group);
  while (table_.GetUsed() > kMaxColors) SetPrecision(precision_ * 2);
}

void CHistogram::SetPrecision(int precision) {
  precision_ = precision;
  // Regrouping adds whole channel sums, so means stay exact: at precision 4, reds 100 to 103 share
  // a key.
  const ColorCountTable finer = std::exchange(table_, {});
  finer.ForEachGroup([&](ColorGroup group) {
    group.key &= GetPrecisionMask(precision);
    table_.Add(group);
  });
}
