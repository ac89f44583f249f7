// Lights a relief, and tells what is brighter than flat ground from what is darker. A shade is the cosine between the
// light and the surface, on the scale of 16-bit masks.
#pragma once

#include <cstdint>
#include <optional>

#include "imaging/effects/contour_mapping.h"
#include "imaging/effects/effect_buffer.h"

namespace Tamarind {
class ChannelBuffer;
}

// Angles are degrees: counter-clockwise from the right, and above the ground. The depth is how many pixels high the
// full scale of heights stands, at least 1.
class BevelLight {
 public:
  // The light as the shading reads it. Its length is 255.9, and the surface's normal is (slope x, slope y, normal z).
  struct Terms {
    int32_t light_x;
    int32_t light_y;
    int32_t normal_z_squared;
    int32_t light_z;     // times normal z
    int32_t flat_shade;  // beyond the scale for a light that stands high, below 0 for one under the ground

    friend bool operator==(const Terms&, const Terms&) = default;
  };

  BevelLight() : BevelLight(30, 30, 6) {}
  BevelLight(double angle, double altitude, double depth);

  void SetAngle(double angle) { *this = BevelLight(angle, altitude_, depth_); }
  void SetAltitude(double altitude) { *this = BevelLight(angle_, altitude, depth_); }
  void SetDepth(double depth) { *this = BevelLight(angle_, altitude_, depth); }

  const Terms& GetTerms() const { return terms_; }

 private:
  double angle_;
  double altitude_;
  double depth_;
  Terms terms_;
};

// A grey picture that is carved into the heights, the deeper the brighter it is.
struct BevelTexture {
  static constexpr int32_t kFullDepth = 1024;

  EffectBuffer<uint8_t> levels;  // must cover the heights
  bool invert = false;
  int32_t depth = kFullDepth;
};

void SubtractTexture(EffectBuffer<int32_t>& heights, const BevelTexture& texture);
// The same for one height. Inverted, it differs from the above by a constant, which no shade shows.
int32_t SubtractTextureValue(uint8_t level, bool invert, int32_t depth, int32_t height);

// The result is one sample smaller on every side.
EffectBuffer<uint16_t> ShadeHeightField(const EffectBuffer<int32_t>& heights, const BevelLight& light);

// The mean shade of 3 x 3 places in each pixel, whose heights go through the contour one by one. The result is one
// sample smaller at the left and the top, and two at the right and the bottom.
EffectBuffer<uint16_t> ShadeHeightFieldAntialiased(const EffectBuffer<uint16_t>& heights, const BevelLight& light,
                                                   const ContourRange& range, std::optional<ContourTable> contour);
EffectBuffer<uint16_t> ShadeTexturedHeightFieldAntialiased(const EffectBuffer<uint16_t>& heights,
                                                           const BevelLight& light, const ContourRange& range,
                                                           std::optional<ContourTable> contour,
                                                           const BevelTexture& texture);

// Where shades part into highlights and shadows, and the gains, with 16 bits of fraction, that stretch each to the
// scale.
struct ShadingSplit {
  explicit ShadingSplit(int32_t flat_shade);

  int32_t highlights_from;
  int32_t shadows_from;
  int64_t highlight_gain;
  int64_t shadow_gain;
};

// These fill both buffers, which have the same bounds inside those of the shades. In each pixel one of them is 0.
void SplitShading(const EffectBuffer<uint16_t>& shades, const ShadingSplit& split, Tamarind::ChannelBuffer& highlights,
                  Tamarind::ChannelBuffer& shadows);
// Both fade out with `mask` where it is below the threshold.
void SplitShadingWithToe(const EffectBuffer<uint16_t>& shades, const ShadingSplit& split,
                         const EffectBuffer<uint16_t>& mask, uint32_t threshold, Tamarind::ChannelBuffer& highlights,
                         Tamarind::ChannelBuffer& shadows);

// Shading and splitting in one step and in 8 bits, about the middle of the scale; flat ground has the shade `flat`.
struct HighlightsAndShadows {
  EffectBuffer<uint8_t> highlights;
  EffectBuffer<uint8_t> shadows;
};
HighlightsAndShadows ShadeToHighlightShadow8(const EffectBuffer<int32_t>& heights, const BevelLight& light,
                                             int32_t flat);
