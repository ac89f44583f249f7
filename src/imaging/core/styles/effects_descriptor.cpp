/*
 * Turns a layer's set of effects into one dictionary and back, by walking the effect indexes and
 * leaving the settings of each effect to its own class. Reading changes the given set in place,
 * and resolves the gradient colours once, after the last effect is in.
 */
#include "imaging/core/styles/effects_descriptor.h"

#include "foundation/values/descriptor.h"
#include "imaging/core/styles/kinds/single_fx.h"

namespace {

constexpr char kMasterSwitch[] = "masterFXSwitch";
// Indexed by `EffectIndex`, so the order must match that enumeration; with two keys swapped, one
// effect would read the settings of another.
constexpr const char* kEffectKeys[kEffectCount] = {"_DrSh", "_IrSh", "_OrGl", "_IrGl", "_ebbl",
                                                   "_ChFX", "_FrFX", "_SoFi", "_GrFl", "patternFill"};

}  // namespace

void WriteEffectsDescriptor(const CLayerFX& effects, ValueDictionary& descriptor) {
  descriptor.Set(kMasterSwitch, effects.GetMasterSwitch());
  for (int32_t i = 0; i < kEffectCount; ++i)
    if (effects.IsEffectPresent(EffectIndex(i)))
      descriptor.Set(kEffectKeys[i], MakeEffectDescriptor(effects.GetEffect(EffectIndex(i))));
}

ValueDictionary MakeEffectsDescriptor(const CLayerFX& effects) {
  ValueDictionary descriptor;
  WriteEffectsDescriptor(effects, descriptor);
  return descriptor;
}

void ReadEffectsDescriptor(CLayerFX& effects, const ValueDictionary& descriptor) {
  if (bool on; ReadDescriptorKey(descriptor, kMasterSwitch, on)) effects.SetMasterSwitch(on);
  for (int32_t i = 0; i < kEffectCount; ++i)
    if (const Value& value = descriptor.Get(kEffectKeys[i]); !value.IsVoid())
      effects.EditEffect(EffectIndex(i)).ReadDescriptor(value.GetDictionary());
  effects.ResolveGradientColors();
}

CLayerFX MakeEffectsFromDescriptor(const ValueDictionary& descriptor) {
  CLayerFX effects;
  ReadEffectsDescriptor(effects, descriptor);
  // Without any effect, a master switch that was just read is dropped as well.
  return effects.HasAnyEffect() ? effects : CLayerFX::Empty();
}
