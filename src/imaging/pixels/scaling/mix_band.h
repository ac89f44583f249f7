// How all that scales, turns or distorts pictures mixes their pixels: colours count as much as they are seen, so that
// neither what lies unseen under transparency nor a faint shadow bleeds into the edges.
#pragma once

#include <cstdint>
#include <memory>
#include <span>
#include <vector>

#include "imaging/pixels/scaling/line_bands.h"
#include "imaging/pixels/scaling/mix_samples.h"

// Multiplies the colours by their alphas, and divides what is mixed of them by what is mixed of the alphas.
template <class Mix>
void MixByAlpha(const MixedChannels& source, const VRect& rect, bool transposed, uint8_t* result, size_t count,
                const Mix& mix) {
  constexpr float kUnseen = 1 / 4096.0f;  // what nobody sees decides only where there is nothing else
  const std::vector<uint8_t> alphas = ReadBand(source.back(), rect, transposed, kExtendEdges);
  const auto memory = std::make_unique_for_overwrite<float[]>(alphas.size() + 2 * count);
  float *const samples = memory.get(), *const shares = samples + alphas.size(), *const sums = shares + count;
  for (size_t i = 0; i < alphas.size(); ++i) samples[i] = float(alphas[i]) + kUnseen;
  mix(samples, kExtendEdges, shares);
  for (const Tamarind::Channel& color : std::span(source).first(source.size() - 1)) {
    const std::vector<uint8_t> levels = ReadBand(color, rect, transposed, kExtendEdges);
    for (size_t i = 0; i < levels.size(); ++i) samples[i] = float(levels[i]) * (float(alphas[i]) + kUnseen);
    mix(samples, kExtendEdges, sums);
    DivideByShares(sums, shares, count, result);
    result += count;
  }
}

// Has `mix(samples, background, result)` make `count` pixels of those in `rect`, for each channel; colours always go on
// beyond the edges. It gets them as `ReadBand` lays them out, as bytes or as floats, and may change them.
template <class Mix>
void MixBand(const MixedChannels& source, Background background, const VRect& rect, bool transposed, uint8_t* result,
             size_t count, const Mix& mix) {
  const size_t colors = source.size() - 1;
  const bool mixes_by_alpha = colors > 0 && !source.back().FindUniformValue(ToGRect(rect));
  if (mixes_by_alpha) MixByAlpha(source, rect, transposed, result, count, mix);
  for (size_t i = mixes_by_alpha ? colors : 0; i <= colors; ++i) {
    const Background edges = i < colors ? kExtendEdges : background;
    std::vector<uint8_t> samples = ReadBand(source[i], rect, transposed, edges);
    mix(samples.data(), edges, result + i * count);
  }
}
