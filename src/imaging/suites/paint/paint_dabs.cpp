/*
 * Lays brush tips on planes of 8 or 16 bits, as a colour, as the samples of other tips, or as
 * accumulated alpha. Small lambdas say what becomes of one sample; Dab and AccumulateBy carry them
 * over the area, and Loops repeats this for one, three or four planes. Where noise is drawn, the
 * number and order of the draws are part of the result.
 */
#include <algorithm>

#include "imaging/suites/bit_rows.h"
#include "imaging/suites/paint/paint_suite.h"
#include "imaging/suites/paint/tip_store.h"
#include "imaging/suites/sample_depth.h"

namespace PaintSuite {
namespace {

// A colour is asked for by row and column: it is one value, or that of a tip.
template <class Sample>
auto Solid(Sample color) {
  return [color](ptrdiff_t, ptrdiff_t) { return color; };
}

template <class Sample>
auto FromTip(int32_t tip, const TipArea& area) {
  return [rows = RowsOf<Sample>(tip, area)](ptrdiff_t row, ptrdiff_t i) { return rows.Row(row)[i]; };
}

// d = lay(d, colour, coverage, draw) wherever the tip covers something.
template <NoiseOrder kOrder, class Sample, class Color, class Lay>
void Dab(const TipArea& area, PlaneRows<Sample> plane, Color color, Lay lay) {
  // `draw` is passed on uncalled, so each `lay` decides how many draws a sample takes; an
  // uncovered one takes none here.
  ForTipSamples<Sample, kOrder>(area, [&](Sample t, ptrdiff_t row, ptrdiff_t i, auto draw) {
    if (t != 0) plane.Row(row)[i] = lay(plane.Row(row)[i], color(row, i), t, draw);
  });
}

constexpr auto kMix = [](auto d, auto c, auto t, auto draw) { return DitherMix(d, c, t, draw()); };
// Where c is below d the target is d itself, so a dab doesn't darken: with d = 200 and c = 50, 200
// is mixed with 200.
constexpr auto kLighten = [](auto d, auto c, auto t, auto draw) { return DitherMix(d, std::max(d, c), t, draw()); };

// Bytes are mixed twice, first by the coverage, then from d towards that result by the opacity.
// Two statements fix the order of the two draws; as arguments of one nested call they could be
// evaluated either way round.
auto MixWithOpacity(uint8_t opacity) {
  return [opacity](uint8_t d, uint8_t c, uint8_t t, auto draw) {
    const uint8_t opaque = DitherMix(d, c, t, draw());
    return DitherMix(d, opaque, opacity, draw());
  };
}

// With 16 bits the two factors are multiplied first and applied in one mix. `draw` isn't called,
// so no noise is used.
auto MixWithOpacity(uint16_t opacity) {
  return [opacity](uint16_t d, uint16_t c, uint16_t t, auto) { return Mix15(d, c, Mul15(t, opacity)); };
}

// Several planes of bytes are painted pixel by pixel, and only partly covered pixels draw noise.
template <size_t kPlanes>
void DabPixels(const TipArea& area, int32_t source_tip, const std::array<uint8_t*, kPlanes>& planes,
               ptrdiff_t row_bytes) {
  // One reader serves all planes, so the planes of a partly covered pixel take neighbouring bytes.
  NoiseReader noise;
  for (ptrdiff_t row = 0; row < area.rows; ++row) {
    for (ptrdiff_t i = 0; i < area.columns; ++i) {
      const uint8_t t = RowsOf<uint8_t>(area.tip, area).Row(row)[i];
      if (t == 0) continue;
      for (size_t p = 0; p < kPlanes; ++p) {
        const uint8_t source = RowsOf<uint8_t>(source_tip + p, area).Row(row)[i];
        uint8_t& d = planes[p][row * row_bytes + i];
        // Full coverage copies the source and leaves the noise where it was.
        d = t == 255 ? source : DitherMix(d, source, t, noise.Next());
      }
      // Wraps between pixels only: with 4 planes, a pixel that begins at the ring's last byte runs
      // on for three more, and the offset then returns to 3.
      noise.WrapAtEnd();
    }
  }
  // Without this the next dab would start with the same noise again.
  noise.Store();
}

template <class Sample, size_t kPlanes>
struct Loops {
  using Planes = typename Dabs<Sample, kPlanes>::Planes;
  using Color = typename Dabs<Sample, kPlanes>::Color;
  static constexpr auto kAsDrawn = NoiseOrder::kAsDrawn;
  static constexpr auto kPlainOrder = kPlanes == 1 ? NoiseOrder::kByAddress : kAsDrawn;

