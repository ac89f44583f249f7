/*
 * Describes the layout language's settings, enumerations and built-in functions as property lists.
 * Each table is built on the first call that needs it and kept in a function-local static, so the
 * returned references stay good until the program's statics are destroyed.
 */
#include "framework/layout/layout_descriptors.h"

#include <map>

#include "framework/layout/layout_vocabulary.h"

namespace {

CLomVariablePropertyList DescribeSettings(std::initializer_list<std::string_view> names) {
  CLomVariablePropertyList settings;
  for (std::string_view name : names) {
    std::string type_name;  // a setting that takes an enumeration is named after it
    for (const char* enumeration : {"placement", "horizontal", "vertical"}) {
      // The ending decides, so `child_horizontal` gets the type `horizontal` just as `horizontal`
      // does, while `width` keeps an empty type name.
      if (name.ends_with(enumeration)) type_name = enumeration;
    }
    settings.Add(std::string(name), LomKind::kNumber, type_name);
  }
  return settings;
}

// The last two flags are opposites. An optional parameter stands where the language allows further
// ones of the same kind: `min(a, b, …)` is two required numbers and an optional one.
CLomVariableProperty Parameter(LomKind kind, bool required) { return {std::nullopt, kind, "", 0, required, !required}; }

}  // namespace

const CLomVariablePropertyList& GetLayoutSettingDescriptors(bool for_containers) {
  // Leaves lack the settings that arrange children: placement, child alignment, margins and
  // spacing. A new setting that suits both kinds of view must be added to both lists.
  static const CLomVariablePropertyList of_leaves =
      DescribeSettings({"horizontal", "vertical", "outset", "top_outset", "left_outset", "bottom_outset",
                        "right_outset", "height", "width", "inset", "top_inset"});
  static const CLomVariablePropertyList of_containers = DescribeSettings(
      {"placement",     "horizontal",   "vertical",    "child_horizontal", "child_vertical", "margin",
       "margin_height", "margin_width", "margin_top",  "margin_left",      "margin_bottom",  "margin_right",
       "outset",        "top_outset",   "left_outset", "bottom_outset",    "right_outset",   "height",
       "width",         "spacing",      "inset",       "top_inset"});
  return for_containers ? of_containers : of_leaves;
}

const CLomVariablePropertyList& GetEnumConstants(std::string_view type_name) {
  static const auto enumerations = [] {
    std::map<std::string_view, CLomVariablePropertyList> lists;
    for (const auto& [type, name, value] : kLayoutEnumConstants) {
      // The first constant of a type creates its list, so constants of one type needn't stand
      // together in the vocabulary, and each list keeps their order there.
      lists[type].Add(std::string(name), LomKind::kNumber, "", value);
    }
    return lists;
  }();
  // Looking up with find lets a misspelt type fail instead of yielding an empty list.
  const auto found = enumerations.find(type_name);
  if (found == enumerations.end()) throw std::invalid_argument("Enum name not found.");
  return found->second;
}

const CLomFunctionPropertyList& GetBuiltinFunctionDescriptors() {
  static const CLomFunctionPropertyList functions = [] {
    using Parameters = CLomVariablePropertyList;
    const auto number = Parameter(LomKind::kNumber, true), numbers = Parameter(LomKind::kNumber, false);
    const auto name = Parameter(LomKind::kNumberReference, true), names = Parameter(LomKind::kNumberReference, false);
    // The two entries of kind kNone are the statements that ExpressionParser reads as commands:
    // they set variables through references and give no number. In `align_centers` the optional
    // number comes before the first reference, so the change of kind marks where the numbers end.
    return CLomFunctionPropertyList{
        {"align_centers", LomKind::kNone, "", true, Parameters{number, number, numbers, name, names}},
        {"dim", LomKind::kNumber, "", false, Parameters{number, number}},
        {"in", LomKind::kNumber, "", false, Parameters{number, number, numbers}},
        {"max", LomKind::kNumber, "", false, Parameters{number, number, numbers}},
        {"min", LomKind::kNumber, "", false, Parameters{number, number, numbers}},
        {"step", LomKind::kNone, "", true, Parameters{number, number, name, names}}};
  }();
  return functions;
}
