/*
 * Fits a cubic to samples by changing only the lengths of its two tangents; its ends and the
 * directions of the tangents stay. Each sample becomes a target with a parameter t. The rounds
 * alternate between solving for the best lengths at the present parameters and sliding the
 * parameters toward the nearest points of the new curve, until the fit is close enough or stops
 * improving.
 */
#include <algorithm>
#include <cmath>
#include <optional>
#include <vector>

#include "foundation/exceptions.h"
#include "imaging/geometry/paths/bezier.h"

namespace {

constexpr int kMaxRounds = 20;
constexpr double kWeightAlong = 0.1;  // sliding along the curve matters less than leaving it
constexpr double kDamping = 0.5;

double Dot(FloatPoint a, FloatPoint b) { return a.v * b.v + a.h * b.h; }

// Nothing comes back where the quotient would be huge, and that includes every division by zero,
// even 0 / 0.
std::optional<double> SafeDivide(double a, double b) {
  if (std::abs(b) < 1 && std::abs(a) >= std::abs(b) * 3.4028e38) return std::nullopt;
  return a / b;
}

struct Line {
  FloatPoint normal;
  FloatPoint through;

  // The signed distance from the line, scaled by the length of the normal.
  double At(FloatPoint point) const { return Dot(normal, point - through); }
};

// What the curve is to meet at `t`. The lines measure a miss across and along the direction of the samples.
struct Target {
  FloatPoint point;
  std::array<Line, 2> lines;
  double t = 0;
};

std::array<Line, 2> MakeSampleLines(FloatPoint through, FloatPoint direction) {
  const double length = std::sqrt(Dot(direction, direction));
  const auto v = SafeDivide(direction.v, length), h = SafeDivide(direction.h, length);
  // Without a direction both lines are zero and measure 0 everywhere, so the target has no pull on
  // the solution.
  if (!v || !h) return {};
  // For samples running along h, a point 3 off in v and 10 off in h measures 3 across and -1
  // along, which adds 9 and 1 to the error.
  return {{{{*h, -*v}, through}, {FloatPoint{*v, *h} * -kWeightAlong, through}}};
}

std::vector<Target> MakeTargets(const Cubic& curve, std::span<const FloatPoint> samples) {
  const size_t last = samples.size() - 1;
  std::vector<Target> targets;
  for (size_t i = 0; i <= last; ++i) {
    // The end targets take their direction from the curve's own tangents, since a sample there has
    // a neighbour on one side only.
    const auto lines = i == 0      ? MakeSampleLines(curve[0], curve[1] - curve[0])
                       : i == last ? MakeSampleLines(curve[3], curve[2] - curve[3])
                                   : MakeSampleLines(samples[i], samples[i + 1] - samples[i - 1]);
    targets.push_back({samples[i], lines, double(i) / double(last)});
  }
  return targets;
}

// `error` is the weighted sum that the solver minimizes; `worst_squared` is the plain squared
// distance that is held against the tolerance.
struct Miss {
  double error = 0;
  double worst_squared = 0;
};

Miss Measure(const Cubic& curve, std::span<const Target> targets) {
  Miss miss;
  for (const Target& target : targets) {
    const FloatPoint point = EvaluateBezier(curve, target.t), away = point - target.point;
    for (const Line& line : target.lines) miss.error += line.At(point) * line.At(point);
    miss.worst_squared = std::max(miss.worst_squared, Dot(away, away));
  }
  return miss;
}

// A Newton step of each t toward the point of the curve that is nearest to its sample.
void SlideTargets(const Cubic& curve, std::span<Target> targets) {
  for (Target& target : targets) {
    const double t = target.t, s = 1 - t;
    const FloatPoint speed =
        (curve[1] - curve[0]) * (3 * s * s) + (curve[2] - curve[1]) * (6 * s * t) + (curve[3] - curve[2]) * (3 * t * t);
    // Where the curve moves 10 per unit of t and the sample lies 2 ahead, the full step is 20 /
    // 100 = 0.2 and the damped one 0.1. A curve at rest leaves t alone.
    target.t +=
        kDamping * SafeDivide(Dot(speed, target.point - EvaluateBezier(curve, t)), Dot(speed, speed)).value_or(0);
  }
}

// The curve whose tangents have the directions of the given one and the lengths with the least squared miss.
std::optional<Cubic> SolveTangentScales(const Cubic& curve, std::span<const Target> targets) {
  const FloatPoint first = curve[1] - curve[0], second = curve[2] - curve[3];
  double m11 = 0, m12 = 0, m22 = 0, r1 = 0, r2 = 0;
  for (const Target& target : targets) {
    const double t = target.t, s = 1 - t, b1 = 3 * t * s * s, b2 = 3 * t * t * s;
    for (const Line& line : target.lines) {
      const double u1 = b1 * Dot(line.normal, first), u2 = b2 * Dot(line.normal, second);
      // The miss when both tangents have length zero. What each tangent adds is linear in its
      // scale, which gives two equations in two unknowns.
      const double without_tangents = (s * s * s + b1) * line.At(curve[0]) + (t * t * t + b2) * line.At(curve[3]);
      m11 += u1 * u1;
      m12 += u1 * u2;
      m22 += u2 * u2;
      r1 -= u1 * without_tangents;
      r2 -= u2 * without_tangents;
    }
  }
  const double determinant = m11 * m22 - m12 * m12;
  auto s1 = SafeDivide(m22 * r1 - m12 * r2, determinant), s2 = SafeDivide(m11 * r2 - m12 * r1, determinant);
  const auto solve_first = [&](double other) { s1 = SafeDivide(r1 - m12 * other, m11), s2 = other; };
  const auto solve_second = [&](double other) { s2 = SafeDivide(r2 - m12 * other, m22), s1 = other; };
  if (!s1 || !s2) {
    // The equations don't settle both scales, so the shorter tangent keeps its length and the
    // longer one is solved for alone.
    Dot(second, second) <= Dot(first, first) ? solve_first(1) : solve_second(1);
  } else if (*s1 < 0) {
    // A negative scale would turn the tangent around. It is held at zero and the other is solved
    // again.
    solve_second(0);
  } else if (*s2 < 0) {
    solve_first(0);
  }
  if (!s1 || !s2) return std::nullopt;
  return Cubic{curve[0], curve[0] + first * std::max(*s1, 0.0), curve[3] + second * std::max(*s2, 0.0), curve[3]};
}

}  // namespace

