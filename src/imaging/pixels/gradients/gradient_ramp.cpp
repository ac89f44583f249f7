/*
 * Draws the stops of a gradient as a ramp for one channel, and keeps finished ramps. Each stop
 * first becomes a Knot with a whole-number place and an 8.8 level; curves then join neighbouring
 * knots, the outermost levels fill what lies beyond them, and reversing comes last. The cache
 * knows nothing of stops: it runs the builder that it is given, under its mutex.
 */
#include "imaging/pixels/gradients/gradient_ramp.h"

#include <algorithm>
#include <numeric>

#include "imaging/geometry/fixed_point.h"
#include "imaging/pixels/gradients/gradient.h"
#include "imaging/pixels/tiles/image_tile.h"

namespace Tamarind {
namespace {

constexpr int32_t kMinMidpoint = 5, kMaxMidpoint = 95;

// A stop as one channel sees it. Stored locations may lie far outside the ramp.
struct Knot {
  int64_t location;
  int32_t midpoint;  // percent
  uint16_t level;
};

Knot MakeKnot(const auto& stop, uint32_t value) {
  return {DoubleToLong(stop.location * kRampEnd + 0.5),
          std::clamp(DoubleToLong(stop.midpoint * 100 + 0.5), kMinMidpoint, kMaxMidpoint), uint16_t(value * 256)};
}

uint32_t GetStopValue(const GradientColorStop& stop, int channel, ColorCode code) {
  return (stop.color.ConvertTo(code).Get16Bit().components[size_t(channel)] * 255u + 32768) / 65535;
}

std::vector<Knot> GetKnots(const Gradient& gradient, int channel, const ColorSpace* space) {
  std::vector<Knot> knots;
  if (channel == kAlphaChannel) {
    for (const auto& stop : gradient.GetTransparencyStops()) knots.push_back(MakeKnot(stop, stop.opacity));
  } else {
    const Gradient::ColorStops black(1);
    for (const auto& stop : gradient.GetColorStops().empty() ? black : gradient.GetColorStops())
      knots.push_back(MakeKnot(stop, GetStopValue(stop, channel, space->GetColorCode())));
  }
  return knots;
}

// Leads from p[1] at t = 0 to p[2] at t = 1: straight at a tension of 0, the Catmull-Rom spline at 0.5.
double Interpolate(const std::array<double, 4>& p, double s, double t) {
  const double t2 = t * t, t3 = t2 * t;
  const double value = (-s * t3 + 2 * s * t2 - s * t) * p[0] +                   //
                       (3 * s * t3 - 5 * s * t2 + (2 * s - 1) * t + 1) * p[1] +  //
                       (-3 * s * t3 + 4 * s * t2 + (1 - s) * t) * p[2] +         //
                       (s * t3 - s * t2) * p[3];
  // The spline can overshoot: levels 100, 0, 0, 100 give -12.5 halfway at a tension of 0.5. The
  // limits keep a segment between the levels of its own two stops.
  return std::clamp(value, std::min(p[1], p[2]), std::max(p[1], p[2]));
}

void DrawSegment(GradientRamp& ramp, const std::vector<Knot>& knots, size_t index, double tension) {
  const Knot &from = knots[index], &to = knots[index + 1];
  // At either end of the list the outermost knot stands in for the neighbour that it lacks.
  const Knot &before = knots[index == 0 ? 0 : index - 1], &after = knots[std::min(index + 2, knots.size() - 1)];
  const std::array<double, 4> levels{double(before.level), double(from.level), double(to.level), double(after.level)};
  const int64_t start = from.location, end = to.location;
  // With stops at 1000 and 2000 and a midpoint of 25 the middle is at 1250, where t is 0.5.
  const int64_t middle = start + ((end - start) * to.midpoint + 50) / 100;
  // Only entries inside the ramp are drawn, but t is measured from the true ends. Coinciding stops
  // give a single entry with t = 0, so nothing is divided by 0, and what is drawn next writes over
  // it: the later stop wins.
  for (int64_t x = std::max<int64_t>(start, 0); x <= std::min<int64_t>(end, kRampEnd); ++x) {
    const double t = x == start    ? 0
                     : x <= middle ? 0.5 * double(x - start) / double(middle - start)
                                   : 0.5 + 0.5 * double(x - middle) / double(end - middle);
    ramp[size_t(x)] = uint16_t(Interpolate(levels, tension, t));
  }
}

}  // namespace

GradientRamp BuildStopRamp(const Gradient& gradient, bool reverse, int channel, const ColorSpace* space) {
  if (channel == kAlphaChannel && gradient.IsOpaque()) return MakeOpaqueRamp();
  const std::vector<Knot> knots = GetKnots(gradient, channel, space);

  GradientRamp ramp;
  // A knot is needed here: colours always have one, and opacity without stops must count as opaque
  // above. This level stays in front of the first stop.
  ramp.fill(knots.front().level);
  const double tension = gradient.GetSmoothness() / (2.0 * Gradient::kSmoothest);
  for (size_t i = 0; i + 1 < knots.size(); ++i) DrawSegment(ramp, knots, i, tension);
  const int64_t last = std::clamp<int64_t>(knots.back().location, 0, std::ssize(ramp));
  std::fill(ramp.begin() + last, ramp.end(), knots.back().level);
  if (reverse) std::ranges::reverse(ramp);
  return ramp;
}

GradientRamp MakeOpaqueRamp() {
  GradientRamp ramp;
  ramp.fill(kRampFull);
  return ramp;
}

GradientRamp256 ShortenRamp(const GradientRamp& ramp) {
  GradientRamp256 means;
  constexpr int kRun = kRampEnd / means.size();
  const uint16_t* run = ramp.data();
  for (uint16_t& mean : means) {
    // Starting the sum at 8 rounds the mean. The 256 runs of 16 take entries 0 to 4095, so the
    // last entry, 4096, counts in none.
    mean = uint16_t(std::accumulate(run, run + kRun, kRun / 2) / kRun);
    run += kRun;
  }
  return means;
}

// Builds under the lock: the tiles of one fill all ask at once, and need the same ramp.
std::shared_ptr<const GradientRamp> GradientRampCache::Get(const Key& key, const std::function<GradientRamp()>& build) {
  const std::scoped_lock lock(mutex_);
  const auto found = std::ranges::find(entries_, key, &Entry::key);
  if (found != entries_.end()) return found->ramp;
  // The builder must not ask this same cache again, as one thread can't lock the mutex twice. If
  // it throws, no entry is added.
  entries_.push_back({key, std::make_shared<const GradientRamp>(build())});
  return entries_.back().ramp;
}

}  // namespace Tamarind
