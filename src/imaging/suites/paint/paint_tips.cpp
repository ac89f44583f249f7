/*
 * Fills, copies, mixes and filters the tips of the store that `PaintSetTipStore` describes.
 * Callers name tips by number, and `RowsOf` turns a number and an area into an address with the
 * store's current layout, so that call must come first and again whenever the memory changes. The
 * loops are templates over the sample type, bound at the end to one name for each depth. Most
 * don't look at the store's depth, so the caller must pick the name that fits it.
 */
#include <algorithm>

#include "imaging/suites/blend/blend_formulas16.h"
#include "imaging/suites/conversion/conversion_suite.h"
#include "imaging/suites/memory/memory_bits.h"
#include "imaging/suites/memory/memory_suite.h"
#include "imaging/suites/paint/paint_suite.h"
#include "imaging/suites/paint/tip_store.h"

namespace PaintSuite {
namespace {

// The area as bytes.
TipArea AtDepth(TipArea area, int32_t depth) {
  // Only the horizontal measures grow, since rows are already stepped in bytes: at 16 bits column
  // 3 and 10 columns become 6 and 20.
  area.column *= depth / 8;
  area.columns *= depth / 8;
  return area;
}

// The area's column counts as bytes here, so at 16 bits the area must have gone through `AtDepth`
// first.
uint8_t* FirstByte(const TipArea& area) { return RowsOf<uint8_t>(area.tip, area).base; }

template <size_t kPlanes>
void CopyToTips(const TipArea& area, const std::array<const void*, kPlanes>& planes, ptrdiff_t row_bytes,
                int32_t depth) {
  // The depth serves only to count bytes. Nothing is converted, so it has to be the depth of both
  // the planes and the store.
  TipArea bytes = AtDepth(area, depth);
  for (const void* plane : planes) {
    MemorySuite::CopyRect(static_cast<const uint8_t*>(plane), FirstByte(bytes), bytes.rows, bytes.columns, row_bytes,
                          store.row_bytes);
    ++bytes.tip;
  }
}

template <size_t kPlanes>
void CopyFromTips(const TipArea& area, const std::array<void*, kPlanes>& planes, ptrdiff_t row_bytes, int32_t depth) {
  TipArea bytes = AtDepth(area, depth);
  for (void* plane : planes) {
    MemorySuite::CopyRect(FirstByte(bytes), static_cast<uint8_t*>(plane), bytes.rows, bytes.columns, store.row_bytes,
                          row_bytes);
    ++bytes.tip;
  }
}

template <class Sample>
void ScaleTip(const TipArea& source, int32_t destination_tip, Sample factor) {
  const auto scaled = RowsOf<Sample>(destination_tip, source);
  ForTipSamples<Sample>(source, [&](Sample s, ptrdiff_t row, ptrdiff_t i, auto draw) {
    // A sample of 0 draws no noise, so how far the noise moves on depends on the tip's content. At
    // 8 bits 100 times 128 gives 12850 in 256ths, which is 50, or 51 when the noise is at least
    // 206.
    scaled.Row(row)[i] = s != 0 ? DitherScale(s, factor, draw()) : 0;
  });
}

template <class Sample>
void MixTip(const TipArea& source, PlaneRows<Sample> mixed, uint8_t amount) {
  // A full amount is a plain copy and uses up no noise.
  if (amount == 255) {
    return MemorySuite::CopyRect(RowsOf<Sample>(source.tip, source).base, mixed.base, source.rows, source.columns,
                                 store.row_bytes, store.row_bytes);
  }
  ForTipSamples<Sample, NoiseOrder::kByColumn>(source, [&](Sample s, ptrdiff_t row, ptrdiff_t i, auto draw) {
    Sample& d = mixed.Row(row)[i];
    // The amount is a byte at both depths, while the 16-bit `DitherMix` wants a 16-bit weight,
    // hence the other formula. At 8 bits, 200 moved towards 100 by 128 becomes 150 or 149.
    if constexpr (sizeof(Sample) == 1) {
      d = DitherMix(d, s, amount, draw());
    } else {
      d = BlendFormula16::Move(d, s, amount);
    }
  });
}

template <class Sample>
void MixTips(const TipArea& first, int32_t destination_tip, int32_t count, uint8_t amount) {
  if (amount == 0) return;
  // Tips are paired in rising order, so a destination that is also a later source is read after it
  // has changed.
  for (TipArea source = first; source.tip < first.tip + count; ++source.tip) {
    MixTip(source, RowsOf<Sample>(destination_tip++, source), amount);
  }
}

template <class Sample, bool kDivides>
void ScaleByTip(const TipArea& area, int32_t count, int32_t factor_tip) {
  const auto scale = [](Sample& x, Sample factor) {
    x = kDivides ? SampleDepth<Sample>::Divide(x, factor) : SampleDepth<Sample>::Mul(x, factor);
  };
  // One factor tip serves all the tips. If it lies among them it is scaled by itself, and the tips
  // after it get the changed factors.
  for (int32_t tip = area.tip; tip < area.tip + count; ++tip) {
    ForSamples(area.rows, area.columns, scale, RowsOf<Sample>(tip, area), RowsOf<Sample>(factor_tip, area));
  }
}

// Corners first, so that a neighbour that shares an edge has the last word.
template <class Sample>
void Bleed(PlaneRows<Sample> colors, PlaneRows<Sample> mask, ptrdiff_t rows, ptrdiff_t columns) {
  // Of a pair with just one covered sample, the other takes its colour; covered samples keep
  // theirs. The mask isn't updated, so colour spreads by one sample and no further.
  const auto share = [&](ptrdiff_t y, ptrdiff_t x, ptrdiff_t other_y, ptrdiff_t other_x) {
    const bool covered = mask.Row(y)[x] != 0;
    if (covered == (mask.Row(other_y)[other_x] != 0)) return;
    Sample &color = colors.Row(y)[x], &other = colors.Row(other_y)[other_x];
    color = other = covered ? color : other;
  };
  for (ptrdiff_t y = 0; y + 1 < rows; ++y) {
    for (ptrdiff_t x = 0; x + 1 < columns; ++x) {
      share(y, x, y + 1, x + 1);
      share(y, x + 1, y + 1, x);
    }
  }
  for (ptrdiff_t y = 0; y + 1 < rows; ++y) {
    for (ptrdiff_t x = 0; x < columns; ++x) share(y, x, y + 1, x);
  }
  // Later pairs overwrite earlier ones, so a covered neighbour in the row wins over one in the
  // column, and the right one over the left. Colours 10, 99, 30 with only the middle uncovered
  // become 10, 30, 30.
  for (ptrdiff_t y = 0; y < rows; ++y) {
    for (ptrdiff_t x = 0; x + 1 < columns; ++x) share(y, x, y, x + 1);
  }
}

template <class Sample>
void BleedTips(const TipArea& area, int32_t count, int32_t mask_tip) {
  for (int32_t tip = area.tip; tip < area.tip + count; ++tip) {
    Bleed(RowsOf<Sample>(tip), RowsOf<Sample>(mask_tip), area.rows, area.columns);
  }
}

template <class Sample>
void RepeatEdges(PlaneRows<Sample> area, ptrdiff_t rows, ptrdiff_t columns, TipBorders borders) {
  if (borders.top) std::copy_n(area.Row(0), columns, area.Row(-1));
  if (borders.bottom) std::copy_n(area.Row(rows - 1), columns, area.Row(rows));
  // This runs over the frame's rows too, after they are filled, which gives the corners their
  // values. On a side that isn't repeated the filter reads what the tip holds there, so the area
  // needs one sample of room all round.
  for (ptrdiff_t row = -1; row <= rows; ++row) {
    if (borders.left) area.Row(row)[-1] = area.Row(row)[0];
    if (borders.right) area.Row(row)[columns] = area.Row(row)[columns - 1];
  }
}

// The weights add up to 16.
struct Kernel {
  int corner, side, centre;
};
constexpr Kernel kBlur{1, 2, 4};
// A centre of 120 among neighbours of 100 gives (24 * 120 - 8 * 100 + 8) >> 4 = 130. Strong
// contrasts leave the sample's range, hence the clamp in `FilterTips`.
constexpr Kernel kSharpen{-1, -1, 24};

template <class Sample, Kernel kKernel>
void FilterTips(const TipArea& area, int32_t count, TipBorders borders) {
  if (area.rows < 1 || area.columns < 1) return;
  for (int32_t tip = area.tip; tip < area.tip + count; ++tip) {
    const auto samples = RowsOf<Sample>(tip, area);
    RepeatEdges(samples, area.rows, area.columns, borders);
    for (ptrdiff_t row = 0; row < area.rows; ++row) {
      Sample *above = samples.Row(row - 1), *at = samples.Row(row), *below = samples.Row(row + 1);
      for (ptrdiff_t i = 0; i < area.columns; ++i) {
        const int32_t sum = kKernel.corner * (above[i - 1] + above[i + 1] + below[i - 1] + below[i + 1]) +
                            kKernel.side * (above[i] + below[i] + at[i - 1] + at[i + 1]) + kKernel.centre * at[i];
        // The sample up and to the left is the one that no later step reads: the next column
        // starts at `above[i]`, and the next row at `at`. Storing at `at[i]` instead would feed
        // results back into the sums.
        above[i - 1] = SampleDepth<Sample>::Clamp((sum + 8) >> 4);
      }
    }
  }
}

}  // namespace

ptrdiff_t PaintSetTipStore(void* base, int32_t height, int32_t width, ptrdiff_t row_bytes, int32_t count,
                           int32_t depth) {
  store = {static_cast<uint8_t*>(base), height, width, row_bytes, count, depth};
  // This is also the distance from one tip to the next, as `RowsOf` steps over `height` rows for
  // each tip.
  return height * row_bytes;
}

void PaintGetTip(int32_t tip, void*& address, ptrdiff_t& row_bytes, int32_t& depth) {
  address = FirstByte({.tip = tip});
  row_bytes = store.row_bytes;
  depth = store.depth;
}

CopyToLoop<1>& PaintCopyToTip = CopyToTips;
CopyToLoop<3>& PaintCopyToTips3 = CopyToTips;
CopyToLoop<4>& PaintCopyToTips4 = CopyToTips;
CopyFromLoop<1>& PaintCopyFromTip = CopyFromTips;
CopyFromLoop<3>& PaintCopyFromTips3 = CopyFromTips;
CopyFromLoop<4>& PaintCopyFromTips4 = CopyFromTips;

ScaleTipLoop<uint8_t>& PaintScaleTip8 = ScaleTip;
// `MixTipsLoop` doesn't mention the sample type, so it must be spelled out; for `ScaleTip` the
// reference's type settles it.
MixTipsLoop& PaintMixTips8 = MixTips<uint8_t>;
ByTipLoop& PaintMultiplyTips8 = ScaleByTip<uint8_t, false>;
ByTipLoop& PaintDivideTips8 = ScaleByTip<uint8_t, true>;
ByTipLoop& PaintBleedTips8 = BleedTips<uint8_t>;
FilterTipsLoop& PaintBlurTips8 = FilterTips<uint8_t, kBlur>;
FilterTipsLoop& PaintSharpenTips8 = FilterTips<uint8_t, kSharpen>;

ScaleTipLoop<uint16_t>& PaintScaleTip16 = ScaleTip;
MixTipsLoop& PaintMixTips16 = MixTips<uint16_t>;
ByTipLoop& PaintMultiplyTips16 = ScaleByTip<uint16_t, false>;
ByTipLoop& PaintDivideTips16 = ScaleByTip<uint16_t, true>;
ByTipLoop& PaintBleedTips16 = BleedTips<uint16_t>;
FilterTipsLoop& PaintBlurTips16 = FilterTips<uint16_t, kBlur>;
FilterTipsLoop& PaintSharpenTips16 = FilterTips<uint16_t, kSharpen>;

void PaintFillTip(int32_t tip, uint8_t value) {
  // Whole rows are filled, with any bytes between the width and the row's end.
  const ptrdiff_t bytes = store.height * store.row_bytes;
  if (store.depth == 16) {
    std::fill_n(RowsOf<uint16_t>(tip).base, bytes / 2, Sample8To16(value));
  } else {
    std::fill_n(RowsOf<uint8_t>(tip).base, bytes, value);
  }
}

void PaintTipFromRGB(const TipArea& area, const std::array<const uint8_t*, 3>& planes, ptrdiff_t row_bytes) {
  // The area is taken without `AtDepth` and grey is written as bytes, so this is for a store of 8
  // bits.
  ConversionSuite::RGBPlanesToGray(planes[0], planes[1], planes[2], FirstByte(area), area.rows, area.columns, row_bytes,
                                   store.row_bytes);
}

void PaintTipFromRGBMasked(const TipArea& area, const std::array<const uint8_t*, 4>& planes, ptrdiff_t row_bytes) {
  ConversionSuite::RGBAPlanesToGray(planes[0], planes[1], planes[2], planes[3], FirstByte(area), area.rows,
                                    area.columns, row_bytes, store.row_bytes);
}

void PaintTipFromBits(const TipArea& area, const uint8_t* bits, int32_t bit_offset, ptrdiff_t row_bytes) {
  MemorySuite::BitsToSamples(bits, FirstByte(area), area.rows, area.columns, bit_offset, row_bytes, store.row_bytes);
}

void PaintTipToBits(const TipArea& area, uint8_t* bits, int32_t bit_offset, ptrdiff_t row_bytes) {
  MemorySuite::ThresholdToBits(FirstByte(area), bits, area.rows, area.columns, bit_offset, store.row_bytes, row_bytes);
}

void PaintTipSubtract8(int32_t source_tip, int32_t destination_tip, uint8_t amount) {
  // Taking away no more than the sample holds stops at 0 instead of wrapping: 5 less 9 gives 0.
  // Source and destination may be the same tip.
  ForSamples(
      store.height, store.width, [amount](uint8_t s, uint8_t& d) { d = s - std::min(s, amount); },
      RowsOf<uint8_t>(source_tip), RowsOf<uint8_t>(destination_tip));
}

}  // namespace PaintSuite
