#include "imaging/effects/chamfer_distance.h"

#include <algorithm>
#include <array>

#include "foundation/regions/rect_fitting.h"
#include "foundation/rounding.h"

namespace {

constexpr int32_t kSignedTop = kFullMask16 / 2;
constexpr int32_t kWindowReach = 2;

int32_t LimitSize(int32_t size) { return std::clamp(size, 0, kMaxEffectRadius * kEffectPixel); }

GRect GetInnerArea(const EffectBuffer<uint8_t>& coverage, int32_t size) {
  return GrownBy(coverage.GetBounds(), -GetChamferMargin(size));
}

// The scale of one transform, and what a step to each kind of neighbour costs on it.
class Chamfer {
 public:
  Chamfer(int32_t top, int32_t size) : top_(top), size_(LimitSize(size)), pixel_(top / (size_ / 65536.0 + 1.0)) {
    const auto step = [&](double length) { return static_cast<int32_t>(length * pixel_); };
    steps_ = {step(1), step(1.414213562), 2 * step(1), step(2.236067977), step(2.828427125)};
    for (int32_t& cost : steps_) cost = std::min(cost, top);
    ramp_factor_ = 255.0 / GetStep();
  }

  double GetExactStep() const { return pixel_; }
  int32_t GetStep() const { return steps_[0]; }

  // Each level of coverage adds `level_step`; full coverage is as far inside as can be.
  template <class Sample>
  EffectBuffer<Sample> Seed(const EffectBuffer<uint8_t>& coverage, double level_step, int32_t uncovered) const {
    std::array<int32_t, 256> seeds;
    double distance = 0;
    for (int32_t& seed : seeds) {
      seed = static_cast<int32_t>(distance);
      distance += level_step;
    }
    seeds.front() = uncovered;
    seeds.back() = top_;
    return coverage.Map<Sample>(coverage.GetBounds(), [&](uint8_t level) { return seeds[level]; });
  }

  // Calls `update(sample, index)` in reading order and then backwards, for all samples that aren't 0 and have a whole
  // window. It works in place, which is what carries a distance farther than the window.
  template <class Sample, class Update>
  void Sweep(EffectBuffer<Sample>& plane, const Update& update) const {
    Sample* const samples = plane.GetSamples().data();
    const ptrdiff_t width = plane.GetWidth(), height = plane.GetHeight();
    const auto visit = [&](ptrdiff_t index) {
      if (samples[index] != 0) update(samples + index, index);
    };
    for (ptrdiff_t y = kWindowReach; y < height - kWindowReach; ++y) {
      for (ptrdiff_t x = kWindowReach; x < width - kWindowReach; ++x) visit(y * width + x);
    }
    if (size_ <= kWindowReach * kEffectPixel) return;
    for (ptrdiff_t y = height - kWindowReach - 1; y >= kWindowReach; --y) {
      for (ptrdiff_t x = width - kWindowReach - 1; x >= kWindowReach; --x) visit(y * width + x);
    }
  }

  // Moves a sample towards the edge if a neighbour offers a shorter way. `kSide` is 1 inside and -1 outside; neighbours
  // beyond `edge` count as lying on it.
  template <int kSide, class Sample>
  void Shorten(Sample* sample, ptrdiff_t width, int32_t edge = 0) const {
    // The nearest of the four neighbours that quarter turns make of one.
    const auto nearest = [&](ptrdiff_t dx, ptrdiff_t dy) {
      const ptrdiff_t a = dy * width + dx, b = dx * width - dy;
      return std::min(std::min(kSide * sample[a], kSide * sample[-a]), std::min(kSide * sample[b], kSide * sample[-b]));
    };
    const std::array<int32_t, 5> neighbours = {nearest(1, 0), nearest(1, 1), nearest(2, 0),
                                               std::min(nearest(2, 1), nearest(1, 2)), nearest(2, 2)};
    int32_t distance = kSide * *sample;
    for (size_t i = 0; i < steps_.size(); ++i)
      distance = std::min(distance, std::max(neighbours[i], kSide * edge) + steps_[i]);
    *sample = static_cast<Sample>(kSide * distance);
  }

  template <class Sample>
  void MeasureInside(EffectBuffer<Sample>& plane) const {
    Sweep(plane, [&, width = plane.GetWidth()](Sample* sample, ptrdiff_t) { Shorten<1>(sample, width); });
  }

