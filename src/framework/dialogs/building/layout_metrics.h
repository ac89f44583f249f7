#pragma once

#include "foundation/values/value.h"
#include "framework/dialogs/building/metric_adjustor.h"
#include "framework/layout/expression_scope.h"

// Conversions between the variables of a layout and what the classes work with.

// A number, or what a text reads as: '0.5' is a double, 'true' a truth value. Four characters stay a narrow text, which
// the getters of descriptions take as a code where they want one.
Value VariableToValue(const CExpressionScope::Variable& variable);
ValueDictionary DescribeVariables(const CExpressionScope& scope);  // its own

// Whole numbers become numbers, lists and dictionaries nothing, all else a text that reads as the value again.
void SetVariables(CExpressionScope& scope, const ValueDictionary& values);

// Alignments and the placement are numbers or, as texts, the names of their constants.
Trellis::MetricAdjustor ReadMetrics(const CExpressionScope& scope);
void WriteMetrics(CExpressionScope& scope, const Trellis::MetricAdjustor& metrics);
