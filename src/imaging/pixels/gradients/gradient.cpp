/*
 * Holds a gradient's form, colour and transparency stops, noise settings and name in a body that
 * several gradients may share, along with a cache of the ramps worked out from them. Setters reach
 * the body through Change(), which also empties the cache; GetRamp fills it again on demand from
 * the stops or the noise. Both stop lists are kept sorted by location, and the helpers that insert
 * or replace stops preserve that order.
 */
#include "imaging/pixels/gradients/gradient.h"

#include <algorithm>

#include "foundation/exceptions.h"
#include "foundation/random.h"
#include "foundation/tick_clock.h"
#include "imaging/pixels/gradients/noise_gradient.h"
#include "imaging/pixels/tiles/image_tile.h"

namespace Tamarind {
namespace {

constexpr auto kByLocation = [](const auto& a, const auto& b) { return a.location < b.location; };

// The sign is tested before the cast, which would turn -1 into a huge index.
bool Holds(const auto& list, int32_t index) { return index >= 0 && size_t(index) < list.size(); }

auto& At(auto& list, int32_t index) {
  NanoTrellis::Require(Holds(list, index));
  return list[size_t(index)];
}

// Compares exactly, without tolerance: a stop at 0.5 isn't found at 0.5001.
bool HasStopAt(const auto& stops, double location) {
  return std::ranges::any_of(stops, [location](const auto& stop) { return stop.location == location; });
}

template <class Stop>
void Insert(std::vector<Stop>& stops, const Stop& stop) {
  // Needs a sorted list. The new stop goes behind those at its own location: with stops at 0, 0.5
  // and 1, another at 0.5 gets index 2.
  stops.insert(std::upper_bound(stops.begin(), stops.end(), stop, kByLocation), stop);
}

template <class Stop>
std::vector<Stop> Sorted(std::vector<Stop> stops) {
  // Stable, so stops that share a location keep the order in which they were given.
  std::stable_sort(stops.begin(), stops.end(), kByLocation);
  return stops;
}

// Works on its own copy, so the caller's list stays as it was. The result may be out of order
// until it is sorted.
template <class Stop>
std::vector<Stop> WithStop(std::vector<Stop> stops, int32_t index, const Stop& stop) {
  At(stops, index) = stop;
  return stops;
}

void Erase(auto& stops, int32_t index) {
  NanoTrellis::Require(Holds(stops, index));
  stops.erase(stops.begin() + index);
}

bool IsUnresolved(const GradientColorStop& stop) {
  return stop.type == GradientStopType::kForeground || stop.type == GradientStopType::kBackground;
}

}  // namespace

// The other constructors here delegate to this one, so they start with a seed taken from the clock
// as well.
Gradient::Gradient() { SetRandomSeed(NextMinimalStandard(int32_t(GetTicks()))); }

Gradient::Gradient(const Color& first, const Color& last)
    : Gradient(first, last, GradientStopType::kUser, GradientStopType::kUser, {}) {}

Gradient::Gradient(const Color& first, const Color& last, GradientStopType first_type, GradientStopType last_type,
                   const NanoTrellis::UnicodeString& name)
    : Gradient() {
  SetColorStops({{0, 0.5, first, first_type}, {1, 0.5, last, last_type}});
  SetName(name);
}

// Opaque at 0 and clear at 1, which IsOpaqueToTransparentFade(false) recognizes.
Gradient::Gradient(const Color& color) : Gradient(color, color) { SetTransparencyStops({{0, 0.5, 255}, {1, 0.5, 0}}); }

// Ramps in the cache describe the old contents, so a change that bypassed this method would leave
// GetRamp returning outdated ones.
Gradient::Rep& Gradient::Change() {
  Rep& rep = rep_.Write();
  rep.ramp_cache.Reset();
  return rep;
}

// Leaves out what can't show. Two opaque gradients match even if one has two transparency stops
// and the other three, and noise settings count only in noise gradients.
bool Gradient::EqualsButForColorsAndName(const Gradient& other) const {
  return GetForm() == other.GetForm() && GetSmoothness() == other.GetSmoothness() &&
         ((IsOpaque() && other.IsOpaque()) || GetTransparencyStops() == other.GetTransparencyStops()) &&
         (!IsNoise() || GetNoise() == other.GetNoise());
}

bool operator==(const Gradient& a, const Gradient& b) {
  // A shared body settles the question without comparing the lists.
  return a.rep_.SharesBodyWith(b.rep_) ||
         (a.GetName() == b.GetName() && a.GetColorStops() == b.GetColorStops() && a.EqualsButForColorsAndName(b));
}

// Unlike operator==, this ignores the name and compares colours as pixels of `space`, which must
// not be null. Lists of different lengths don't match.
bool Gradient::EqualsInColorSpace(const Gradient& other, const ColorSpace* space) const {
  const auto alike = [space](const GradientColorStop& a, const GradientColorStop& b) {
    return a.type == b.type && a.location == b.location && a.midpoint == b.midpoint &&
           ColorsEqualInColorSpace(a.color, b.color, *space);
  };
  return rep_.SharesBodyWith(other.rep_) ||
         (EqualsButForColorsAndName(other) && std::ranges::equal(GetColorStops(), other.GetColorStops(), alike));
}

void Gradient::SetForm(GradientForm form) {
  NanoTrellis::Require(form == GradientForm::kCustomStops || form == GradientForm::kColorNoise);
  Change().form = form;
}

const GradientColorStop& Gradient::GetColorStop(int32_t index) const { return At(GetColorStops(), index); }
bool Gradient::HasColorStopAt(double location) const { return HasStopAt(GetColorStops(), location); }
void Gradient::AddColorStop(const GradientColorStop& stop) { Insert(Change().color_stops, stop); }
void Gradient::RemoveColorStop(int32_t index) { Erase(Change().color_stops, index); }
void Gradient::SetColorStops(ColorStops stops) { Change().color_stops = Sorted(std::move(stops)); }

void Gradient::SetColorStop(int32_t index, const GradientColorStop& stop) {
  // An index out of range is ignored here, while GetColorStop and RemoveColorStop require a valid
  // one. A new location can move the stop: with stops at 0, 0.5 and 1, setting index 0 to 0.7 puts
  // it at index 1.
  if (Holds(GetColorStops(), index)) SetColorStops(WithStop(GetColorStops(), index, stop));
}

const GradientTransparencyStop& Gradient::GetTransparencyStop(int32_t index) const {
  return At(GetTransparencyStops(), index);
}
bool Gradient::HasTransparencyStopAt(double location) const { return HasStopAt(GetTransparencyStops(), location); }
void Gradient::AddTransparencyStop(const GradientTransparencyStop& stop) { Insert(Change().transparency_stops, stop); }
void Gradient::RemoveTransparencyStop(int32_t index) { Erase(Change().transparency_stops, index); }
void Gradient::SetTransparencyStops(TransparencyStops stops) { Change().transparency_stops = Sorted(std::move(stops)); }

void Gradient::SetTransparencyStop(int32_t index, const GradientTransparencyStop& stop) {
  if (Holds(GetTransparencyStops(), index)) SetTransparencyStops(WithStop(GetTransparencyStops(), index, stop));
}

void Gradient::ResolveColorTypes() {
  // Returns before Change(), so a gradient with nothing to resolve keeps its cached ramps.
  if (std::ranges::none_of(GetColorStops(), IsUnresolved)) return;
  for (GradientColorStop& stop : Change().color_stops) {
    if (!IsUnresolved(stop)) continue;
    // Foreground becomes white and background black. The colour has to be set first, as it depends
    // on the type that the next line replaces.
    stop.color = stop.type == GradientStopType::kForeground ? Color(255, 255, 255) : Color();
    stop.type = GradientStopType::kUser;
  }
}

void Gradient::SetMinimum(int channel, uint16_t value) { At(Change().noise.minimum, channel) = value; }
void Gradient::SetMaximum(int channel, uint16_t value) { At(Change().noise.maximum, channel) = value; }

// Without any transparency stops a gradient counts as opaque.
bool Gradient::IsOpaque() const {
  if (IsNoise()) return !GetNoise().show_transparency;
  return std::ranges::all_of(GetTransparencyStops(), [](const auto& stop) { return stop.opacity == 255; });
}

bool Gradient::UsesForegroundOrBackground() const {
  return std::ranges::any_of(GetColorStops(), [](const auto& stop) { return stop.type != GradientStopType::kUser; });
}

// Colours are compared as given, so black in RGB and black in grey don't make a solid gradient. An
// empty list counts as solid.
bool Gradient::IsSolidColor() const {
  const Color first = GetFirstColor();
  return !IsNoise() && std::ranges::all_of(GetColorStops(), [&](const auto& stop) { return stop.color == first; });
}

Color Gradient::GetFirstColor() const { return GetColorStops().empty() ? Color() : GetColorStops().front().color; }
Color Gradient::GetRepresentativeColor() const { return IsNoise() ? Color() : GetFirstColor(); }

bool Gradient::IsOpaqueToTransparentFade(bool reversed) const {
  const TransparencyStops& stops = GetTransparencyStops();
  // The size is tested first, since the flag serves as index: false looks for 255 in stop 0 and 0
  // in stop 1, true the other way round.
  return stops.size() == 2 && stops[reversed].opacity == 255 && stops[!reversed].opacity == 0;
}

bool Gradient::AllColorsConvertibleTo(ColorCode code) const {
  // Noise has no stops to ask, and only the model matters, so a colour with zero components stands
  // for it.
  if (IsNoise()) return Color(GetNoise().color_model, {}).CanConvertTo(code);
  return std::ranges::all_of(GetColorStops(), [code](const auto& stop) { return stop.color.CanConvertTo(code); });
}

bool Gradient::HasManyColorStops() const { return IsNoise() || GetColorStopCount() > 2; }
// Three stops that are all at 255 don't count, because they have no visible effect.
bool Gradient::HasManyTransparencyStops() const { return !IsOpaque() && (IsNoise() || GetTransparencyStopCount() > 2); }

std::shared_ptr<const GradientRamp> Gradient::GetRamp(bool reverse, int channel, const ColorSpace* space) const {
  // Transparency needs no colour space; a colour channel needs one, and an index below the tile's
  // limit.
  NanoTrellis::Require(channel == kAlphaChannel || (channel >= 0 && channel < ImageTile::kMaxChannels && space));
  // The key includes the address of the space, so each space has ramps of its own. The shared
  // pointer keeps a ramp alive for its holder even after a change empties the cache.
  return rep_->ramp_cache.Get({reverse, channel, space}, [&] {
    return IsNoise() ? BuildNoiseRamp(GetNoise(), reverse, channel, space)
                     : BuildStopRamp(*this, reverse, channel, space);
  });
}

GradientRamp256 Gradient::GetRamp256(bool reverse, int channel, const ColorSpace* space) const {
  return ShortenRamp(*GetRamp(reverse, channel, space));
}

}  // namespace Tamarind