  template <NoiseOrder kOrder, class Lay>
  static void WithColor(const TipArea& area, Planes planes, ptrdiff_t row_bytes, Color color, Lay lay) {
    for (size_t p = 0; p < kPlanes; ++p) Dab<kOrder>(area, PlaneRows{planes[p], row_bytes}, Solid(color[p]), lay);
  }

  template <NoiseOrder kOrder, class Lay>
  static void WithTips(const TipArea& area, int32_t source_tip, Planes planes, ptrdiff_t row_bytes, Lay lay) {
    // Plane p takes its samples from tip source_tip + p; the parameter is a copy, so the caller's
    // number doesn't change.
    for (Sample* plane : planes)
      Dab<kOrder>(area, PlaneRows{plane, row_bytes}, FromTip<Sample>(source_tip++, area), lay);
  }

  static void Plain(const TipArea& area, Planes planes, ptrdiff_t row_bytes, Color color) {
    WithColor<kPlainOrder>(area, planes, row_bytes, color, kMix);
  }

  static void Lighten(const TipArea& area, Planes planes, ptrdiff_t row_bytes, Color color) {
    WithColor<kPlainOrder>(area, planes, row_bytes, color, kLighten);
  }

  static void Opacity(const TipArea& area, Planes planes, ptrdiff_t row_bytes, Color color, Sample opacity) {
    WithColor<kAsDrawn>(area, planes, row_bytes, color, MixWithOpacity(opacity));
  }

  static void Source(const TipArea& area, int32_t source_tip, Planes planes, ptrdiff_t row_bytes) {
    // The order of the planes decides which noise a sample gets, so bytes in several planes go
    // pixel by pixel, and sending them through WithTips would change the result. The other cases
    // finish one plane before the next.
    if constexpr (sizeof(Sample) == 1 && kPlanes > 1) {
      DabPixels(area, source_tip, planes, row_bytes);
    } else {
      WithTips<kPlainOrder>(area, source_tip, planes, row_bytes, kMix);
    }
  }

  static void SourceOpacity(const TipArea& area, int32_t source_tip, Planes planes, ptrdiff_t row_bytes,
                            Sample opacity) {
    WithTips<kAsDrawn>(area, source_tip, planes, row_bytes, MixWithOpacity(opacity));
  }

