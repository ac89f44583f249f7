// The inner loops of brushes: a store of tips (small planes of coverage or colour), what shapes them, and the dabs
// that lay them on planes. Brushes made from pictures are in `paint_pyramid.h`.
//
// At 8 bits products are rounded up or down at random, so that many faint dabs add up as they should. The store and
// the position in the noise are the process's: painting belongs to one thread. Rectangles are given as in
// `MemorySuite`, and the planes of one call share their row bytes.
#pragma once

#include <array>
#include <cstddef>
#include <cstdint>

#include "imaging/suites/suite_table.h"

namespace PaintSuite {

// --- The store

// `count` tips one after another, with samples of 8 or 16 bits. The memory stays the caller's. Answers a tip's bytes.
ptrdiff_t PaintSetTipStore(void* base, int32_t height, int32_t width, ptrdiff_t row_bytes, int32_t count,
                           int32_t depth);
void PaintGetTip(int32_t tip, void*& address, ptrdiff_t& row_bytes, int32_t& depth);

// Tips are never paged out, so there is nothing to prepare.
inline void PaintTouchTips(int32_t /*first*/, int32_t /*count*/) {}
inline void PaintNothing() {}
inline bool PaintReturnFalse() { return false; }

// A rectangle of one tip. Other tips of the same call are taken at the same place.
struct TipArea {
  int32_t tip = 0;
  int32_t row = 0;
  int32_t column = 0;
  int32_t rows = 0;
  int32_t columns = 0;
};

// --- Dabs: the planes move towards a colour as far as the tip covers them

template <class Sample, size_t kPlanes>
struct Dabs {
  using Planes = const std::array<Sample*, kPlanes>&;
  using Color = const std::array<Sample, kPlanes>&;

