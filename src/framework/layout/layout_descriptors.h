#pragma once

#include <string_view>

#include "framework/layout/layout_properties.h"

// The built-in vocabulary of the layout language, for tools and documentation; the parser doesn't consult it. Each list
// is made when it is first asked for.

// The settings of a view with children, or without.
const CLomVariablePropertyList& GetLayoutSettingDescriptors(bool for_containers);

// The constants of "bool", "frame", "horizontal", "placement" or "vertical"; std::invalid_argument for another name.
const CLomVariablePropertyList& GetEnumConstants(std::string_view type_name);

const CLomFunctionPropertyList& GetBuiltinFunctionDescriptors();
