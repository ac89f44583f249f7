#pragma once

#include <cstdint>
#include <functional>
#include <utility>
#include <vector>

#include "foundation/regions/grect.h"
#include "foundation/shared_handle.h"

// Nearly everything includes this file, so it only names what the effects are made of; see the folder `styles`.
class CLayer;
struct BevelFX;
struct ColorFillFX;
struct DropShadowFX;
struct EffectContour;
struct EffectsPoint;
struct GradientFillFX;
struct InnerGlowFX;
struct InnerShadowFX;
struct OuterGlowFX;
struct PatternFillFX;
struct SatinFX;
struct SingleFX;
struct StrokeFX;
struct UUID;
enum class BevelStyle : int32_t;
enum class BlendMode : int32_t;
enum class BoundsDirection;
enum class EffectState : int32_t;
enum class EffectTechnique : int32_t;
enum class StrokePaint : int32_t;
enum class StrokePosition : int32_t;

namespace Tamarind {
class Color;
class Gradient;
class VDPattern;
enum class ColorCode : int32_t;
enum class GradientStyle : int32_t;
using VDPatternList = std::vector<VDPattern>;
}  // namespace Tamarind

enum class EffectIndex : int32_t {
  kAll = -1,  // where an operation says so; elsewhere it fails an assertion, like any other number
  kDropShadow,
  kInnerShadow,
  kOuterGlow,
  kInnerGlow,
  kBevel,
  kSatin,
  kStroke,
  kColorFill,
  kGradientFill,
  kPatternFill,
};
inline constexpr int32_t kEffectCount = 10;

// The effects of a layer: always all ten, each with its settings and its state, and a switch for them all. Copies share
// their content until one of them is changed, and sets that were never touched all share one. A reference to an effect
// or a setting lasts until the set is changed or assigned to.
class CLayerFX {
 public:
  CLayerFX();
  CLayerFX(const CLayerFX& other);
  CLayerFX& operator=(const CLayerFX& other);
  ~CLayerFX();
  static const CLayerFX& Empty();

  // One effect by its class, as in `Get<BevelFX>()`. `Edit` neither limits nor resolves anything, unlike the setters.
  template <class Effect>
  const Effect& Get() const;
  template <class Effect>
  Effect& Edit();
  const SingleFX& GetEffect(EffectIndex index) const;
  SingleFX& EditEffect(EffectIndex index);

  // Off, it hides all effects and leaves their settings alone.
  bool GetMasterSwitch() const;
  void SetMasterSwitch(bool on);

  EffectState GetEffectState(EffectIndex index) const;
  bool IsEffectPresent(EffectIndex index) const;
  bool IsEffectOn(EffectIndex index) const;
  bool HasAnyEffect() const;     // one is part of the style, on or off
  bool HasActiveEffect() const;  // one is on, whatever the master switch and its opacity say

  // These three take `kAll` too.
  void SetEffectState(EffectIndex index, EffectState state);
  void SetEffectEnabled(EffectIndex index, bool on);
  void ResetEffect(EffectIndex index);  // to its default settings, in the state that it has

  void SetEffectPresent(EffectIndex index, bool present);  // one that is on is only switched off
  void SetAllEffectsOff(bool remove);
  void CopyEffectFrom(const CLayerFX& other, EffectIndex index);  // ignores an index that names no effect
  void AdoptOverlays(const CLayerFX& other);                      // of gradient and pattern, where only it has them on

  // A getter and a setter for each row of the table, such as `GetDropShadowSize` and `SetDropShadowSize`.
#define EFFECT_PARAMETER(Name, Type, ...) \
  Type Get##Name() const;                 \
  void Set##Name(Type value);
#include "imaging/core/styles/effect_parameters.inc"
#undef EFFECT_PARAMETER

  // Gives the foreground and background stops of the gradients in use their colours.
  void ResolveGradientColors();
  // Whether its colours can be had in that model, and no pattern in use lacks its pixels.
  bool CanConvertTo(Tamarind::ColorCode code) const;
  void CollectPatterns(Tamarind::VDPatternList& patterns) const;  // also of effects that are off
  // Looks up the patterns that lack their pixels, under what `translate` makes of their identifiers.
  void ReplacePatterns(const Tamarind::VDPatternList& patterns,
                       const std::function<UUID(const UUID&)>& translate = nullptr);

  // What the compositor has to draw for `layer`: nothing while the master switch or that of its image is off.
  bool HasVisibleEffectsBehind(const CLayer& layer) const;  // a shadow that the layer conceals, or an outer glow
  bool HasVisibleUnconcealedShadow(const CLayer& layer) const;
  bool HasVisibleInnerEffects(const CLayer& layer) const;  // an inner glow, satin or an overlay
  bool HasVisibleInnerShadow(const CLayer& layer) const;
  bool HasEmboss(const CLayer& layer) const;
  bool HasStroke(const CLayer& layer) const;
  bool HasActiveBevel(const CLayer& layer) const;

  // Whether the bevel is on, and its style. A stroke emboss needs the stroke, and takes the style of its position.
  bool GetEffectiveBevelStyle(BevelStyle& style) const;
  bool IsCenteredStrokeWithPlainBevel() const;  // with none, an emboss or a stroke emboss
  bool HasOpaqueStroke() const;                 // which hides all that lies beneath it

  // `bounds` grown by the reach of the effects that paint outside the layer, or inside it. The image's light comes
  // from `global_angle`, in degrees. An empty rectangle stays as it is.
  GRect GetOuterBounds(const GRect& bounds, int32_t global_angle) const;
  GRect GetInnerBounds(const GRect& bounds, int32_t global_angle) const;
  // The reach of one effect, whatever its state.
  GRect GetDropShadowBounds(const GRect& source, BoundsDirection direction, int32_t global_angle) const;
  GRect GetInnerShadowBounds(const GRect& source, BoundsDirection direction, int32_t global_angle) const;
  GRect GetOuterGlowBounds(const GRect& source, BoundsDirection direction) const;
  GRect GetInnerGlowBounds(const GRect& source, BoundsDirection direction) const;
  GRect GetBevelBounds(const GRect& source, BoundsDirection direction) const;
  GRect GetSatinBounds(const GRect& source, BoundsDirection direction) const;
  GRect GetStrokeBounds(const GRect& source) const;

  // Whether a gradient is laid out along the bounds of the layer's content.
  bool HasLayerAlignedEffect() const;
  // What such gradients repaint when those bounds change; a stroke is drawn around `stroked`.
  GRect GetAlignedEffectsChange(const GRect& old_bounds, const GRect& new_bounds, const GRect& stroked) const;

  bool RendersSame(const CLayerFX& other) const;
  // The same as `==`, but the very object that `Empty` answers equals only sets that were never touched.
  bool IsEqual(const CLayerFX& other) const;
  bool Differs(const CLayerFX& other) const { return !IsEqual(other); }
  friend bool operator==(const CLayerFX& a, const CLayerFX& b);

 private:
  struct Rep;
  explicit CLayerFX(std::in_place_t);

  SharedHandle<Rep> rep_;
};