bool FitBezierToSamples(Cubic& curve, std::span<const FloatPoint> samples, double tolerance) {
  NanoTrellis::Require(samples.size() >= 2);
  const Cubic given = curve;
  std::vector<Target> targets = MakeTargets(given, samples);
  Miss best = Measure(given, targets);
  if (best.worst_squared <= tolerance * tolerance) return false;
  bool is_bettered = false;
  for (int round = 0; round < kMaxRounds && best.worst_squared >= tolerance * tolerance; ++round) {
    // Each round starts from the given curve, because a tangent that an earlier round scaled to
    // zero would have lost its direction.
    const std::optional<Cubic> proposal = SolveTangentScales(given, targets);
    if (!proposal) break;
    const Miss miss = Measure(*proposal, targets);
    // Written as a negation so that a NaN ends the loop too. The check comes before `curve` is
    // touched, so a worse proposal is dropped.
    if (!(miss.error < best.error)) break;
    SlideTargets(*proposal, targets);
    curve = *proposal;
    best = miss;
    is_bettered = true;
  }
  return is_bettered;
}

bool MapBezierThrough(Cubic& curve, const FloatPointMapper& mapper) {
  constexpr size_t kSteps = 12;
  constexpr double kTolerance = 0.5;
  std::array<FloatPoint, kSteps + 1> samples;
  for (size_t i = 0; i <= kSteps; ++i) {
    const double t = double(i) / kSteps;
    // The samples must be taken before the loop below moves the curve's own points.
    samples[i] = EvaluateBezier(curve, t);
    mapper.Map(samples[i], t);
  }
  for (size_t i = 0; i < curve.size(); ++i) mapper.Map(curve[i], i < 2 ? 0 : 1);
  // On false the curve has still been mapped; only its tangents were not refitted.
  return FitBezierToSamples(curve, samples, kTolerance);
}
