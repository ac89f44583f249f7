#pragma once

#include <cstdint>
#include <memory>
#include <optional>

#include "optimise/dither/diffusion_shares.h"
#include "optimise/dither/dither_amounts.h"
#include "optimise/dither/error_diffusion.h"
#include "optimise/dither/quantizer.h"
#include "optimise/palette/inverse_color_map.h"
#include "optimise/palette/nearest_color_cache.h"

// Passes the difference between a pixel and its entry on to the pixels around it, so that an area keeps its mean
// colour. A pixel that has exactly a pinned colour gets that entry, whatever has reached it.
class CDiffusionQuantizer : public CQuantizer {
 public:
  CDiffusionQuantizer(QuantizerTarget target, std::shared_ptr<const CNearestColorCache> search, int32_t width,
                      int percent, bool serpentine);

 protected:
  template <class Search, class SharesOf>
  void DiffuseRows(const PixelRows& rows, const Search& search, const SharesOf& shares_of);

  std::shared_ptr<const CNearestColorCache> search_;
  FixedShares shares_;

 private:
  void MapRows(const PixelRows& rows) override;

  ErrorRows<ColorError> errors_;
};

// The same with an amount of dithering that differs from pixel to pixel, by the weights of the rows.
class CVariableDiffusionQuantizer : public CDiffusionQuantizer {
 public:
  CVariableDiffusionQuantizer(QuantizerTarget target, std::shared_ptr<const CNearestColorCache> search, int32_t width,
                              int percent, int floor, bool serpentine)
      : CDiffusionQuantizer(std::move(target), std::move(search), width, percent, serpentine),
        amounts_(percent, floor) {}

 private:
  const DitherAmounts* GetAmounts() const override { return &amounts_; }
  void MapRows(const PixelRows& rows) override;

  DitherAmounts amounts_;
};

// The same, always in full, with entries that are looked up instead of searched for. It knows no pinned colours.
class CFastDiffusionQuantizer : public CDiffusionQuantizer {
 public:
  CFastDiffusionQuantizer(QuantizerTarget target, std::shared_ptr<const CInverseColorMap> map, int32_t width)
      : CDiffusionQuantizer(std::move(target), nullptr, width, 100, true), map_(std::move(map)) {}

 private:
  void MapRows(const PixelRows& rows) override;

  std::shared_ptr<const CInverseColorMap> map_;
};
