#include "imaging/core/layers/layer_fx.h"

#include <array>
#include <tuple>
#include <type_traits>

#include "foundation/exceptions.h"
#include "imaging/core/image/image.h"
#include "imaging/core/layers/layer.h"
#include "imaging/core/styles/effects.h"
#include "imaging/pixels/tiles/image_tile_array.h"

using Tamarind::Gradient;
using Tamarind::VDPattern;
using Tamarind::VDPatternList;

struct CLayerFX::Rep {
  // In the order of EffectIndex.
  std::tuple<DropShadowFX, InnerShadowFX, OuterGlowFX, InnerGlowFX, BevelFX, SatinFX, StrokeFX, ColorFillFX,
             GradientFillFX, PatternFillFX>
      effects;
  bool master_switch = true;

  std::array<const SingleFX*, kEffectCount> GetTable() const {
    return std::apply([](const auto&... effect) { return std::array<const SingleFX*, kEffectCount>{&effect...}; },
                      effects);
  }

  bool AnyEffect(auto predicate) const {
    return std::apply([&](const auto&... effect) { return (predicate(effect) || ...); }, effects);
  }

  // Calls `change` with the effect at `index` or with all, each as its own class.
  void Change(EffectIndex index, auto change) {
    NanoTrellis::Require(index >= EffectIndex::kAll && index <= EffectIndex::kPatternFill);
    int32_t position = 0;
    const auto visit = [&](auto& effect) {
      if (index == EffectIndex(position++) || index == EffectIndex::kAll) change(effect);
    };
    std::apply([&](auto&... effect) { (visit(effect), ...); }, effects);
  }

  friend bool operator==(const Rep&, const Rep&) = default;
};

namespace {

bool NamesEffect(EffectIndex index) { return index >= EffectIndex::kDropShadow && index <= EffectIndex::kPatternFill; }

bool ShowsEffects(const CLayerFX& effects, const CLayer& layer) {
  return effects.GetMasterSwitch() && layer.GetImage() && layer.GetImage()->AreLayerEffectsVisible();
}

bool PaintsWith(const StrokeFX& stroke, StrokePaint paint) { return stroke.IsOn() && stroke.paint == paint; }

// Null when there is none to take the place of the paint's.
const VDPattern* FindEffectPattern(const PatternPaint& paint, const VDPatternList& patterns,
                                   const std::function<UUID(const UUID&)>& translate) {
  if (!paint.IsMissing()) return nullptr;
  const UUID& id = paint.pattern.GetID();
  return FindPattern(patterns, translate ? translate(id) : id);
}

}  // namespace

CLayerFX::CLayerFX() : rep_(Empty().rep_) {}
CLayerFX::CLayerFX(std::in_place_t) {}
CLayerFX::CLayerFX(const CLayerFX&) = default;
CLayerFX& CLayerFX::operator=(const CLayerFX&) = default;
CLayerFX::~CLayerFX() = default;

const CLayerFX& CLayerFX::Empty() {
  static const CLayerFX empty(std::in_place);
  return empty;
}

template <class Effect>
const Effect& CLayerFX::Get() const {
  return std::get<Effect>(rep_->effects);
}

template <class Effect>
Effect& CLayerFX::Edit() {
  return std::get<Effect>(rep_.Write().effects);
}

#define INSTANTIATE_ACCESS(Effect)              \
  template const Effect& CLayerFX::Get() const; \
  template Effect& CLayerFX::Edit()
INSTANTIATE_ACCESS(DropShadowFX);
INSTANTIATE_ACCESS(InnerShadowFX);
INSTANTIATE_ACCESS(OuterGlowFX);
INSTANTIATE_ACCESS(InnerGlowFX);
INSTANTIATE_ACCESS(BevelFX);
INSTANTIATE_ACCESS(SatinFX);
INSTANTIATE_ACCESS(StrokeFX);
INSTANTIATE_ACCESS(ColorFillFX);
INSTANTIATE_ACCESS(GradientFillFX);
INSTANTIATE_ACCESS(PatternFillFX);
#undef INSTANTIATE_ACCESS

const SingleFX& CLayerFX::GetEffect(EffectIndex index) const {
  NanoTrellis::Require(NamesEffect(index));
  return *rep_->GetTable()[size_t(index)];
}

SingleFX& CLayerFX::EditEffect(EffectIndex index) {
  rep_.Write();
  return const_cast<SingleFX&>(GetEffect(index));
}

bool CLayerFX::GetMasterSwitch() const { return rep_->master_switch; }
void CLayerFX::SetMasterSwitch(bool on) { rep_.Write().master_switch = on; }

// States

