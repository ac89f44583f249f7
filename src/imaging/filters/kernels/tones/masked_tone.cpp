/*
 * Applies masked tones to colour or grey pixels, and gathers weights, mixes and counts from
 * planes. In the colour path the toned channels only supply a new lightness: the original colour
 * is shifted by the change, drawn towards grey or away from it by `Greying`, and brought back into
 * range. `PullTowardNeutral` uses the same `Greying` for planes whose lightness has already been
 * changed. The remaining kernels are single passes over the samples.
 */
#include "imaging/filters/kernels/tones/masked_tone.h"

namespace FilterSuite {
namespace {

// The weight is a bell over the lightness: full at mid-grey, 0 at black and white.
template <class Sample>
int64_t ApplyMidtones(int64_t value, int64_t lightness, const Sample* midtones) {
  int64_t weight;
  if constexpr (sizeof(Sample) == 1) {
    // Follows full * (1 - 4 d)^2, with d the squared distance from the middle as a fraction. At 0,
    // the distance is 63 and the weight 249 - 504 + 255 = 0; at 127 it is 255.
    const int64_t distance = Div255Signed((lightness - 127) * (lightness - 127));
    weight = Div255Signed(16 * distance * distance) - 8 * distance + kFull8;
  } else {
    const int64_t distance = (lightness - kFull16 / 2) * (lightness - kFull16 / 2) >> 15;
    weight = (distance * distance >> 11) - 8 * distance + kFull16;
  }
  // The table must have an entry for each level up to full, as the clamped value is its index.
  return DivideByFull<Sample>(midtones[ClampSample<Sample>(value)] * weight + value * (kFullScale<Sample> - weight));
}

// How far a colour moves towards grey for a change of its lightness, in the depth's scale.
template <class Sample>
class Greying {
 public:
  explicit Greying(double exponent) {
    // An exponent of 0 gives no greying. At -0.5 the power is 0.5, so 8 bits get 255 - 127 = 128
    // and a strength of 256. Above 0 the strength turns negative, which moves colours away from
    // grey.
    const int64_t less = kFull - TruncateTo<int32_t>(double(kFull) * std::pow(4.0, exponent));
    // Both depths mean twice `less`. For 16 bits it is an eighth of that, which the shift by 12
    // instead of 15 in `Get` makes up for.
    strength_ = sizeof(Sample) == 1 ? 2 * less : less / 4;
  }

  int64_t Get(int64_t before, int64_t after, bool rounds) const {
    // Black before and after would divide by 0 and counts as a full change. At a strength of 256,
    // going from 100 to 150 gives 50 * 255 / 250 = 51 and a share of 51, a fifth.
    const int64_t ratio = before + after == 0 ? kFull : std::abs(after - before) * kFull / (before + after);
    if constexpr (sizeof(Sample) == 1) return rounds ? Div255Signed(ratio * strength_) : ratio * strength_ / kFull;
    return ratio * strength_ >> 12;
  }

  // A share of 0 keeps the value and a full one gives the grey; a negative share pushes the value
  // further from it.
  static int64_t Apply(int64_t value, int64_t grey, int64_t share) {
    return DivideByFull<Sample>(value * (kFull - share) + grey * share);
  }

