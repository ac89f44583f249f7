#pragma once

#include "framework/core/properties/property_scope.h"

// Gives every preference that has no value its first one; saved values stay. When one of them is of the wrong kind, all
// begin anew: an export must not fail for a damaged preference.
void InitPreferenceDefaults(PropertyScope& preferences);

// What the user sets for the open document alone: every window begins with its defaults.
void ResetPreferencesOfOneDocument(PropertyScope& preferences);
