/*
 * Brings a colour back into range by scaling its three channels about one grey.
 */
#include "imaging/filters/kernels/tones/tone_blend.h"

namespace FilterSuite {

void PullIntoGamut(int64_t anchor, WideColour& colour, int64_t limit) {
  const auto shrink = [&](int64_t room, int64_t extent) {
    for (int64_t& channel : colour) channel = ((channel - anchor) * room + extent / 2) / extent + anchor;
  };
  // An anchor within 0 and the limit keeps both divisors above zero.
  if (const int64_t least = std::ranges::min(colour); least < 0) shrink(anchor, anchor - least);
  if (const int64_t greatest = std::ranges::max(colour); greatest > limit) shrink(limit - anchor, greatest - anchor);
}

}  // namespace FilterSuite
