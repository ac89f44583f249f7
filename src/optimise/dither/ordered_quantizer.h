#pragma once

#include <memory>

#include "optimise/dither/dither_matrices.h"
#include "optimise/dither/quantizer.h"
#include "optimise/palette/exact_color_index.h"
#include "optimise/palette/nearest_color_cache.h"

// Quantizers for which a pixel depends on nothing but itself and its place, so that rows are worked on side by side.

// Mixes each colour that the table lacks from up to 16 entries and lets a matrix choose among them: with the 8 x 8
// pattern or with noise.
class COrderedQuantizer : public CQuantizer {
 public:
  COrderedQuantizer(QuantizerTarget target, std::shared_ptr<const CNearestColorCache> search, ThresholdMatrix matrix)
      : CQuantizer(std::move(target)), search_(std::move(search)), matrix_(matrix) {}

 private:
  void MapRows(const PixelRows& rows) override;

  std::shared_ptr<const CNearestColorCache> search_;
  ThresholdMatrix matrix_;
};

// Gives each pixel the nearest entry.
class CNoDitherQuantizer : public CQuantizer {
 public:
  CNoDitherQuantizer(QuantizerTarget target, std::shared_ptr<const CNearestColorCache> search)
      : CQuantizer(std::move(target)), search_(std::move(search)) {}

 private:
  void MapRows(const PixelRows& rows) override;

  std::shared_ptr<const CNearestColorCache> search_;
};

// For tables that hold every colour of the picture.
class CExactQuantizer : public CQuantizer {
 public:
  CExactQuantizer(QuantizerTarget target, const ColorTable& table) : CQuantizer(std::move(target)), index_(table) {}

 private:
  void MapRows(const PixelRows& rows) override;

  CExactColorIndex index_;
};
