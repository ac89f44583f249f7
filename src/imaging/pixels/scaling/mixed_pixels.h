// How all that scales, turns or distorts pictures mixes their pixels: colours count as much as they are seen, so that
// neither what lies unseen under transparency nor a faint shadow bleeds into the edges.
#pragma once

#include <cstdint>
#include <memory>
#include <span>
#include <vector>

#include "imaging/pixels/scaling/line_bands.h"
#include "imaging/pixels/scaling/mix_samples.h"
#include "imaging/pixels/tiles/image_tile_array.h"

// What a pass mixes: the pixels of a plane, and the colours that are seen through it.
class MixedPixels {
 public:
  MixedPixels(const PixelPlane& plane, Background background);

  // Has `mix(samples, background, result)` make `count` pixels of those in `rect`, for the plane and then for each of
  // its colours, which always go on beyond the edges. It gets them as `ReadBand` lays them out, as bytes or as floats,
  // and may change them.
  template <class Mix>
  void MixBand(const VRect& rect, bool transposed, uint8_t* result, size_t count, const Mix& mix) const {
    const auto mix_bytes = [&](const Tamarind::Channel& channel, Background background) {
      std::vector<uint8_t> samples = ReadBand(channel, rect, transposed, background);
      mix(samples.data(), background, result);
      result += count;
    };
    mix_bytes(channels_.front(), background_);
    const auto colors = std::span(channels_).subspan(1);
    if (!colors.empty() && !channels_.front().FindUniformValue(ToGRect(rect)))
      return MixByAlpha(colors, rect, transposed, result, count, mix);
    for (const Tamarind::Channel& color : colors) mix_bytes(color, kExtendEdges);
  }

 private:
  // Multiplies the colours by their alphas, and divides what is mixed of them by what is mixed of the alphas.
  template <class Mix>
  void MixByAlpha(std::span<const Tamarind::Channel> colors, const VRect& rect, bool transposed, uint8_t* result,
                  size_t count, const Mix& mix) const {
    constexpr float kUnseen = 1 / 4096.0f;  // what nobody sees decides only where there is nothing else
    const std::vector<uint8_t> alphas = ReadBand(channels_.front(), rect, transposed, kExtendEdges);
    const auto memory = std::make_unique_for_overwrite<float[]>(alphas.size() + 2 * count);
    float *const samples = memory.get(), *const shares = samples + alphas.size(), *const sums = shares + count;
    for (size_t i = 0; i < alphas.size(); ++i) samples[i] = float(alphas[i]) + kUnseen;
    mix(samples, kExtendEdges, shares);
    for (const Tamarind::Channel& color : colors) {
      const std::vector<uint8_t> levels = ReadBand(color, rect, transposed, kExtendEdges);
      for (size_t i = 0; i < levels.size(); ++i) samples[i] = float(levels[i]) * (float(alphas[i]) + kUnseen);
      mix(samples, kExtendEdges, sums);
      DivideByShares(sums, shares, count, result);
      result += count;
    }
  }

  std::vector<Tamarind::Channel> channels_;
  Background background_;
};

// The channels that a plane and its colours stand for.
std::vector<Tamarind::Channel> PlanesToChannels(const PixelPlane& plane);

// For what one pass makes of `source` for the next: it needs the same colours.
CountedBlockRef MakePlaneBetween(const PixelPlane& source, const VRect& bounds);

// A picture's alpha with its colours, and back.
CountedBlockRef MakePlaneWithColors(const Tamarind::ImageTileArray& image);
void TakePlaneWithColors(Tamarind::ImageTileArray& image, const PixelPlane& plane);
