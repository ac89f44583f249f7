#include "imaging/core/styles/tweening/gradient_tween.h"

#include <algorithm>
#include <numeric>
#include <vector>

#include "imaging/core/value_lerp.h"

using Tamarind::Gradient;
using Tamarind::GradientColorStop;
using Tamarind::GradientTransparencyStop;

namespace {

constexpr double kEven = 0.5;  // the midpoint of a segment that isn't bent

GradientColorStop MixPaint(GradientColorStop stop, const GradientColorStop& other, double t) {
  stop.color = ColorLerp(stop.color, other.color, t);
  return stop;
}

GradientTransparencyStop MixPaint(GradientTransparencyStop stop, const GradientTransparencyStop& other, double t) {
  stop.opacity = ByteLerp(stop.opacity, other.opacity, t);
  return stop;
}

// Into how many pieces each segment is cut: all alike, and the longest ones take what is left over.
template <class Stop>
std::vector<size_t> CountPieces(const std::vector<Stop>& stops, size_t added) {
  const size_t segments = stops.size() - 1;
  const auto length = [&](size_t i) { return stops[i + 1].location - stops[i].location; };
  std::vector<size_t> longest_first(segments);
  std::iota(longest_first.begin(), longest_first.end(), 0);
  std::ranges::stable_sort(longest_first, [&](size_t a, size_t b) { return length(a) > length(b); });

  std::vector<size_t> pieces(segments, added / segments + 1);
  for (size_t i = 0; i < added % segments; ++i) ++pieces[longest_first[i]];
  return pieces;
}

// Appends the stop that ends each piece. A bent segment is cut at its midpoint too, so that all pieces are even.
template <class Stop>
void CutSegment(const Stop& first, Stop last, size_t pieces, std::vector<Stop>& stops) {
  const double bend = last.midpoint;
  const double before_bend = bend == kEven ? double(pieces) / 2 : double((pieces + (bend > kEven)) / 2);
  for (size_t i = 1; i < pieces; ++i) {
    const bool before = double(i) <= before_bend;
    const double along = before ? double(i) / before_bend : (double(i) - before_bend) / (double(pieces) - before_bend);
    Stop stop = MixPaint(first, last, before ? along / 2 : (1 + along) / 2);
    stop.location = NumberLerp(first.location, last.location, before ? along * bend : NumberLerp(bend, 1, along));
    stop.midpoint = kEven;
    stops.push_back(stop);
  }
  if (pieces > 1) last.midpoint = kEven;
  stops.push_back(last);
}

template <class Stop>
std::vector<Stop> WithMoreStops(std::vector<Stop> stops, int32_t added, Stop completion) {
  const size_t wanted = stops.size() + size_t(std::max(added, 0));
  while (stops.size() < std::min<size_t>(wanted, 2)) {
    const bool at_end = !stops.empty() && stops.front().location < 0.5;
    completion.location = at_end ? 1 : 0;
    stops.insert(at_end ? stops.end() : stops.begin(), completion);
  }
  if (stops.size() == wanted) return stops;

  const std::vector<size_t> pieces = CountPieces(stops, wanted - stops.size());
  std::vector<Stop> result{stops.front()};
  for (size_t i = 0; i < pieces.size(); ++i) CutSegment(stops[i], stops[i + 1], pieces[i], result);
  return result;
}

template <class Stop>
std::vector<Stop> TweenStops(std::vector<Stop> stops, const std::vector<Stop>& to, double t) {
  for (size_t i = 0; i < stops.size(); ++i) {
    stops[i] = MixPaint(stops[i], to[i], t);
    stops[i].location = NumberLerp(stops[i].location, to[i].location, t);
    stops[i].midpoint = NumberLerp(stops[i].midpoint, to[i].midpoint, t);
  }
  return stops;
}

}  // namespace

Gradient TweenGradient(const Gradient& from, const Gradient& to, double t) {
  if (from == to || from.IsNoise() || to.IsNoise()) return from;
  Gradient a = from, b = to, between;
  a.ResolveColorTypes();
  b.ResolveColorTypes();
  between.SetSmoothness(RoundTo<int16_t>(NumberLerp(a.GetSmoothness(), b.GetSmoothness(), t)));

  InsertColorStops(a, b.GetColorStopCount() - a.GetColorStopCount());
  InsertColorStops(b, a.GetColorStopCount() - b.GetColorStopCount());
  between.SetColorStops(TweenStops(a.GetColorStops(), b.GetColorStops(), t));
  if (a.IsOpaque() && b.IsOpaque()) return between;

  InsertTransparencyStops(a, b.GetTransparencyStopCount() - a.GetTransparencyStopCount());
  InsertTransparencyStops(b, a.GetTransparencyStopCount() - b.GetTransparencyStopCount());
  between.SetTransparencyStops(TweenStops(a.GetTransparencyStops(), b.GetTransparencyStops(), t));
  return between;
}

void InsertColorStops(Gradient& gradient, int32_t added) {
  gradient.SetColorStops(WithMoreStops(gradient.GetColorStops(), added, {.color = Tamarind::Color(255, 255, 255)}));
}

void InsertTransparencyStops(Gradient& gradient, int32_t added) {
  gradient.SetTransparencyStops(WithMoreStops(gradient.GetTransparencyStops(), added, {.opacity = 255}));
}
