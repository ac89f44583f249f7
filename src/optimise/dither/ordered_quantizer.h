#pragma once

#include <memory>

#include "optimise/dither/dither_matrices.h"
#include "optimise/dither/quantizer.h"
#include "optimise/palette/exact_color_index.h"
#include "optimise/palette/nearest_color_cache.h"

// For quantizers to which a pixel is nothing but its colour and its place: rows are worked on side by side.
class CPixelQuantizer : public CQuantizer {
 protected:
  using CQuantizer::CQuantizer;

  // Asks `find(pixel, place)` for the entry of each pixel that isn't transparent. Each band of rows has a finder of its
  // own, which may remember what it found.
  template <class Finder>
  void MapPixels(const PixelRows& rows, const Finder& finder) const;
};

// Mixes each colour that the table lacks from up to 16 entries and lets a matrix choose among them: with the 8 x 8
// pattern or with noise.
class COrderedQuantizer : public CPixelQuantizer {
 public:
  COrderedQuantizer(QuantizerTarget target, std::shared_ptr<const CNearestColorCache> search, ThresholdMatrix matrix)
      : CPixelQuantizer(std::move(target)), search_(std::move(search)), matrix_(matrix) {}

 private:
  void MapRows(const PixelRows& rows) override;

  std::shared_ptr<const CNearestColorCache> search_;
  ThresholdMatrix matrix_;
};

// Gives each pixel the nearest entry.
class CNoDitherQuantizer : public CPixelQuantizer {
 public:
  CNoDitherQuantizer(QuantizerTarget target, std::shared_ptr<const CNearestColorCache> search)
      : CPixelQuantizer(std::move(target)), search_(std::move(search)) {}

 private:
  void MapRows(const PixelRows& rows) override;

  std::shared_ptr<const CNearestColorCache> search_;
};

// For tables that hold every colour of the picture.
class CExactQuantizer : public CPixelQuantizer {
 public:
  CExactQuantizer(QuantizerTarget target, const ColorTable& table)
      : CPixelQuantizer(std::move(target)), index_(table) {}

 private:
  void MapRows(const PixelRows& rows) override;

  CExactColorIndex index_;
};
