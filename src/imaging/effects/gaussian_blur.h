#pragma once

#include <cstddef>
#include <cstdint>
#include <span>
#include <vector>

// Weights of a blur along one line, from left to right; they add up to 256. None for a sigma above 3. Saved pictures
// depend on them to the last bit.
std::vector<uint16_t> BuildGaussianWeights(float sigma);

// Finer ones that add up to 1024, for any sigma, up to 250 on either side. The middle one takes up what rounding left
// over, which in a very wide blur can make it negative.
std::vector<int32_t> BuildFineGaussianWeights(double sigma);

// Radii of running averages that come close to a wide blur when they follow each other, the largest first. It aims at
// five of them, or at three, and adds small ones for what is left.
std::vector<int> PlanBoxPasses(float sigma, bool three_passes = false);

// One row of a blur with an odd number of weights that add up to 256. A pixel's neighbours lie `neighbour` bytes apart.
void WeighNeighbours(const uint8_t* source, uint8_t* destination, int32_t columns, ptrdiff_t neighbour,
                     std::span<const uint16_t> weights);

// A Gaussian blur of planes of bytes, first along the rows, then along the columns. `sigma` is its standard deviation
// in pixels. A narrow blur weighs each pixel's neighbours and needs to read them, also outside the area; a wide one
// takes running averages and continues the area's own edge pixels instead. An object may be used by several threads.
class GaussianBlur {
 public:
  static constexpr size_t kMaxTaps = 13;  // more weights cost more than running averages

  explicit GaussianBlur(float sigma);
  GaussianBlur(float sigma, bool is_narrow);  // above a sigma of 3 it is wide anyway

  bool ChangesAnything() const { return weights_.size() > 1 || !box_radii_.empty(); }
  // How many pixels around the area must be readable.
  int32_t GetMargin() const { return static_cast<int32_t>(weights_.size() / 2); }

  // `source` is the first pixel of the area. Source and destination must not overlap.
  void BlurRows(const uint8_t* source, uint8_t* destination, int32_t rows, int32_t columns, ptrdiff_t source_row_bytes,
                ptrdiff_t destination_row_bytes) const;
  void BlurColumns(const uint8_t* source, uint8_t* destination, int32_t rows, int32_t columns,
                   ptrdiff_t source_row_bytes, ptrdiff_t destination_row_bytes) const;

 private:
  std::vector<uint16_t> weights_;  // empty for a wide blur
  std::vector<int> box_radii_;     // empty for a narrow one
};