EffectState CLayerFX::GetEffectState(EffectIndex index) const { return GetEffect(index).state; }
bool CLayerFX::IsEffectPresent(EffectIndex index) const { return GetEffectState(index) != EffectState::kAbsent; }
bool CLayerFX::IsEffectOn(EffectIndex index) const { return GetEffect(index).IsOn(); }

bool CLayerFX::HasAnyEffect() const {
  return rep_->AnyEffect([](const SingleFX& effect) { return effect.state != EffectState::kAbsent; });
}

bool CLayerFX::HasActiveEffect() const {
  return rep_->AnyEffect([](const SingleFX& effect) { return effect.IsOn(); });
}

void CLayerFX::SetEffectState(EffectIndex index, EffectState state) {
  rep_.Write().Change(index, [&](SingleFX& effect) { effect.state = state; });
  ResolveGradientColors();
}

void CLayerFX::SetEffectEnabled(EffectIndex index, bool on) {
  rep_.Write().Change(index, [&](SingleFX& effect) { effect.SetEnabled(on); });
  ResolveGradientColors();
}

void CLayerFX::ResetEffect(EffectIndex index) {
  rep_.Write().Change(index, []<class Effect>(Effect& effect) {
    Effect fresh;
    fresh.state = effect.state;
    effect = fresh;
  });
  ResolveGradientColors();
}

void CLayerFX::SetEffectPresent(EffectIndex index, bool present) {
  SingleFX& effect = EditEffect(index);
  if (!effect.IsOn())
    effect.state = present ? EffectState::kOff : EffectState::kAbsent;
  else if (!present)
    effect.state = EffectState::kOff;
}

void CLayerFX::SetAllEffectsOff(bool remove) {
  SetEffectState(EffectIndex::kAll, remove ? EffectState::kAbsent : EffectState::kOff);
}

void CLayerFX::CopyEffectFrom(const CLayerFX& other, EffectIndex index) {
  if (NamesEffect(index))
    rep_.Write().Change(index, [&]<class Effect>(Effect& effect) { effect = other.Get<Effect>(); });
}

void CLayerFX::AdoptOverlays(const CLayerFX& other) {
  if (other.IsEffectOn(EffectIndex::kGradientFill) && !IsEffectOn(EffectIndex::kGradientFill)) {
    const bool dither = GetGradientFillDither();
    CopyEffectFrom(other, EffectIndex::kGradientFill);
    SetGradientFillDither(dither);
    ResolveGradientColors();
  }
  if (other.IsEffectOn(EffectIndex::kPatternFill) && !IsEffectOn(EffectIndex::kPatternFill))
    CopyEffectFrom(other, EffectIndex::kPatternFill);
}

// Colours and patterns

void CLayerFX::ResolveGradientColors() {
  const auto resolve = [&]<class Effect>(const Effect& effect, bool in_use, auto gradient_of) {
    if (in_use && gradient_of(effect).UsesForegroundOrBackground()) gradient_of(Edit<Effect>()).ResolveColorTypes();
  };
  const auto of_glow = [](auto& glow) -> auto& { return glow.gradient; };
  resolve(Get<OuterGlowFX>(), IsEffectOn(EffectIndex::kOuterGlow), of_glow);
  resolve(Get<InnerGlowFX>(), IsEffectOn(EffectIndex::kInnerGlow), of_glow);
  resolve(
      Get<GradientFillFX>(), IsEffectOn(EffectIndex::kGradientFill),
      [](auto& overlay) -> auto& { return overlay.paint.gradient; });
  resolve(
      Get<StrokeFX>(), PaintsWith(Get<StrokeFX>(), StrokePaint::kGradient),
      [](auto& stroke) -> auto& { return stroke.gradient.gradient; });
}

bool CLayerFX::CanConvertTo(Tamarind::ColorCode code) const {
  const auto& bevel = Get<BevelFX>();
  for (const Tamarind::Color* color : {&GetDropShadowColor(), &GetInnerShadowColor(), &bevel.highlight_color,
                                       &bevel.shadow_color, &GetColorFillColor(), &GetSatinColor()})
    if (!color->CanConvertTo(code)) return false;
  if (!GetOuterGlowGradient().AllColorsConvertibleTo(code) || !GetInnerGlowGradient().AllColorsConvertibleTo(code))
    return false;

  const auto& overlay = Get<PatternFillFX>();
  const auto& stroke = Get<StrokeFX>();
  return !(overlay.IsOn() && overlay.paint.IsMissing()) &&
         !(PaintsWith(stroke, StrokePaint::kPattern) && stroke.pattern.IsMissing()) &&
         !(bevel.IsOn() && bevel.use_texture && bevel.texture.IsMissing());
}

void CLayerFX::CollectPatterns(VDPatternList& patterns) const {
  for (const VDPattern* pattern : {&GetPatternFillPattern(), &GetStrokePattern(), &GetBevelTexturePattern()})
    AddPattern(patterns, *pattern);
}

