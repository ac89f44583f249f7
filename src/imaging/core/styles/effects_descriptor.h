// A layer's effects as one descriptor: the master switch, and a descriptor for each effect that is present. A value of
// the wrong type fails an assertion.
#pragma once

#include "foundation/values/value.h"
#include "imaging/core/layers/layer_fx.h"

void WriteEffectsDescriptor(const CLayerFX& effects, ValueDictionary& descriptor);
ValueDictionary MakeEffectsDescriptor(const CLayerFX& effects);

void ReadEffectsDescriptor(CLayerFX& effects, const ValueDictionary& descriptor);  // keeps what it doesn't name
CLayerFX MakeEffectsFromDescriptor(const ValueDictionary& descriptor);             // the empty set unless it names one
