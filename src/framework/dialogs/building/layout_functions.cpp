/*
 * Answers the function calls in layout expressions. Call compares the name with the functions it
 * knows and hands the argument scope to a helper, which looks arguments up by name or gathers the
 * texts among them. The measuring helpers fill a MetricAdjustor and a description, let the class's
 * adjustor work on both, and read the width or height back. Two functions act beyond their answer:
 * one adds to the constant table, the other passes attributes on to the generator.
 */
#include "framework/dialogs/building/layout_functions.h"

#include <algorithm>

#include "foundation/markup/value_text_form.h"
#include "foundation/text/languages.h"
#include "foundation/text/number_parsing.h"
#include "framework/core/description_values.h"
#include "framework/dialogs/building/item_generator.h"
#include "framework/dialogs/building/item_metrics.h"
#include "framework/dialogs/building/layout_classes.h"
#include "framework/dialogs/building/layout_metrics.h"
#include "framework/layout/constant_table.h"
#include "platform/text/text_cutting.h"

namespace {

using Variable = CExpressionScope::Variable;

// The text of a constant begins with the mark of its kind.
std::string TextOf(const Variable& variable) {
  // Where the parsed value yields no text, the raw text of the variable is used as it stands.
  return ValueAsText(ParseStringValueText(variable.text)).value_or(variable.text);
}

std::optional<std::string> FindText(const CExpressionScope& arguments, std::string_view name) {
  const Variable* variable = arguments.LookupVariable(name);
  return variable ? std::optional(TextOf(*variable)) : std::nullopt;
}

// The names of the arguments play no part here. Numbers are left out, so a numeric kvxFont is not
// measured as if it were a label.
std::vector<std::string> TextArguments(const CExpressionScope& arguments) {
  std::vector<std::string> texts;
  for (const auto& [name, variable] : arguments.GetOwnVariables()) {
    if (variable.IsText()) texts.push_back(TextOf(variable));
  }
  return texts;
}

int32_t ToInteger(const Variable& variable) {
  return variable.IsText() ? StringToLong(ValueToZString(TextOf(variable)).ToStdWString()) : variable.number;
}

int32_t MaxStringWidth(const CExpressionScope& arguments) {
  const int32_t font = arguments.GetLongOr("kvxFont", kKVXDialogFont);
  int32_t widest = 0;
  for (const std::string& text : TextArguments(arguments))
    widest = std::max(widest, LabelWidth(ValueToZString(text), font));
  return widest;
}

int32_t MaxStaticTextWidth(const CExpressionScope& arguments) {
  int32_t widest = 0;
  for (const std::string& text : TextArguments(arguments)) {
    // Fresh metrics for each text: a width left over from one title would look like a given width
    // to the next.
    Trellis::MetricAdjustor metrics;
    ValueDictionary description{{"title", text}};
    AdjustMetrics("StaticText", metrics, description);
    // A width left open counts as kMetricNotSet, which then beats any smaller real width.
    widest = std::max(widest, metrics.width.value_or(kMetricNotSet));
  }
  return widest;
}

// `measure` picks the field to answer with, so width and height share one path. Without a class
// name the answer is 0; a class without an adjustor, or one that leaves the field open, gives
// kMetricNotSet.
int32_t MeasureClass(const CExpressionScope& arguments, std::optional<int32_t> Trellis::MetricAdjustor::*measure) {
  const std::optional<std::string> class_name = FindText(arguments, "class_name");
  if (!class_name) return 0;
  if (!HasMetricAdjustor(Atom(*class_name))) return kMetricNotSet;
  Trellis::MetricAdjustor metrics = ReadMetrics(arguments);
  ValueDictionary description = DescribeVariables(arguments);
  AdjustMetrics(Atom(*class_name), metrics, description);
  return (metrics.*measure).value_or(kMetricNotSet);
}

int32_t CharConst(const CExpressionScope& arguments) {
  const std::vector<std::string> texts = TextArguments(arguments);
  uint32_t code = 0;
  // The first letter ends up in the highest byte used: 'ok' gives 0x6F << 8 | 0x6B = 0x6F6B. The
  // cast to uint8_t keeps a letter above 0x7F from spreading its sign over the earlier bytes.
  // Without a text the code stays 0.
  for (char letter : texts.empty() ? "" : texts.front().substr(0, 4)) code = code << 8 | uint8_t(letter);
  return int32_t(code);
}

bool IsEnvironment(const CExpressionScope& arguments) {
  const std::optional<std::string> systems = FindText(arguments, "os"), scripts = FindText(arguments, "script");
  return systems && MatchesOperatingSystem(*systems) && (!scripts || MatchesScript(*scripts));
}

int32_t RegisterArgumentAsConstant(const CExpressionScope& arguments) {
  const std::optional<std::string> name = FindText(arguments, "name");
  const Variable* value = arguments.LookupVariable("value");
  // Both arguments are needed; otherwise nothing is registered.
  if (!name || !value) return 0;
  const int32_t number = ToInteger(*value);
  RegisterConstant(Atom(*name), number);
  return number;
}

}  // namespace

// Names are compared exactly, with their case and spelling. The truth value of IsEnvironment turns
// into 1 or 0 on return.
int32_t LomReanimationFunctions::Call(std::string_view name, const CExpressionScope& arguments) {
  if (name == "MaxStringWidth") return MaxStringWidth(arguments);
  if (name == "MaxStaticTextWidth") return MaxStaticTextWidth(arguments);
  if (name == "ItemWidth") return MeasureClass(arguments, &Trellis::MetricAdjustor::width);
  if (name == "ItemHeight") return MeasureClass(arguments, &Trellis::MetricAdjustor::height);
  if (name == "ToInteger") return arguments.IsDefined("str") ? ToInteger(*arguments.LookupVariable("str")) : 0;
  if (name == "CharConst") return CharConst(arguments);
  if (name == "IsEnvironment") return IsEnvironment(arguments);
  if (name == "RegisterConstant") return RegisterArgumentAsConstant(arguments);
  if (name == "PropogateAttributes") {
    for (std::string& attribute : TextArguments(arguments)) generator_.PropagateAttribute(std::move(attribute));
  }
  return 0;
}

bool MatchesOperatingSystem(std::string_view systems) {
  return platform::Contains(systems, "WinAll") || platform::Contains(systems, "WinXP");
}
bool MatchesScript(std::string_view scripts) {
  return platform::Contains(scripts, IsSystemLanguageCJK() ? "CJK" : "Roman");
}