  using Plain = void(const TipArea& coverage, Planes, ptrdiff_t row_bytes, Color);
  using Opacity = void(const TipArea& coverage, Planes, ptrdiff_t row_bytes, Color, Sample opacity);
  // The colours are those of the source tip and of the tips after it.
  using Source = void(const TipArea& coverage, int32_t source_tip, Planes, ptrdiff_t row_bytes);
  using SourceOpacity = void(const TipArea& coverage, int32_t source_tip, Planes, ptrdiff_t row_bytes, Sample opacity);
  // All or nothing: the colour goes where the tip reaches the threshold.
  using Stamp = void(const TipArea& coverage, Sample threshold, Planes, ptrdiff_t row_bytes, Color);
};

extern Dabs<uint8_t, 1>::Plain& PaintDab8;
extern Dabs<uint8_t, 1>::Opacity& PaintDabOpacity8;
extern Dabs<uint8_t, 1>::Source& PaintDabSource8;
extern Dabs<uint8_t, 1>::SourceOpacity& PaintDabSourceOpacity8;
extern Dabs<uint8_t, 1>::Stamp& PaintStampThreshold8;
extern Dabs<uint8_t, 3>::Plain& PaintDab8x3;
extern Dabs<uint8_t, 3>::Opacity& PaintDabOpacity8x3;
extern Dabs<uint8_t, 3>::Source& PaintDabSource8x3;
extern Dabs<uint8_t, 3>::SourceOpacity& PaintDabSourceOpacity8x3;
extern Dabs<uint8_t, 3>::Stamp& PaintStampThreshold8x3;
extern Dabs<uint8_t, 4>::Plain& PaintDab8x4;
extern Dabs<uint8_t, 4>::Opacity& PaintDabOpacity8x4;
extern Dabs<uint8_t, 4>::Source& PaintDabSource8x4;
extern Dabs<uint8_t, 4>::SourceOpacity& PaintDabSourceOpacity8x4;
extern Dabs<uint8_t, 4>::Stamp& PaintStampThreshold8x4;

extern Dabs<uint16_t, 1>::Plain& PaintDab16;
extern Dabs<uint16_t, 1>::Opacity& PaintDabOpacity16;
extern Dabs<uint16_t, 1>::Source& PaintDabSource16;
extern Dabs<uint16_t, 1>::SourceOpacity& PaintDabSourceOpacity16;
extern Dabs<uint16_t, 1>::Stamp& PaintStampThreshold16;
extern Dabs<uint16_t, 3>::Plain& PaintDab16x3;
extern Dabs<uint16_t, 3>::Opacity& PaintDabOpacity16x3;
extern Dabs<uint16_t, 3>::Source& PaintDabSource16x3;
extern Dabs<uint16_t, 3>::SourceOpacity& PaintDabSourceOpacity16x3;
extern Dabs<uint16_t, 3>::Stamp& PaintStampThreshold16x3;
extern Dabs<uint16_t, 4>::Plain& PaintDab16x4;
extern Dabs<uint16_t, 4>::Opacity& PaintDabOpacity16x4;
extern Dabs<uint16_t, 4>::Source& PaintDabSource16x4;
extern Dabs<uint16_t, 4>::SourceOpacity& PaintDabSourceOpacity16x4;
extern Dabs<uint16_t, 4>::Stamp& PaintStampThreshold16x4;

// These only ever lighten.
extern Dabs<uint8_t, 1>::Plain& PaintDabLighten8;
extern Dabs<uint8_t, 1>::Stamp& PaintStampThresholdMax8;
extern Dabs<uint16_t, 1>::Plain& PaintDabLighten16;
extern Dabs<uint16_t, 1>::Stamp& PaintStampThresholdMax16;

void PaintStampThreshold1(const TipArea& coverage, uint8_t threshold, uint8_t* bits, int32_t bit_offset,
                          ptrdiff_t row_bytes, bool set);

// Joins the dab to an alpha plane, and writes its share of the result, by which colours are then mixed, to a tip. The
// alpha rises towards full, towards a cap, or towards the caps of a tip.
template <class Sample>
struct Accumulations {
  using Plain = void(const TipArea& dab, int32_t share_tip, Sample* alpha, ptrdiff_t row_bytes);
  using Capped = void(const TipArea& dab, int32_t share_tip, Sample* alpha, ptrdiff_t row_bytes, Sample cap);
  using CapTip = void(const TipArea& dab, int32_t share_tip, int32_t cap_tip, Sample* alpha, ptrdiff_t row_bytes);
};
extern Accumulations<uint8_t>::Plain& PaintAccumulate8;
extern Accumulations<uint8_t>::Capped& PaintAccumulateCapped8;
extern Accumulations<uint8_t>::CapTip& PaintAccumulateCapTip8;
extern Accumulations<uint16_t>::Plain& PaintAccumulate16;
extern Accumulations<uint16_t>::Capped& PaintAccumulateCapped16;
extern Accumulations<uint16_t>::CapTip& PaintAccumulateCapTip16;

// --- Making tips

enum class TipFalloff : int32_t { kBell = 0, kLinear = 1 };

// An ellipse. Distances from its centre, in sixteenths of a pixel, are turned by `cosine` and `sine` and divided by
// the radii; the tip ends where that gives 65536.
struct TipShape {
  int32_t row_phase = 2;  // the centre lies (phase - 2) / 4 pixels from the first sample
  int32_t column_phase = 2;
  int32_t radius_x = 0;
  int32_t radius_y = 0;
  int32_t cosine = 0;
  int32_t sine = 0;
  TipFalloff falloff = TipFalloff::kBell;
  uint16_t feather = 0;  // the width of the soft edge, of 65536
};

template <class Sample>
using RenderLoop = void(Sample* plane, int32_t rows, int32_t columns, ptrdiff_t row_bytes, const TipShape& shape);
extern RenderLoop<uint8_t>& PaintRenderTip8;
extern RenderLoop<uint16_t>& PaintRenderTip16;

// The bell from the inside of the soft edge outwards, in 256ths of an 8-bit level.
const std::array<uint16_t, 1024>& GetTipFalloff();

// The whole tip; the value is widened for a store of 16 bits.
void PaintFillTip(int32_t tip, uint8_t value);

// Each plane has a tip, from the area's on.
template <size_t kPlanes>
using CopyToLoop = void(const TipArea& area, const std::array<const void*, kPlanes>& planes, ptrdiff_t row_bytes,
                        int32_t depth);
template <size_t kPlanes>
using CopyFromLoop = void(const TipArea& area, const std::array<void*, kPlanes>& planes, ptrdiff_t row_bytes,
                          int32_t depth);
extern CopyToLoop<1>& PaintCopyToTip;
extern CopyToLoop<3>& PaintCopyToTips3;
extern CopyToLoop<4>& PaintCopyToTips4;
extern CopyFromLoop<1>& PaintCopyFromTip;
extern CopyFromLoop<3>& PaintCopyFromTips3;
extern CopyFromLoop<4>& PaintCopyFromTips4;

// The luminance, times the fourth plane where there is one.
void PaintTipFromRGB(const TipArea& area, const std::array<const uint8_t*, 3>& planes, ptrdiff_t row_bytes);
void PaintTipFromRGBMasked(const TipArea& area, const std::array<const uint8_t*, 4>& planes, ptrdiff_t row_bytes);

// A set bit is black.
void PaintTipFromBits(const TipArea& area, const uint8_t* bits, int32_t bit_offset, ptrdiff_t row_bytes);
void PaintTipToBits(const TipArea& area, uint8_t* bits, int32_t bit_offset, ptrdiff_t row_bytes);

// --- Changing tips; a count means that many tips, from the area's on

void PaintTipSubtract8(int32_t source_tip, int32_t destination_tip, uint8_t amount);

// Scales the whole tip by `scale` / 255, about the centre that the phases give as in `TipShape`.
void PaintResampleTip8(int32_t source_tip, int32_t destination_tip, int32_t scratch_tip, int32_t row_phase,
                       int32_t column_phase, int32_t scale);

template <class Sample>
using ScaleTipLoop = void(const TipArea& source, int32_t destination_tip, Sample factor);
extern ScaleTipLoop<uint8_t>& PaintScaleTip8;
extern ScaleTipLoop<uint16_t>& PaintScaleTip16;

using MixTipsLoop = void(const TipArea& source, int32_t destination_tip, int32_t count, uint8_t amount);
extern MixTipsLoop &PaintMixTips8, &PaintMixTips16;

using ByTipLoop = void(const TipArea& area, int32_t count, int32_t other_tip);
extern ByTipLoop &PaintMultiplyTips8, &PaintMultiplyTips16, &PaintDivideTips8, &PaintDivideTips16;

// Samples outside the other tip's coverage take the colour of a covered neighbour, so that scaling pulls in no stray
// colour.
extern ByTipLoop &PaintBleedTips8, &PaintBleedTips16;

// The sides on which the area's edge is repeated into the frame of one sample that the filters read.
struct TipBorders {
  bool top = true;
  bool bottom = true;
  bool left = true;
  bool right = true;
};

// Filters of 3 by 3. They work in place by storing the result one row up and one column to the left.
using FilterTipsLoop = void(const TipArea& area, int32_t count, TipBorders borders);
extern FilterTipsLoop &PaintBlurTips8, &PaintBlurTips16, &PaintSharpenTips8, &PaintSharpenTips16;

// Code "pntg", 94 slots.
SuiteTable Table();

}  // namespace PaintSuite
