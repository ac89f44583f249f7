/*
 * Converts colours to grey, to premultiplied form, from hue-based models to RGB, and through
 * tables. The hue conversions work in place on pixels of four samples: ConvertPixels does the
 * walking and clears the first sample, and each function supplies the formula for one pixel. The
 * two for bytes whose names end in Table share ColorByRamp, which takes the channels' shares from
 * a precomputed ramp, while the others compute them. The planar functions leave the walk to
 * ForSamples.
 */
#include <algorithm>
#include <array>

#include "imaging/suites/conversion/conversion_suite.h"
#include "imaging/suites/display/display_suite.h"
#include "imaging/suites/instantiate.h"
#include "imaging/suites/row_loops.h"
#include "imaging/suites/sample_depth.h"

namespace ConversionSuite {
namespace {

using Components = std::array<uint32_t, 3>;

// In place: `convert` makes red, green and blue of a pixel's last three samples.
template <class Sample, class Convert>
void ConvertPixels(Sample* pixels, int32_t count, const Convert& convert) {
  // All three results are ready before the first is stored, so the formula never sees a
  // half-written pixel. The results must fit a sample, since the cast cuts off higher bits.
  for (ptrdiff_t i = 0; i < count; ++i, pixels += 4) {
    const Components color = convert(pixels[1], pixels[2], pixels[3]);
    pixels[0] = 0;
    for (size_t k = 0; k < 3; ++k) pixels[k + 1] = Sample(color[k]);
  }
}

// The share of red at each hue.
constexpr auto kHueRampTable = [] {
  constexpr uint8_t kFalling[] = {244, 237, 231, 224, 218, 211, 205, 199, 193, 187, 182, 176, 170, 165,
                                  159, 153, 148, 142, 137, 132, 126, 121, 115, 110, 104, 99,  93,  88,
                                  82,  76,  71,  65,  59,  53,  47,  40,  34,  28,  21,  14,  7,   0};
  constexpr size_t kFirstFalling = 44;
  std::array<uint8_t, 256> table{};
  for (size_t hue = 0; hue < kFirstFalling + std::size(kFalling); ++hue) {
    // The ramp is symmetric about hue 0: full up to 43, down to 0 at 85, and the same backwards
    // from 255 to 171. The hues between 85 and 171 keep the 0 they start with. The remainder is
    // for hue 0, whose mirror image would be one past the end.
    table[hue] = table[(256 - hue) % 256] = hue < kFirstFalling ? kFull8 : kFalling[hue - kFirstFalling];
  }
  return table;
}();

Components ColorByRamp(uint32_t hue, uint32_t chroma, uint32_t lowest) {
  const auto channel = [=](uint32_t turn) { return Div255(kHueRampTable[(hue + turn) % 256] * chroma) + lowest; };
  // Green and blue read the same ramp turned by a third of the circle, so green is centred on hue
  // 85 and blue on 171. Hue 0 gives 255, 0 and 0; hue 43 gives 255, 255 and 0, which is yellow.
  // The caller must see to it that chroma and lowest together don't exceed 255.
  return {channel(0), channel(171), channel(85)};
}

}  // namespace

void XRGBToGray(const uint8_t* pixels, uint8_t* gray, int32_t count) {
  for (ptrdiff_t i = 0; i < count; ++i) {
    gray[i] = static_cast<uint8_t>(Luminance(pixels[4 * i + 1], pixels[4 * i + 2], pixels[4 * i + 3]));
  }
}

template <class Sample>
void RGBPlanesToGray(const Sample* red, const Sample* green, const Sample* blue, Sample* gray, int32_t rows,
                     int32_t columns, ptrdiff_t source_row_bytes, ptrdiff_t gray_row_bytes) {
  const auto convert = [](Sample r, Sample g, Sample b, Sample& y) { y = Sample(Luminance(r, g, b)); };
  ForSamples(rows, columns, convert, PlaneRows{red, source_row_bytes}, PlaneRows{green, source_row_bytes},
             PlaneRows{blue, source_row_bytes}, PlaneRows{gray, gray_row_bytes});
}

template <class Sample>
void RGBAPlanesToGray(const Sample* red, const Sample* green, const Sample* blue, const Sample* alpha, Sample* gray,
                      int32_t rows, int32_t columns, ptrdiff_t source_row_bytes, ptrdiff_t gray_row_bytes) {
  const auto convert = [](Sample r, Sample g, Sample b, Sample a, Sample& y) {
    // The grey is that of the colour laid over black.
    y = SampleDepth<Sample>::Mul(Sample(Luminance(r, g, b)), a);
  };
  ForSamples(rows, columns, convert, PlaneRows{red, source_row_bytes}, PlaneRows{green, source_row_bytes},
             PlaneRows{blue, source_row_bytes}, PlaneRows{alpha, source_row_bytes}, PlaneRows{gray, gray_row_bytes});
}

void RGBAToPremultipliedXRGB(uint8_t* pixels, int32_t count) {
  for (ptrdiff_t i = 0; i < count; ++i, pixels += 4) {
    // Alpha is kept aside because the first step of the loop overwrites it with blue.
    const uint8_t alpha = pixels[3];
    // The colours move up by one place, so the last goes first; in the other order red would
    // overwrite green before it was read.
    for (int k = 3; k > 0; --k) pixels[k] = Mul8(pixels[k - 1], alpha);
    pixels[0] = 0;
  }
}

void HSBToRGB(uint8_t* pixels, int32_t count) {
  ConvertPixels(pixels, count, [](uint32_t hue, uint32_t saturation, uint32_t v) -> Components {
    constexpr uint32_t kOne = 65536;
    const auto times = [](uint32_t x, uint32_t y) { return (x * y + kOne / 2) / kOne; };
    // Multiplying by 257 stretches a byte to 65535, and the shift brings it back. The largest
    // product, 65535 * 65536 plus the rounding, just fits 32 unsigned bits. At a saturation of 0
    // the result is v itself.
    const auto dimmed = [&](uint32_t share) { return times(v * 257, kOne - times(saturation * 257, share)) >> 8; };
    // The largest hue gives 255 * 6 * 257 = 393210, just below 6 * 65536, so the index into the
    // six cases is at most 5. Hue 128 gives 197376, which is sextant 3 and a fraction of 768; at
    // full saturation and brightness the pixel becomes 0, 252, 255.
    const uint32_t sextants = hue * 6 * 257, fraction = sextants % kOne;
    const uint32_t p = dimmed(kOne), q = dimmed(fraction), t = dimmed(kOne - fraction);
    const Components by_sextant[] = {{v, t, p}, {q, v, p}, {p, v, t}, {p, q, v}, {t, p, v}, {v, p, q}};
    return by_sextant[sextants / kOne];
  });
}

void HSLToRGB16(uint16_t* pixels, int32_t count) {
  ConvertPixels(pixels, count, [](int32_t hue, int32_t saturation, int32_t lightness) -> Components {
    constexpr int32_t kSextant = 4096, kCircle = 6 * kSextant;
    // Twice the saturation times the distance to the nearer end of the lightness scale, which is
    // as far apart as the channels can be without leaving it. Half of this is taken off the
    // lightness below, so the lowest channel doesn't become negative, provided that both inputs
    // are within full scale.
    const int32_t chroma = saturation * std::min(lightness, kFull16 - lightness) >> 14;
    const auto channel = [=](int32_t own_hue) {
      // The circle is added first, since the remainder of a negative number would be negative.
      const int32_t away = (hue - own_hue + kCircle) % kCircle;
      // A channel is full within one sextant of its own hue, falls over the next and is 0 in the
      // two opposite. At hue 6144 red is 6144 away and gets (8192 - 6144) * 8 = 16384, half of
      // full; green gets 32768 and blue 0.
      const int32_t share = std::clamp(std::max(2 * kSextant - away, away - 4 * kSextant), 0, kSextant) * 8;
      return uint32_t(Lerp15(0, chroma, share) + lightness - chroma / 2);
    };
    return {channel(0), channel(2 * kSextant), channel(4 * kSextant)};
  });
}

void HSBToRGBTable(uint8_t* pixels, int32_t count) {
  ConvertPixels(pixels, count, [](uint8_t hue, uint8_t saturation, uint8_t brightness) {
    const uint32_t chroma = Mul8(saturation, brightness);
    // The largest channel comes out as the brightness, and the rest lie up to chroma below it.
    return ColorByRamp(hue, chroma, brightness - chroma);
  });
}

void HSLToRGBTable(uint8_t* pixels, int32_t count) {
  ConvertPixels(pixels, count, [](uint32_t hue, uint32_t saturation, uint32_t lightness) {
    // The smaller distance is at most 127, so dividing by 127 lets chroma reach 255 but not pass
    // it.
    const uint32_t chroma = saturation * std::min(lightness, kFull8 - lightness) / 127;
    // Full chroma occurs at a lightness of 127 and of 128. At 128 the lowest channel would be 128
    // - 127 = 1 and the largest 256, which a byte would store as 0; hence the fixed 127.
    return ColorByRamp(hue, chroma, (chroma == kFull8 ? 127 : lightness) - chroma / 2);
  });
}

template <class Sample>
void MapByLightness(Sample* p0, Sample* p1, Sample* p2, const Sample* table0, const Sample* table1,
                    const Sample* table2, int32_t rows, int32_t columns, ptrdiff_t row_bytes) {
  const auto map = [=](Sample& a, Sample& b, Sample& c) {
    // Taken before the first write, because the planes are both input and output. The sum is an
    // int and doesn't overflow: 200, 100 and 50 give 125.
    const auto lightness = Sample((std::max({a, b, c}) + std::min({a, b, c})) / 2);
    a = ReadCurve(table0, lightness);
    b = ReadCurve(table1, lightness);
    c = ReadCurve(table2, lightness);
  };
  ForSamples(rows, columns, map, PlaneRows{p0, row_bytes}, PlaneRows{p1, row_bytes}, PlaneRows{p2, row_bytes});
}

template <class Sample>
void MapByLightnessAlpha(Sample* p0, Sample* p1, Sample* p2, Sample* p3, const Sample* table0, const Sample* table1,
                         const Sample* table2, const Sample* table3, int32_t rows, int32_t columns,
                         ptrdiff_t row_bytes) {
  const auto map = [=](Sample& a, Sample& b, Sample& c, Sample& d) {
    // Alpha dims the lightness before the lookup and is then itself replaced from the fourth
    // table.
    const Sample lightness = SampleDepth<Sample>::Mul(Sample((std::max({a, b, c}) + std::min({a, b, c})) / 2), d);
    a = ReadCurve(table0, lightness);
    b = ReadCurve(table1, lightness);
    c = ReadCurve(table2, lightness);
    d = ReadCurve(table3, lightness);
  };
  ForSamples(rows, columns, map, PlaneRows{p0, row_bytes}, PlaneRows{p1, row_bytes}, PlaneRows{p2, row_bytes},
             PlaneRows{p3, row_bytes});
}

INSTANTIATE_FOR_INTEGERS(RGBPlanesToGray);
INSTANTIATE_FOR_INTEGERS(RGBAPlanesToGray);
INSTANTIATE_FOR_INTEGERS(MapByLightness);
INSTANTIATE_FOR_INTEGERS(MapByLightnessAlpha);

void RGBPlanesToWebIndex(const uint8_t* red, const uint8_t* green, const uint8_t* blue, uint8_t* indexes,
                         uint8_t* scratch, int32_t rows, int32_t columns, int32_t row_phase, int32_t column_phase,
                         ptrdiff_t source_row_bytes, ptrdiff_t index_row_bytes) {
  // The dither reads what this step leaves in scratch, so the order is fixed and the old contents
  // of scratch are lost.
  DisplaySuite::InterleaveThreePlanes(red, green, blue, scratch, rows, columns, source_row_bytes, 1);
  DisplaySuite::Dither32ToCube(scratch, indexes, rows, columns, row_phase, column_phase, index_row_bytes, 1);
}

void LookupPairs(const uint8_t* source, uint32_t* destination, int32_t rows, int32_t columns,
                 ptrdiff_t source_row_bytes, ptrdiff_t source_step, const uint32_t table[512]) {
  for (ptrdiff_t row = 0; row < rows; ++row) {
    for (ptrdiff_t i = 0; i < columns; ++i) {
      // A byte of 3 copies entries 6 and 7. The destination moves on by two each time and has no
      // padding between rows, so it needs 2 * rows * columns entries.
      destination = std::copy_n(table + 2 * source[row * source_row_bytes + i * source_step], 2, destination);
    }
  }
}

}  // namespace ConversionSuite