  // The last step below the top, stretched to a byte.
  int32_t Ramp(int32_t distance) const {
    return distance >= top_ ? 255 : Stretch(std::max(0, distance - (top_ - GetStep())));
  }

  int32_t SignedRamp(int32_t distance) const {
    if (distance <= 0) return Ramp(GetStep() - distance);
    // Below a size of one pixel, both borders of the band can fall into the same partly covered pixel.
    const int32_t foot = top_ - GetStep();
    if (size_ >= kEffectPixel || distance >= top_ || distance + foot >= GetStep()) return Ramp(distance);
    return Stretch(distance > foot ? foot : foot - distance);
  }

 private:
  int32_t Stretch(int32_t distance) const { return static_cast<int32_t>(distance * ramp_factor_); }

  int32_t top_;
  int32_t size_;
  double pixel_;
  std::array<int32_t, 5> steps_;  // over 1, √2, 2, √5 and √8 pixels
  double ramp_factor_;
};

int32_t ToUnsigned(int32_t distance) { return distance + kSignedTop; }

}  // namespace

int32_t GetChamferMargin(int32_t size) { return DivideUp(LimitSize(size), kEffectPixel) + kWindowReach; }

EffectBuffer<uint8_t> ChamferDistance16(const EffectBuffer<uint8_t>& coverage, int32_t size, bool use_seed_table,
                                        EffectBuffer<uint8_t>* distance) {
  const Chamfer chamfer(kFullMask16, size);
  auto plane = chamfer.Seed<uint16_t>(coverage, use_seed_table ? chamfer.GetExactStep() * (1.0 / 255) : 256, 0);
  chamfer.MeasureInside(plane);
  const GRect inner = GetInnerArea(coverage, size);
  if (distance) *distance = plane.Map<uint8_t>(inner, [](uint16_t sample) { return sample >> 8; });
  return plane.Map<uint8_t>(inner, [&](uint16_t sample) { return chamfer.Ramp(sample); });
}

EffectBuffer<uint8_t> ChamferDistance8(const EffectBuffer<uint8_t>& coverage, int32_t size) {
  const Chamfer chamfer(255, size);
  auto plane = chamfer.Seed<uint8_t>(coverage, chamfer.GetExactStep() / 255, 0);
  chamfer.MeasureInside(plane);
  return plane.Map<uint8_t>(GetInnerArea(coverage, size), [&](uint8_t sample) { return chamfer.Ramp(sample); });
}

void SignedChamferDistance(const EffectBuffer<uint8_t>& coverage, int32_t size, const SignedChamferOutputs& outputs) {
  const Chamfer chamfer(kSignedTop, size);
  auto plane = chamfer.Seed<int16_t>(coverage, chamfer.GetExactStep() / 255, -kSignedTop);
  const uint8_t* const levels = coverage.GetSamples().data();
  chamfer.Sweep(plane, [&, width = plane.GetWidth()](int16_t* sample, ptrdiff_t index) {
    if (levels[index] == 255) chamfer.Shorten<1>(sample, width);
    if (levels[index] == 0) chamfer.Shorten<-1>(sample, width, chamfer.GetStep());
  });

  const GRect inner = GetInnerArea(coverage, size);
  if (outputs.distance16) *outputs.distance16 = plane.Map<uint16_t>(inner, ToUnsigned);
  if (outputs.distance8)
    *outputs.distance8 = plane.Map<uint8_t>(inner, [](int16_t sample) { return ToUnsigned(sample) >> 8; });
  if (outputs.ramp)
    *outputs.ramp = plane.Map<uint8_t>(inner, [&](int16_t sample) { return chamfer.SignedRamp(sample); });
}

EffectBuffer<uint16_t> SignedChamferDistanceLinear(const EffectBuffer<uint8_t>& coverage, int32_t size) {
  const Chamfer chamfer(kSignedTop, size);
  auto plane = coverage.Map<int16_t>(coverage.GetBounds(), [](uint8_t level) { return 256 * level - kSignedTop; });
  chamfer.Sweep(plane, [&, width = plane.GetWidth()](int16_t* sample, ptrdiff_t) {
    *sample > 0 ? chamfer.Shorten<1>(sample, width) : chamfer.Shorten<-1>(sample, width);
  });
  return plane.Map<uint16_t>(GetInnerArea(coverage, size), ToUnsigned);
}
