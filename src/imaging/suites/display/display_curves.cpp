/*
 * Passes samples through a set of curves, weighted by the opacity of each pixel. The planar
 * converters read a channel curve, mix in a matte curve where opacity asks for it and finish with
 * an output curve. Interleaved 16-bit pixels are instead mixed with a tint made from the matte
 * colour. A null set, or one of another kind, leaves the samples unchanged.
 */
#include <array>

#include "imaging/suites/blend/blend_formulas16.h"
#include "imaging/suites/display/display_suite.h"
#include "imaging/suites/instantiate.h"
#include "imaging/suites/row_loops.h"
#include "imaging/suites/sample_depth.h"

namespace DisplaySuite {
namespace {

bool IsUsable(const CurveSet* curves) { return curves != nullptr && curves->kind == CurveSet::kKind; }

// A curve with an entry for each 8-bit level.
template <class Sample>
int32_t ReadByLevel(const uint16_t* curve, Sample sample) {
  // An 8-bit sample is itself an index into the 256 entries; a 16-bit one can exceed them and
  // needs its own reader.
  return sizeof(Sample) == 1 ? curve[sample] : BlendFormula16::ReadByteCurve(curve, sample);
}

template <class Sample>
void ConvertChannel(const Sample* opacity, Sample* samples, int32_t rows, int32_t columns, ptrdiff_t opacity_row_bytes,
                    ptrdiff_t row_bytes, const CurveSet& curves, size_t channel, size_t shared) {
  const auto convert = [&](Sample own_opacity, Sample& sample) {
    // Where the opacity curve gives kFull16 or more, no weight remains and the sample stays as it
    // is, without even the output curve. Where it gives 0, the matte curve is skipped.
    const int32_t weight = kFull16 - ReadByLevel(curves.opacity, own_opacity);
    if (weight <= 0) return;
    int32_t value = ReadByLevel(curves.channels[channel], sample);
    // The matte curve must read the sample before it is overwritten below.
    if (weight != kFull16) value = Lerp15(ReadByLevel(curves.mattes[shared], sample), value, weight);
    sample = ConvertSample<Sample>(ReadCurve16(curves.outputs[shared], uint32_t(value)));
  };
  ForSamples(rows, columns, convert, PlaneRows{opacity, opacity_row_bytes}, PlaneRows{samples, row_bytes});
}

}  // namespace

template <class Sample>
void ConvertCurves3(const Sample* opacity, Sample* p0, Sample* p1, Sample* p2, int32_t rows, int32_t columns,
                    ptrdiff_t opacity_row_bytes, ptrdiff_t row_bytes, const CurveSet* curves) {
  if (!IsUsable(curves)) return;
  // The three planes have a channel curve each but share matte and output curve 0. ConvertCurves4
  // gives each plane its own of all three.
  for (size_t k = 0; Sample * plane : {p0, p1, p2}) {
    ConvertChannel(opacity, plane, rows, columns, opacity_row_bytes, row_bytes, *curves, k++, 0);
  }
}

template <class Sample>
void ConvertCurves4(const Sample* opacity, Sample* p0, Sample* p1, Sample* p2, Sample* p3, int32_t rows,
                    int32_t columns, ptrdiff_t opacity_row_bytes, ptrdiff_t row_bytes, const CurveSet* curves) {
  if (!IsUsable(curves)) return;
  const std::array planes{p0, p1, p2, p3};
  for (size_t k = 0; k < planes.size(); ++k) {
    ConvertChannel(opacity, planes[k], rows, columns, opacity_row_bytes, row_bytes, *curves, k, k);
  }
}

INSTANTIATE_PROCEDURE(ConvertCurves3<uint8_t>);
INSTANTIATE_PROCEDURE(ConvertCurves3<uint16_t>);
INSTANTIATE_PROCEDURE(ConvertCurves4<uint8_t>);
INSTANTIATE_PROCEDURE(ConvertCurves4<uint16_t>);

void CompositeCurves64(uint16_t* pixels, int32_t count, const CurveSet* curves) {
  if (!IsUsable(curves)) return;
  for (ptrdiff_t i = 0; i < count; ++i, pixels += 4) {
    const int32_t kept = curves->opacity[uint8_t(pixels[0])];
    // With `kept` at kFull16 the pixel would stay the same, so the loop is skipped. Sample 0, the
    // opacity, is never written.
    for (size_t k = 0; k < 3 && kept != kFull16; ++k) {
      const uint16_t matte = curves->matte_color[k];
      // The tint lies between the product of sample and matte and the matte itself, as
      // `matte_weight` says.
      const int32_t tinted =
          Lerp15(Mul15(pixels[k + 1], SampleDepth<uint16_t>::Clamp(matte)), matte, curves->matte_weight);
      pixels[k + 1] = uint16_t(Lerp15(tinted, pixels[k + 1], kept));
    }
  }
}

}  // namespace DisplaySuite
