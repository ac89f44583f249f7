#include "optimise/palette/color_histogram.h"

#include <algorithm>

#include "optimise/palette/count_by_bands.h"

namespace {

constexpr uint32_t kMaxColors = 6553;  // a fuller table would become slow

}  // namespace

void CHistogram::AddImage(const Tamarind::ImageTileArray& image, const GRect& rect, const Tamarind::Channel* weights,
                          LProgressScope* progress) {
  CountByBands(*this, CHistogram(matte_), image, rect, weights, progress);
}

void CHistogram::AddPixels(std::span<const NativeQuad> pixels, const uint8_t* weights) {
  for (size_t i = 0; i < pixels.size(); ++i) {
    const NativeQuad pixel = pixels[i];
    const uint32_t weight = weights ? weights[i] + 1u : 1u;
    if (pixel.alpha != 0 && pixel.alpha != 255) partial_alpha_ += weight;
    total_ += weight;
    Add(matte_.Apply(pixel).ToNumber(), weight);
  }
}

void CHistogram::Merge(const CHistogram& other) {
  if (other.precision_ > precision_) SetPrecision(other.precision_);
  for (const ColorCount& entry : other.GetColors()) Add(entry.color.ToNumber(), entry.count);
  total_ += other.total_;
  transparent_ += other.transparent_;
  partial_alpha_ += other.partial_alpha_;
}

inline void CHistogram::Add(uint32_t color, uint64_t weight) {
  color &= GetPrecisionMask(precision_);
  if (color >> 24 == 0) {
    transparent_ += weight;
    return;
  }
  table_.Add(color, weight);
  while (table_.GetColorCount() > kMaxColors) SetPrecision(precision_ * 2);
}

void CHistogram::SetPrecision(int precision) {
  precision_ = precision;
  ColorCountTable coarser;
  for (const ColorCount& entry : table_.GetColors()) {
    coarser.Add(entry.color.ToNumber() & GetPrecisionMask(precision), entry.count);
  }
  table_ = std::move(coarser);
}
