#pragma once

#include <cstdint>
#include <span>
#include <vector>

#include "foundation/regions/grect.h"
#include "foundation/values/native_quad.h"
#include "imaging/pixels/tiles/image_tile_array.h"
#include "optimise/palette/color_count_table.h"
#include "optimise/palette/matte_spec.h"

class LProgressScope;

// Which colours occur in a picture, and how often. Colours count as the matte rules make them.
//
// A picture with too many colours is counted less precisely: colours whose channels differ by less than 2, 4, 8 …
// levels become one, their mean. The result doesn't depend on how many threads did the work.
class CHistogram {
 public:
  explicit CHistogram(const MatteSpec& matte) : matte_(matte) {}

  // Counts the pixels of `rect`, each with a weight of 1 and, when there are `weights`, their value there on top.
  void AddImage(const Tamarind::ImageTileArray& image, const GRect& rect, const Tamarind::Channel* weights = nullptr,
                LProgressScope* progress = nullptr);
  void AddPixels(std::span<const NativeQuad> pixels, const uint8_t* weights);
  void Merge(const CHistogram& other);

  const MatteSpec& GetMatteSpec() const { return matte_; }
  int GetPrecision() const { return precision_; }  // how many levels count as one: 1, 2, 4 … 64
  uint64_t GetTotalCount() const { return total_; }
  uint64_t GetTransparentCount() const { return transparent_; }
  uint64_t GetPartialAlphaCount() const { return partial_alpha_; }  // weight of pixels neither opaque nor transparent

  // What isn't transparent.
  std::vector<ColorCount> GetColors() const { return table_.GetColors(); }
  std::vector<ColorCount> GetTopColors(size_t limit) const { return table_.GetTopColors(limit); }

 private:
  void Add(ColorGroup group);
  void SetPrecision(int precision);

  MatteSpec matte_;
  int precision_ = 1;
  uint64_t total_ = 0;
  uint64_t transparent_ = 0;
  uint64_t partial_alpha_ = 0;
  ColorCountTable table_;
};

// Keeps the bits of a pixel that count at a precision.
constexpr uint32_t GetPrecisionMask(int precision) { return uint32_t(256 - precision) * 0x01010101u; }