  // Gives a hard edge without noise: a threshold of 128 leaves a sample of 127 alone and gives one
  // of 128 the full colour. A threshold of 0 takes in uncovered samples too.
  template <bool kOnlyLightens = false>
  static void Stamp(const TipArea& area, Sample threshold, Planes planes, ptrdiff_t row_bytes, Color color) {
    for (size_t p = 0; p < kPlanes; ++p) {
      const auto stamp = [threshold, c = color[p]](Sample t, Sample& d) {
        if (t >= threshold) d = kOnlyLightens ? std::max(d, c) : c;
      };
      ForSamples(area.rows, area.columns, stamp, RowsOf<Sample>(area.tip, area), PlaneRows{planes[p], row_bytes});
    }
  }
};

// `join` raises the alpha, and answers how much the dab has of its own.
template <class Sample, class Join>
void AccumulateBy(const TipArea& dab, int32_t share_tip, PlaneRows<Sample> alpha, const Join& join) {
  const auto shares = RowsOf<Sample>(share_tip, dab);
  ForTipSamples<Sample>(dab, [&](Sample t, ptrdiff_t row, ptrdiff_t i, auto draw) {
    Sample& a = alpha.Row(row)[i];
    const Sample own = t != 0 ? join(a, t, row, i, draw()) : 0;
    // Must follow `join`, as it divides by the raised alpha. Half united with half gives 3/4, of
    // which the dab brought 1/2, so its share is 2/3.
    shares.Row(row)[i] = SampleDepth<Sample>::Divide(own, a);
  });
}

template <class Sample>
void Accumulate(const TipArea& dab, int32_t share_tip, Sample* alpha, ptrdiff_t row_bytes) {
  constexpr Sample kFull = SampleDepth<Sample>::kFull;
  const auto unite = [](Sample& a, Sample t, ptrdiff_t, ptrdiff_t, uint8_t noise) {
    // Multiplies what the two leave uncovered: half and half leave a quarter, so the alpha becomes
    // 3/4. The casts undo the promotion to int that comes with the subtraction.
    a = kFull - DitherScale(Sample(kFull - t), Sample(kFull - a), noise);
    return t;
  };
  AccumulateBy(dab, share_tip, PlaneRows{alpha, row_bytes}, unite);
}

template <class Sample, class Cap>
void AccumulateUpTo(const TipArea& dab, int32_t share_tip, PlaneRows<Sample> alpha, Cap cap) {
  AccumulateBy(dab, share_tip, alpha, [cap](Sample& a, Sample t, ptrdiff_t row, ptrdiff_t i, uint8_t noise) {
    // Aims at the cap, or at the alpha itself where that is already higher, so a dab doesn't lower
    // it. From 0, half coverage under a cap of 1/2 gives 1/4.
    a = DitherMix(a, std::max(a, cap(row, i)), t, noise);
    // The dab's own part comes from the cap, not from the target above: where an alpha of 3/4
    // stays under a cap of 1/2, full coverage counts as 1/2, a share of 2/3.
    return DitherScale(cap(row, i), t, noise);
  });
}

template <class Sample>
void AccumulateCapped(const TipArea& dab, int32_t share_tip, Sample* alpha, ptrdiff_t row_bytes, Sample cap) {
  AccumulateUpTo(dab, share_tip, PlaneRows{alpha, row_bytes}, Solid(cap));
}

template <class Sample>
void AccumulateCapTip(const TipArea& dab, int32_t share_tip, int32_t cap_tip, Sample* alpha, ptrdiff_t row_bytes) {
  AccumulateUpTo(dab, share_tip, PlaneRows{alpha, row_bytes}, FromTip<Sample>(cap_tip, dab));
}

}  // namespace

// Each name is a reference to a function whose type must match the loop's signature, so a
// parameter changed on one side only fails to compile.
Dabs<uint8_t, 1>::Plain& PaintDab8 = Loops<uint8_t, 1>::Plain;
Dabs<uint8_t, 1>::Opacity& PaintDabOpacity8 = Loops<uint8_t, 1>::Opacity;
Dabs<uint8_t, 1>::Source& PaintDabSource8 = Loops<uint8_t, 1>::Source;
Dabs<uint8_t, 1>::SourceOpacity& PaintDabSourceOpacity8 = Loops<uint8_t, 1>::SourceOpacity;
Dabs<uint8_t, 1>::Stamp& PaintStampThreshold8 = Loops<uint8_t, 1>::Stamp<>;
Dabs<uint8_t, 3>::Plain& PaintDab8x3 = Loops<uint8_t, 3>::Plain;
Dabs<uint8_t, 3>::Opacity& PaintDabOpacity8x3 = Loops<uint8_t, 3>::Opacity;
Dabs<uint8_t, 3>::Source& PaintDabSource8x3 = Loops<uint8_t, 3>::Source;
Dabs<uint8_t, 3>::SourceOpacity& PaintDabSourceOpacity8x3 = Loops<uint8_t, 3>::SourceOpacity;
Dabs<uint8_t, 3>::Stamp& PaintStampThreshold8x3 = Loops<uint8_t, 3>::Stamp<>;
Dabs<uint8_t, 4>::Plain& PaintDab8x4 = Loops<uint8_t, 4>::Plain;
Dabs<uint8_t, 4>::Opacity& PaintDabOpacity8x4 = Loops<uint8_t, 4>::Opacity;
Dabs<uint8_t, 4>::Source& PaintDabSource8x4 = Loops<uint8_t, 4>::Source;
Dabs<uint8_t, 4>::SourceOpacity& PaintDabSourceOpacity8x4 = Loops<uint8_t, 4>::SourceOpacity;
Dabs<uint8_t, 4>::Stamp& PaintStampThreshold8x4 = Loops<uint8_t, 4>::Stamp<>;

Dabs<uint16_t, 1>::Plain& PaintDab16 = Loops<uint16_t, 1>::Plain;
Dabs<uint16_t, 1>::Opacity& PaintDabOpacity16 = Loops<uint16_t, 1>::Opacity;
Dabs<uint16_t, 1>::Source& PaintDabSource16 = Loops<uint16_t, 1>::Source;
Dabs<uint16_t, 1>::SourceOpacity& PaintDabSourceOpacity16 = Loops<uint16_t, 1>::SourceOpacity;
Dabs<uint16_t, 1>::Stamp& PaintStampThreshold16 = Loops<uint16_t, 1>::Stamp<>;
Dabs<uint16_t, 3>::Plain& PaintDab16x3 = Loops<uint16_t, 3>::Plain;
Dabs<uint16_t, 3>::Opacity& PaintDabOpacity16x3 = Loops<uint16_t, 3>::Opacity;
Dabs<uint16_t, 3>::Source& PaintDabSource16x3 = Loops<uint16_t, 3>::Source;
Dabs<uint16_t, 3>::SourceOpacity& PaintDabSourceOpacity16x3 = Loops<uint16_t, 3>::SourceOpacity;
Dabs<uint16_t, 3>::Stamp& PaintStampThreshold16x3 = Loops<uint16_t, 3>::Stamp<>;
Dabs<uint16_t, 4>::Plain& PaintDab16x4 = Loops<uint16_t, 4>::Plain;
Dabs<uint16_t, 4>::Opacity& PaintDabOpacity16x4 = Loops<uint16_t, 4>::Opacity;
Dabs<uint16_t, 4>::Source& PaintDabSource16x4 = Loops<uint16_t, 4>::Source;
Dabs<uint16_t, 4>::SourceOpacity& PaintDabSourceOpacity16x4 = Loops<uint16_t, 4>::SourceOpacity;
Dabs<uint16_t, 4>::Stamp& PaintStampThreshold16x4 = Loops<uint16_t, 4>::Stamp<>;

Dabs<uint8_t, 1>::Plain& PaintDabLighten8 = Loops<uint8_t, 1>::Lighten;
Dabs<uint8_t, 1>::Stamp& PaintStampThresholdMax8 = Loops<uint8_t, 1>::Stamp<true>;
// The sample type isn't written out here, but deduced from the type of the reference.
Accumulations<uint8_t>::Plain& PaintAccumulate8 = Accumulate;
Accumulations<uint8_t>::Capped& PaintAccumulateCapped8 = AccumulateCapped;
Accumulations<uint8_t>::CapTip& PaintAccumulateCapTip8 = AccumulateCapTip;
Dabs<uint16_t, 1>::Plain& PaintDabLighten16 = Loops<uint16_t, 1>::Lighten;
Dabs<uint16_t, 1>::Stamp& PaintStampThresholdMax16 = Loops<uint16_t, 1>::Stamp<true>;
Accumulations<uint16_t>::Plain& PaintAccumulate16 = Accumulate;
Accumulations<uint16_t>::Capped& PaintAccumulateCapped16 = AccumulateCapped;
Accumulations<uint16_t>::CapTip& PaintAccumulateCapTip16 = AccumulateCapTip;

// Serves planes of one bit per sample, though the coverage is still a tip of bytes. Samples below
// the threshold keep their bit; the others get `set`, which can be false as well.
void PaintStampThreshold1(const TipArea& coverage, uint8_t threshold, uint8_t* bits, int32_t bit_offset,
                          ptrdiff_t row_bytes, bool set) {
  const auto tip = RowsOf<uint8_t>(coverage.tip, coverage);
  for (ptrdiff_t row = 0; row < coverage.rows; ++row) {
    for (ptrdiff_t i = 0; i < coverage.columns; ++i) {
      if (tip.Row(row)[i] >= threshold) PutBit(bits + row * row_bytes, bit_offset + i, set);
    }
  }
}

}  // namespace PaintSuite
