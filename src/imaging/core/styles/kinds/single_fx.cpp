/*
 * Handles what the effects have in common: the state, and the blend mode and opacity. The state
 * has its own pair of methods, so that an effect with other blending keys, like the bevel, can use
 * them alone.
 */
#include "imaging/core/styles/kinds/single_fx.h"

#include "imaging/core/styles/effect_fields.h"

namespace {

void DescribeBlending(const auto& fields, auto& effect) {
  fields.Choice("_Md__", kBlendModeCodes, effect.mode);
  fields.Percent("_Opct", effect.opacity);
}

}  // namespace

void SingleFX::SetEnabled(bool on) {
  if (on || state != EffectState::kAbsent) state = on ? EffectState::kOn : EffectState::kOff;
}

void SingleFX::ReadDescriptor(const ValueDictionary& descriptor) {
  ReadState(descriptor);
  DescribeBlending(EffectFieldReader(descriptor), *this);
}

void SingleFX::WriteDescriptor(ValueDictionary& descriptor) const {
  WriteState(descriptor);
  DescribeBlending(EffectFieldWriter(descriptor), *this);
}

void SingleFX::ReadState(const ValueDictionary& descriptor) {
  if (const Value* enabled = EffectFieldReader(descriptor).Find("_enab"))
    state = enabled->GetBool() ? EffectState::kOn : EffectState::kOff;
}

// Absent and off are both written as false, so an absent effect that is written and read back
// comes out as off.
void SingleFX::WriteState(ValueDictionary& descriptor) const { descriptor.Set("_enab", IsOn()); }

Value MakeEffectDescriptor(const SingleFX& effect) {
  ValueDictionary descriptor;
  // Dispatches to the concrete effect, so its own settings go in too.
  effect.WriteDescriptor(descriptor);
  return descriptor;
}
