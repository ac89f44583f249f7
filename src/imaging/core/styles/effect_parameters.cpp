/*
 * Generates a `Get` and `Set` pair of `CLayerFX` for each entry of the list in
 * `effect_parameters.inc`. An entry names a form, whose `Load` turns the effect's field into the
 * caller's type and whose `Store` turns it back.
 */
#include <type_traits>

#include "foundation/rounding.h"
#include "imaging/core/layers/layer_fx.h"
#include "imaging/core/styles/effects.h"

namespace {

struct AsItIs {
  template <class Setting>
  static Setting Store(const Setting& value) {
    return value;
  }
  template <class Setting>
  static const Setting& Load(const Setting& field) {
    return field;
  }
};

// Converts nothing either; its type alone makes the setter call `ResolveGradientColors` after the
// change.
struct Resolved : AsItIs {};

struct WholePixels {
  // Saturating first keeps the value within 16.16: 40000 pixels are stored as 32767.
  static Fixed Store(int32_t pixels) { return LongToFixed(Saturate<int16_t>(pixels)); }
  static int32_t Load(Fixed field) { return FixedToLong(field); }
};

struct AsFade {
  static Tamarind::Gradient Store(const Tamarind::Color& color) { return Tamarind::Gradient(color); }
  static Tamarind::Color Load(const Tamarind::Gradient& field) { return field.GetRepresentativeColor(); }
};

constexpr AsItIs kAsItIs;
constexpr Resolved kResolved;
constexpr WholePixels kWholePixels;
constexpr AsFade kAsFade;

}  // namespace

// `form` must be the bare name of a constant, since `decltype` of a parenthesized one is a
// reference type and wouldn't match `const Resolved`.
#define EFFECT_PARAMETER(Name, Type, Effect, field, form)                                  \
  Type CLayerFX::Get##Name() const { return form.Load(Get<Effect>().field); }              \
  void CLayerFX::Set##Name(Type value) {                                                   \
    Edit<Effect>().field = form.Store(value);                                              \
    if constexpr (std::is_same_v<decltype(form), const Resolved>) ResolveGradientColors(); \
  }
#include "imaging/core/styles/effect_parameters.inc"
#undef EFFECT_PARAMETER
