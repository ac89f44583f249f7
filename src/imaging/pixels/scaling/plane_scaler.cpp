#include "imaging/pixels/scaling/plane_scaler.h"

#include <algorithm>
#include <array>
#include <vector>

#include "foundation/exceptions.h"
#include "imaging/pixels/scaling/mix_band.h"
#include "imaging/pixels/scaling/mix_samples.h"
#include "imaging/suites/progress_steps.h"
#include "imaging/suites/support_error.h"

namespace {

static_assert(kBandLines <= kMixedLines);

// In the functions below, the samples of all lines with one position lie side by side, `lines` bytes in all.

float MeanOf(float sum, uint32_t count) { return sum / float(count); }
uint8_t MeanOf(uint32_t sum, uint32_t count) {
  // Larger boxes are divided by their reciprocal, as the editor does.
  return uint8_t(count <= 8 ? (sum + count / 2) / count : (sum + count / 2) * ((1u << 24) / count) >> 24);
}

// Takes the mean of each box of samples, in place.
template <class Sample>
void AverageBoxes(Sample* samples, const ResizeTable& table, int32_t lines) {
  using Sum = std::conditional_t<std::is_same_v<Sample, float>, float, uint32_t>;
  const Sample* box = samples + ptrdiff_t{table.first_box_edge} * lines;
  for (const int32_t count : table.boxes) {
    std::array<Sum, kMixedLines> sums{};
    for (int32_t i = 0; i < count; ++i, box += lines) {
      for (int32_t line = 0; line < lines; ++line) sums[size_t(line)] += box[line];
    }
    for (int32_t line = 0; line < lines; ++line) *samples++ = MeanOf(sums[size_t(line)], uint32_t(count));
  }
}

template <class Sample>
void ScaleLines(Sample* samples, const ResizeTable& table, ResizeTable::Span targets, int32_t lines,
                Background background, Sample* result) {
  if (!table.boxes.empty()) {
    AverageBoxes(samples, table, lines);
    FillMargins(samples, table.boxes.size(), size_t(lines), background);
  }
  for (int32_t target = targets.low; target < targets.high; ++target, result += lines) {
    const Sample* sample = samples + ptrdiff_t{table.PositionAt(target)} * lines;
    if (table.phases.empty()) {
      std::copy_n(sample, lines, result);
    } else {
      MixSamples(sample + ptrdiff_t{table.kernel.GetFirstTap()} * lines, lines,
                 table.kernel.GetWeights(table.phases[size_t(target - table.axis.target_low)]), lines, result);
    }
  }
}

ResizeTable MakeTable(bool horizontal, const ScaleRects& rects, Interpolation interpolation) {
  const VRect source = AsRows(rects.source, horizontal), target = AsRows(rects.target, horizontal);
  if (target.Width() > kLongestLine) ThrowVDSupportError(SupportError::kOutOfMemory);
  const FloatRect mapped = AsRows(rects.mapped, horizontal);
  return MakeResizeTable({source.left, source.right, target.left, target.right, {mapped.left, mapped.right}},
                         interpolation);
}

// Reads only the rows that are taken.
MixedChannels ScaleNearest(const MixedChannels& source, const VRect& area, const ResizeTable& down,
                           const ResizeTable& across, Background background) {
  const ResizeTable::Span columns = across.GetSourceSpan({area.left, area.right});
  const auto positions =
      std::span(across.positions).subspan(size_t(area.left - across.axis.target_low), size_t(area.Width()));
  return MakeInBands(source.size(), area, true, false, [&](const VRect& band, uint8_t* result) {
    for (const Tamarind::Channel& channel : source) {
      for (int32_t v = band.top; v < band.bottom; ++v) {
        const ResizeTable::Span rows = down.GetSourceSpan({v, v + 1});
        const std::vector<uint8_t> row =
            ReadBand(channel, {rows.low, columns.low, rows.high, columns.high}, false, background);
        for (const int32_t position : positions) *result++ = row[size_t(position - positions.front())];
      }
    }
  });
}

MixedChannels ScaleBothAxes(const MixedChannels& source, const ScaleRects& rects, Interpolation interpolation,
                            Background background) {
  // The direction that leaves fewer pixels for the second pass comes first.
  const bool width_first =
      int64_t{rects.source.Height()} * rects.target.Width() <= int64_t{rects.source.Width()} * rects.target.Height();
  const ResizeTable first = MakeTable(width_first, rects, interpolation),
                    second = MakeTable(!width_first, rects, interpolation);
  if (first.IsNearest() && second.IsNearest())
    return ScaleNearest(source, rects.area, width_first ? second : first, width_first ? first : second, background);
  const VRect lines = AsRows(rects.source, width_first), needed = AsRows(rects.area, width_first);
  const VRect halfway = AsRows(VRect{lines.top, needed.left, lines.bottom, needed.right}, width_first);
  StVDProgressStep step(0.5);
  const MixedChannels between = ScaleLinesPass(width_first, source, halfway, 0, first, background);
  step.Close();
  return ScaleLinesPass(!width_first, between, rects.area, 0, second, background);
}

}  // namespace

MixedChannels ScaleLinesPass(bool horizontal, const MixedChannels& source, const VRect& area, int64_t line_offset,
                             const ResizeTable& table, Background background) {
  return MakeInBands(source.size(), area, horizontal, horizontal, [&](const VRect& band, uint8_t* result) {
    const VRect rows = AsRows(band, horizontal);
    const VRect read = WithLineMargins({int32_t(rows.top + line_offset), table.axis.source_low,
                                        int32_t(rows.bottom + line_offset), table.axis.source_high});
    const auto scale = [&](auto* samples, Background edges, auto* scaled) {
      ScaleLines(samples + kLineMargin * rows.Height(), table, {rows.left, rows.right}, rows.Height(), edges, scaled);
    };
    MixBand(source, background, AsRows(read, horizontal), horizontal, result, size_t(band.Area()), scale);
  });
}

MixedChannels ScalePlaneRect(const MixedChannels& source, const ScaleRects& rects, Interpolation interpolation,
                             Background background) {
  NanoTrellis::Require(rects.target.Contains(rects.area));
  if (rects.source.IsEmpty() || rects.area.IsEmpty()) return MixedChannels(source.size());
  const bool scales_width = rects.source.Width() != rects.target.Width();
  const bool scales_height = rects.source.Height() != rects.target.Height();
  if (scales_width && scales_height) return ScaleBothAxes(source, rects, interpolation, background);
  if (!scales_width && !scales_height) {
    MixedChannels moved = source;
    for (Tamarind::Channel& channel : moved)
      channel.SetOrigin(channel.GetOrigin() + ToGPoint(rects.target.TopLeft() - rects.source.TopLeft()));
    return FitTo(BoundsOf(moved).Intersection(rects.area), moved);
  }
  const int64_t line_offset = int64_t{AsRows(rects.source, scales_width).top} - AsRows(rects.target, scales_width).top;
  return ScaleLinesPass(scales_width, source, rects.area, line_offset, MakeTable(scales_width, rects, interpolation),
                        background);
}
