#include "imaging/pixels/scaling/line_bands.h"

#include <algorithm>

#include "foundation/parallel.h"
#include "foundation/rounding.h"
#include "imaging/pixels/scaling/transpose.h"
#include "imaging/suites/progress_steps.h"
#include "imaging/suites/support_error.h"

namespace {

// So many bands are in memory at a time; between two groups the user can cancel.
constexpr int64_t kGroupLines = 16 * kBandLines;

// One band or several.
std::vector<uint8_t> Transposed(const std::vector<uint8_t>& pixels, VPoint size) {
  std::vector<uint8_t> result(pixels.size());
  for (size_t i = 0; i < pixels.size(); i += size_t(size.h) * size_t(size.v))
    TransposeBytes(&pixels[i], size.h, size.v, size.h, &result[i], size.v);
  return result;
}

}  // namespace

MixedChannels FitTo(const VRect& bounds, MixedChannels channels, uint8_t fill) {
  for (Tamarind::Channel& channel : channels) channel.SetBounds(ToGRect(bounds), fill);
  return channels;
}

VRect WithLineMargins(const VRect& rows) {
  const VRect wider = rows + VRect{.left = -kLineMargin, .right = kLineMargin};
  if (wider.left > rows.left || wider.right < rows.right) ThrowVDSupportError(SupportError::kResultTooBig);
  return wider;
}

std::vector<uint8_t> ReadBand(const Tamarind::Channel& source, const VRect& rect, bool transposed,
                              Background background) {
  std::vector<uint8_t> pixels(size_t(rect.Area()));
  source.ReadPixels(ToGRect(rect), pixels.data(), rect.Width(), 1,
                    background ? Tamarind::EdgeMode::kDefault : Tamarind::EdgeMode::kRepeat, background.value_or(0));
  if (transposed) return Transposed(pixels, rect.GetSize());
  return pixels;
}

MixedChannels MakeInBands(size_t count, const VRect& area, bool bands_of_rows, bool transposed,
                          const ComputeBand& compute) {
  MixedChannels made(count, Tamarind::Channel(ToGRect(area)));
  const VRect rows = AsRows(area, bands_of_rows);
  if (rows.IsEmpty()) return made;
  const int64_t band_lines = count == 1 ? kBandLines : kBandLines / 4;  // colours are mixed as floats
  for (int64_t done = 0; done < rows.Height();) {
    const int64_t top = rows.top + done, bottom = std::min<int64_t>(top + kGroupLines, rows.bottom);
    const auto band_at = [&](int64_t i) {
      const int64_t first = top + i * band_lines;
      return AsRows(VRect{int32_t(first), rows.left, int32_t(std::min(first + band_lines, bottom)), rows.right},
                    bands_of_rows);
    };
    VDProgressScope::StepCurrentByCount(bottom - top, done, rows.Height());
    std::vector<std::vector<uint8_t>> results(size_t(DivideUp(bottom - top, band_lines)));
    ParallelFor(std::ssize(results), [&](int64_t i) {
      const VRect band = band_at(i);
      std::vector<uint8_t>& result = results[size_t(i)];
      result.resize(size_t(band.Area()) * count);
      compute(band, result.data());
      if (transposed) result = Transposed(result, SwapPoint(band.GetSize()));
    });
    for (int64_t i = 0; i < std::ssize(results); ++i) {
      const VRect band = band_at(i);
      const uint8_t* pixels = results[size_t(i)].data();
      for (Tamarind::Channel& channel : made) {
        channel.WritePixels(ToGRect(band), pixels, band.Width());
        pixels += band.Area();
      }
    }
    VDProgressScope::PopSubRange();
  }
  return made;
}
