/*
 * Translates between the variables of a layout scope, descriptions and MetricAdjustor records.
 * Tables pair each attribute's name with the field that holds it, and ReadMetrics and WriteMetrics
 * walk the same tables, so the two directions agree on names. Placement stands outside the tables
 * because its numbers are shifted between scope and record. VariableToValue decides how a single
 * variable reads as a value, and DescribeVariables applies it to a whole scope.
 */
#include "framework/dialogs/building/layout_metrics.h"

#include "foundation/markup/value_markup_writer.h"
#include "foundation/markup/value_text_form.h"
#include "framework/layout/layout_vocabulary.h"

using Metrics = Trellis::MetricAdjustor;

namespace {

// The name in the layout's text and the member it stands for. A row added to a table below is both
// read and written without further code.
template <class Type>
using Field = std::pair<std::string_view, Type Metrics::*>;

constexpr Field<std::optional<Metrics::Alignment>> kAlignments[] = {{"vertical", &Metrics::vertical},
                                                                    {"horizontal", &Metrics::horizontal},
                                                                    {"child_vertical", &Metrics::child_vertical},
                                                                    {"child_horizontal", &Metrics::child_horizontal}};

constexpr Field<std::optional<int32_t>> kNumbers[] = {{"width", &Metrics::width},
                                                      {"height", &Metrics::height},
                                                      {"margin", &Metrics::margin},
                                                      {"margin_width", &Metrics::margin_width},
                                                      {"margin_height", &Metrics::margin_height},
                                                      {"margin_top", &Metrics::margin_top},
                                                      {"margin_left", &Metrics::margin_left},
                                                      {"margin_bottom", &Metrics::margin_bottom},
                                                      {"margin_right", &Metrics::margin_right},
                                                      {"outset", &Metrics::outset},
                                                      {"top_outset", &Metrics::top_outset},
                                                      {"left_outset", &Metrics::left_outset},
                                                      {"bottom_outset", &Metrics::bottom_outset},
                                                      {"right_outset", &Metrics::right_outset},
                                                      {"spacing", &Metrics::spacing},
                                                      {"inset", &Metrics::inset},
                                                      {"top_inset", &Metrics::top_inset}};

// These are plain bools, without the open state that the optional fields have.
constexpr Field<bool> kFlags[] = {{"wantsGlobalCoords", &Metrics::wants_global_coords},
                                  {"isEnclosure", &Metrics::is_enclosure},
                                  {"postConstruct", &Metrics::post_construct}};

// The record counts placements from 1, the language from 0; both number the alignments alike.
constexpr int32_t kPlacementShift = int32_t(Metrics::Placement::kColumn) - int32_t(Placement::kColumn);

// Takes either the constant's number or its name. A value that matches no constant reads as if it
// had not been given, so the class may still fill the field.
std::optional<int32_t> ReadEnumeration(const CExpressionScope& scope, std::string_view name) {
  const CExpressionScope::Variable* variable = scope.LookupVariable(name);
  if (!variable) return {};
  const bool is_placement = name == "placement";
  for (const LayoutEnumConstant& constant : kLayoutEnumConstants) {
    // Placements and alignments use overlapping numbers, so the prefix must settle the group
    // before the value is compared. Otherwise a placement could be taken for an alignment with the
    // same number.
    if (!constant.name.starts_with(is_placement ? "place_" : "align_")) continue;
    if (constant.name == variable->text || constant.value == variable->number) return constant.value;
  }
  return {};
}

}  // namespace

Value VariableToValue(const CExpressionScope::Variable& variable) {
  if (!variable.IsText()) return variable.number;
  // A text that also carries a number is kept as text, with two exceptions. 'true' has four
  // letters and '12.5' four characters, yet the first is a truth value and the second consists
  // only of digits and a point, so both go on to ParseValueText.
  const bool is_code = variable.number != kUndefinedNumber && variable.text != "true" &&
                       variable.text.find_first_not_of("-.0123456789") != std::string::npos;
  return is_code ? Value(variable.text) : ParseValueText(variable.text);
}

// Attributes that ReadMetrics knows, such as width, are not filtered out: they appear in the
// description too.
ValueDictionary DescribeVariables(const CExpressionScope& scope) {
  ValueDictionary description;
  for (const auto& [name, variable] : scope.GetOwnVariables()) description.Set(Atom(name), VariableToValue(variable));
  return description;
}

void SetVariables(CExpressionScope& scope, const ValueDictionary& values) {
  for (const auto& [name, value] : values) {
    // Whole numbers are tested first, since the scalar branch would store them as text. A list or
    // dictionary is skipped, which leaves any variable of that name as it was.
    if (value.GetType() == ValueType::kLong) {
      scope.SetLong(name.GetText(), value.GetLong());
    } else if (IsScalarValue(value)) {
      scope.SetString(name.GetText(), ValueToNarrowText(value));
    }
  }
}

Metrics ReadMetrics(const CExpressionScope& scope) {
  Metrics metrics;
  if (const auto code = ReadEnumeration(scope, "placement"))
    metrics.placement = Metrics::Placement(*code + kPlacementShift);
  for (const auto& [name, field] : kAlignments) {
    if (const auto code = ReadEnumeration(scope, name)) metrics.*field = Metrics::Alignment(*code);
  }
  for (const auto& [name, field] : kNumbers) {
    // kUndefinedNumber serves as the fallback and so marks an absent attribute. A given 0 differs
    // from it and is stored.
    if (const int32_t number = scope.GetLongOr(name, kUndefinedNumber); number != kUndefinedNumber)
      metrics.*field = number;
  }
  for (const auto& [name, field] : kFlags) scope.GetBool(name, metrics.*field);
  return metrics;
}

void WriteMetrics(CExpressionScope& scope, const Metrics& metrics) {
  // Undoes the shift of ReadMetrics: kColumn, 1 in the record, is written as 0.
  if (metrics.placement) scope.SetLong("placement", int32_t(*metrics.placement) - kPlacementShift);
  for (const auto& [name, field] : kAlignments) {
    // A field without a value writes nothing, so the scope keeps what it had under that name.
    if (metrics.*field) scope.SetLong(name, int32_t(*(metrics.*field)));
  }
  for (const auto& [name, field] : kNumbers) {
    if (metrics.*field) scope.SetLong(name, *(metrics.*field));
  }
  // Flags are written whether or not the layout named them, as 0 or 1.
  for (const auto& [name, field] : kFlags) scope.SetLong(name, metrics.*field);
}
