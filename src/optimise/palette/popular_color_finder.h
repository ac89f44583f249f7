#pragma once

#include <cstdint>
#include <span>
#include <vector>

#include "imaging/pixels/tiles/image_tile_array.h"
#include "optimise/palette/color_count_table.h"
#include "optimise/palette/matte_spec.h"

class LProgressScope;

// Finds the true colours behind the popular ones of an imprecise histogram: counts, at full precision, the pixels whose
// colour that histogram would have taken for one of the candidates.
class CPopularColorFinder {
 public:
  // `candidates` are colours of a histogram with this precision.
  CPopularColorFinder(const MatteSpec& matte, int precision, std::span<const NativeQuad> candidates);

  void AddImage(const Tamarind::ImageTileArray& image, const GRect& rect, const Tamarind::Channel* weights = nullptr,
                LProgressScope* progress = nullptr);
  void AddPixels(std::span<const NativeQuad> pixels, const uint8_t* weights);
  void Merge(const CPopularColorFinder& other);

  // The most frequent first; none when there were too many different ones to count.
  std::vector<ColorCount> GetTopColors(size_t limit) const;

 private:
  bool IsFull() const { return table_.GetUsed() >= ColorCountTable::kLimit; }
  void Add(const ColorGroup& group) {
    if (!IsFull()) table_.Add(group);
  }

  MatteSpec matte_;
  uint32_t mask_;
  std::vector<uint32_t> candidates_;
  ColorCountTable table_;
};
