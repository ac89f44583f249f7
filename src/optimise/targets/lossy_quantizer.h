#pragma once

#include <array>
#include <cstdint>
#include <optional>
#include <vector>

#include "optimise/dither/diffusion_shares.h"
#include "optimise/dither/dither_amounts.h"
#include "optimise/dither/quantizer.h"
#include "optimise/targets/indexed_target.h"
#include "optimise/targets/lossy_lzw_matcher.h"

// Chooses entries so that a GIF becomes small: an entry that is near enough to the pixel's colour goes on with a run
// that the encoder knows already. Part of how far that is off is passed on to the pixels around. What repeats the frame
// before stays as it became there.
class CLossyQuantizer : public CQuantizer {
 public:
  CLossyQuantizer(QuantizerTarget target, const IndexedTargetSource& source);  // which must outlive the quantizer

 private:
  // Which pixels of some rows are as in the frame before, and what all of them became there.
  struct Repetition {
    std::vector<uint8_t> repeats;
    std::vector<uint8_t> indexes;
  };

  const DitherAmounts* GetAmounts() const override { return amounts_ ? &*amounts_ : nullptr; }
  void MapRows(const PixelRows& rows) override;
  template <class SharesOf>
  void MapRowsWith(const PixelRows& rows, const SharesOf& shares_of);

  Repetition FindRepetition(const GRect& rect) const;
  bool BecomeTheSame(NativeQuad a, NativeQuad b) const;
  int FindEntry(NativeQuad pixel) const;  // transparent pixels have one too
  int ChooseEntry(NativeQuad pixel, NativeQuad wanted, int64_t tolerance) const;

  const IndexedTargetSource& source_;
  const MatteSpec matte_;
  const bool dithers_transparency_;
  CLossyLzwMatcher matcher_;
  std::array<int64_t, 256> tolerances_;                             // by the weight in the lossiness zone
  std::array<uint8_t, ColorTable::kMaxCount> generated_entries_{};  // by final entry
  std::optional<DitherAmounts> amounts_;
  FixedShares shares_;
  ErrorRows<ColorError> errors_;
};