 private:
  static constexpr int64_t kFull = kFullScale<Sample>;
  int64_t strength_;
};

template <class Sample>
Sample Limited(Sample sample) {
  // 16-bit samples can hold more than full scale; 8-bit ones pass unchanged.
  return std::min(sample, kFullScale<Sample>);
}

}  // namespace

template <class Sample>
void MaskedToneBlendRGB(const ThreePlanes<const Sample>& source, const ThreePlanes<Sample>& destination, int32_t rows,
                        int32_t columns, const MaskedTones<Sample>& tones, const Sample* midtones, double correction) {
  constexpr int64_t kFull = kFullScale<Sample>;
  const ToneBlend blend(tones);
  // The root is taken only above 0, where 0.25 becomes 0.5; a negative correction goes in as it
  // is.
  const Greying<Sample> greying(correction > 0 ? std::sqrt(correction) : correction);
  for (int32_t y = 0; y < rows; ++y) {
    for (int32_t x = 0; x < columns; ++x) {
      WideColour colour, toned;
      for (size_t c = 0; c < 3; ++c) {
        colour[c] = Limited(source[c].Row(y)[x]);
        toned[c] = blend.MaskedToneOfValue(int32_t(colour[c]), y, x);
      }
      PullIntoGamut(GetAnchor(toned, kFull), toned, kFull);
      // Taken again after the pull into range, and before the loop changes the channels, so that
      // all three get the same midtone weight.
      const int64_t middle = GetAnchor(toned, kFull);
      for (int64_t& channel : toned) channel = ApplyMidtones(channel, middle, midtones);

      const int64_t before = GetAnchor(colour, kFull), after = GetAnchor(toned, kFull);
      const int64_t share = greying.Get(before, after, true);
      // Shifts the original channels by the change in lightness, which keeps their distances. With
      // a share of 0 and a change from 120 to 150, the channels 100, 120 and 140 become 130, 150
      // and 170.
      for (int64_t& channel : colour) channel = greying.Apply(channel + after - before, after, share);
      // The shift can carry a channel out of range, so this comes before the final clamp.
      PullIntoGamut(after, colour, kFull);
      for (size_t c = 0; c < 3; ++c) destination[c].Row(y)[x] = ClampSample<Sample>(colour[c]);
    }
  }
}

template <class Sample>
void MaskedToneBlendGray(KernelArea<Sample> area, const MaskedTones<Sample>& tones, const Sample* midtones,
                         double exponent) {
  constexpr double kFull = kFullScale<Sample>;
  const ToneBlend blend(tones);
  for (int32_t y = 0; y < area.rows; ++y) {
    for (int32_t x = 0; x < area.columns; ++x) {
      const Sample toned = ClampSample<Sample>(blend.MaskedToneOfValue(area.source.Row(y)[x], y, x));
      const double level = double(ApplyMidtones(toned, toned, midtones)) / kFull;
      // The power works on fractions of full scale: at an exponent of 2, half becomes a quarter,
      // which 8 bits cut from 63.75 to 63.
      area.destination.Row(y)[x] = Limited(TruncateTo<Sample>(kFull * std::pow(level, exponent)));
    }
  }
}

template <class Sample>
void RangeWeightAccumulate(double centre, double radius, PlaneRows<const Sample> samples,
                           PlaneRows<const Sample> numerator, PlaneRows<const Sample> denominator,
                           PlaneRows<Sample> sum, int32_t rows, int32_t columns) {
  using Depth = SampleDepth<Sample>;
  const int32_t middle = TruncateTo<int16_t>(centre), reach = uint8_t(TruncateTo<int32_t>(radius));
  ForSamples(
      rows, columns,
      [=](Sample sample, Sample above, Sample below, Sample& total) {
        // The weight falls in a straight line from the centre, in 8-bit levels for both depths.
        // With a centre of 128 and a radius of 32, a sample of 136 has 24 / 32. A reach of 0 adds
        // nothing, so it is never a divisor.
        const int32_t nearness = reach - std::abs(Depth::To8(sample) - middle);
        if (nearness > 0)
          total += Depth::Mul(Depth::Divide(above, below), Depth::Divide(Sample(nearness), Sample(reach)));
      },
      samples, numerator, denominator, sum);
}

template <class Sample>
void TableWeightPlanes(KernelArea<Sample> weighted, PlaneRows<Sample> weights, const uint8_t table[256]) {
  using Depth = SampleDepth<Sample>;
  ForSamples(
      weighted.rows, weighted.columns,
      [=](Sample sample, Sample& product, Sample& weight) {
        // The table works in 8-bit levels at both depths; its entry is widened to the depth and
        // kept, so that the product can later be divided by it.
        weight = Depth::From8(table[Depth::To8(sample)]);
        product = Depth::Mul(sample, weight);
      },
      weighted.source, weighted.destination, weights);
}

template <class Sample>
void LuminanceMaximumMix(const ThreePlanes<const Sample>& source, PlaneRows<Sample> destination, int32_t rows,
                         int32_t columns, double mix) {
  // The 0.5 rounds: with 8 bits, a mix of 0.5 becomes 128.
  const Sample weight = Limited(TruncateTo<Sample>(mix * kFullScale<Sample> + 0.5));
  ForSamples(
      rows, columns,
      [=](Sample red, Sample green, Sample blue, Sample& result) {
        result = SampleDepth<Sample>::Mix(Sample(Luminance(red, green, blue)), std::max({red, green, blue}), weight);
      },
      source[0], source[1], source[2], destination);
}

// Adds to the counters without clearing them, so one histogram can cover several planes. 16-bit
// samples are counted by their 8-bit level.
template <class Sample>
void PlaneHistogram(PlaneRows<const Sample> source, int32_t rows, int32_t columns, uint64_t counters[256]) {
  ForSamples(
      rows, columns, [=](Sample sample) { ++counters[SampleDepth<Sample>::To8(sample)]; }, source);
}

template <class Sample>
void PullTowardNeutral(const ThreePlanes<const Sample>& source, PlaneRows<const Sample> new_lightness,
                       PlaneRows<Sample> a, PlaneRows<Sample> b, int32_t rows, int32_t columns, double correction) {
  constexpr int64_t kNeutral = kFullScale<Sample> / 2;
  const Greying<Sample> greying(correction);
  ForSamples(
      rows, columns,
      [&](Sample before, Sample old_a, Sample old_b, Sample after, Sample& new_a, Sample& new_b) {
        // Compares the old lightness, the first source plane, with the new one; where they are
        // equal and not 0, the share is 0 and both colour planes keep their values.
        const int64_t share = greying.Get(before, after, false);
        new_a = ClampSample<Sample>(greying.Apply(old_a, kNeutral, share));
        new_b = ClampSample<Sample>(greying.Apply(old_b, kNeutral, share));
      },
      source[0], source[1], source[2], new_lightness, a, b);
}

INSTANTIATE_FOR_INTEGERS(MaskedToneBlendRGB);
INSTANTIATE_FOR_INTEGERS(MaskedToneBlendGray);
INSTANTIATE_FOR_INTEGERS(RangeWeightAccumulate);
INSTANTIATE_FOR_INTEGERS(TableWeightPlanes);
INSTANTIATE_FOR_INTEGERS(LuminanceMaximumMix);
INSTANTIATE_FOR_INTEGERS(PlaneHistogram);
INSTANTIATE_FOR_INTEGERS(PullTowardNeutral);

}  // namespace FilterSuite
