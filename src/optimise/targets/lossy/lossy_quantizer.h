#pragma once

#include <array>
#include <cstdint>
#include <optional>
#include <vector>

#include "optimise/dither/diffusion_shares.h"
#include "optimise/dither/dither_amounts.h"
#include "optimise/dither/quantizer.h"
#include "optimise/targets/frames/frame_differ.h"
#include "optimise/targets/indexed_target.h"
#include "optimise/targets/lossy/lossy_lzw_matcher.h"

// Chooses entries so that one area of one frame of a GIF becomes small: an entry that is near enough to the pixel's
// colour goes on with a run that the encoder knows already. Part of how far that is off is passed on to the pixels
// around.
class CLossyQuantizer : public CQuantizer {
 public:
  // What the area is drawn over. Where the frame before shows through, what repeats it stays as it became there. That
  // takes a transparent entry.
  enum class Ground { kNothing, kCoveredFrame, kShownFrame };

  CLossyQuantizer(const IndexedTargetSource& source, int32_t width, Ground ground);  // `source` must outlive it

  int64_t FinishCount() { return matcher_.FinishCount(); }  // bytes of image data, after the last row

 private:
  using Likeness = CFrameDiffer::Likeness;

  // How the pixels of some rows compare with the frame before, and what they became there.
  struct Past {
    std::vector<Likeness> likeness;
    std::vector<uint8_t> indexes;
  };

  const DitherAmounts* GetAmounts() const override { return amounts_ ? &*amounts_ : nullptr; }
  void MapRows(const PixelRows& rows) override;
  template <class SharesOf>
  void MapRowsWith(const PixelRows& rows, const SharesOf& shares_of);

  Past ReadPast(const GRect& rect) const;
  std::vector<uint8_t> ReadLossWeights(const GRect& rect) const;
  bool Stays(NativeQuad pixel, Likeness likeness, int shown) const;
  bool IsCleared(NativeQuad color) const;
  int ChooseEntry(NativeQuad pixel, NativeQuad wanted, int64_t tolerance, int hole, bool repeats) const;

  const IndexedTargetSource& source_;
  const ColorTable colors_;  // as generated; transparent where the file is
  const bool has_cleared_colors_;
  const int transparent_;  // -1 when the table has no such entry
  const bool follows_;
  const bool shows_through_;
  CLossyLzwMatcher matcher_;
  std::array<int64_t, 256> tolerances_;                             // by the weight in the lossiness zone
  std::array<uint8_t, ColorTable::kMaxCount> generated_entries_{};  // by final entry
  std::optional<DitherAmounts> amounts_;
  FixedShares shares_;
  ErrorRows<ColorError> errors_;
};