void CLayerFX::ReplacePatterns(const VDPatternList& patterns, const std::function<UUID(const UUID&)>& translate) {
  const auto find = [&](const PatternPaint& paint) { return FindEffectPattern(paint, patterns, translate); };
  if (const VDPattern* found = find(Get<PatternFillFX>().paint)) SetPatternFillPattern(*found);
  if (const VDPattern* found = find(Get<StrokeFX>().pattern)) SetStrokePattern(*found);
  if (const VDPattern* found = find(Get<BevelFX>().texture)) SetBevelTexturePattern(*found);
}

// What there is to draw

bool CLayerFX::HasVisibleEffectsBehind(const CLayer& layer) const {
  const auto& shadow = Get<DropShadowFX>();
  return ShowsEffects(*this, layer) && ((shadow.IsActive() && shadow.layer_conceals) || Get<OuterGlowFX>().IsActive());
}

bool CLayerFX::HasVisibleUnconcealedShadow(const CLayer& layer) const {
  const auto& shadow = Get<DropShadowFX>();
  return ShowsEffects(*this, layer) && shadow.IsActive() && !shadow.layer_conceals;
}

bool CLayerFX::HasVisibleInnerEffects(const CLayer& layer) const {
  return ShowsEffects(*this, layer) &&
         (Get<InnerGlowFX>().IsActive() || Get<SatinFX>().IsActive() || Get<ColorFillFX>().IsActive() ||
          Get<PatternFillFX>().IsActive() || Get<GradientFillFX>().IsActive());
}

bool CLayerFX::HasVisibleInnerShadow(const CLayer& layer) const {
  return ShowsEffects(*this, layer) && Get<InnerShadowFX>().IsActive();
}

bool CLayerFX::HasEmboss(const CLayer& layer) const {
  return ShowsEffects(*this, layer) && Get<BevelFX>().IsOn() && GetBevelStyle() == BevelStyle::kEmboss;
}

bool CLayerFX::HasStroke(const CLayer& layer) const { return ShowsEffects(*this, layer) && Get<StrokeFX>().IsOn(); }

bool CLayerFX::HasActiveBevel(const CLayer& layer) const {
  BevelStyle style;
  return ShowsEffects(*this, layer) && GetEffectiveBevelStyle(style);
}

bool CLayerFX::GetEffectiveBevelStyle(BevelStyle& style) const {
  style = GetBevelStyle();
  if (!Get<BevelFX>().IsOn()) return false;
  if (style != BevelStyle::kStrokeEmboss) return true;
  const auto& stroke = Get<StrokeFX>();
  style = stroke.position == StrokePosition::kOutside  ? BevelStyle::kOuter
          : stroke.position == StrokePosition::kInside ? BevelStyle::kInner
                                                       : BevelStyle::kEmboss;
  return stroke.IsOn();
}

bool CLayerFX::IsCenteredStrokeWithPlainBevel() const {
  const auto& bevel = Get<BevelFX>();
  return Get<StrokeFX>().IsOn() && GetStrokePosition() == StrokePosition::kCenter &&
         (!bevel.IsOn() || bevel.style == BevelStyle::kEmboss || bevel.style == BevelStyle::kStrokeEmboss);
}

bool CLayerFX::HasOpaqueStroke() const {
  const auto& stroke = Get<StrokeFX>();
  if (!GetMasterSwitch() || !stroke.IsOn() || stroke.opacity != 255) return false;
  if (stroke.mode != BlendMode::kNormal && stroke.mode != BlendMode::kDissolve) return false;
  if (stroke.paint == StrokePaint::kGradient) return stroke.gradient.gradient.IsOpaque();
  if (stroke.paint == StrokePaint::kPattern) return !stroke.pattern.pattern.GetTile().HasAlpha();
  return true;
}

// Comparing

bool CLayerFX::RendersSame(const CLayerFX& other) const {
  if (rep_.SharesBodyWith(other.rep_)) return true;
  if (GetMasterSwitch() && other.GetMasterSwitch())
    return !rep_->AnyEffect(
        [&]<class Effect>(const Effect& effect) { return !effect.RendersSameAs(other.Get<Effect>()); });
  const auto shows = [](const Rep& rep) {
    return rep.master_switch && rep.AnyEffect([](const SingleFX& effect) { return effect.IsActive(); });
  };
  return !shows(*rep_) && !shows(*other.rep_);
}

bool CLayerFX::IsEqual(const CLayerFX& other) const {
  if (this == &Empty() || &other == &Empty()) return rep_.SharesBodyWith(other.rep_);
  return *this == other;
}

bool operator==(const CLayerFX& a, const CLayerFX& b) { return a.rep_.SharesBodyWith(b.rep_) || *a.rep_ == *b.rep_; }
