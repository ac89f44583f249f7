/*
 * Keeps a property's value in step with its kind, and turns the variables of a scope into such
 * properties. The constructors go through the setters, so a value that doesn't fit the kind makes
 * construction throw too.
 */
#include "framework/layout/layout_properties.h"

#include "framework/layout/expression_scope.h"

namespace {

void RequireKind(bool fits) {
  if (!fits) throw std::invalid_argument("The property is of another kind.");
}

}  // namespace

CLomVariableProperty::CLomVariableProperty(std::optional<std::string> name, LomKind kind, std::string type_name,
                                           int32_t number, std::optional<bool> required, std::optional<bool> repeating)
    : CLomProperty(std::move(name), kind, std::move(type_name)), required(required), repeating(repeating) {
  SetNumber(number);
}

CLomVariableProperty::CLomVariableProperty(std::optional<std::string> name, LomKind kind, std::string type_name,
                                           std::string text, std::optional<bool> required,
                                           std::optional<bool> repeating)
    : CLomProperty(std::move(name), kind, std::move(type_name)), required(required), repeating(repeating) {
  SetText(std::move(text));
}

std::optional<int32_t> CLomVariableProperty::GetNumber() const {
  RequireKind(HoldsNumbers());
  return number_;
}

const std::optional<std::string>& CLomVariableProperty::GetText() const {
  // Stricter than SetText: a text that was set while there was no kind can be read only once the
  // kind is kText.
  RequireKind(kind == LomKind::kText);
  return text_;
}

void CLomVariableProperty::SetNumber(int32_t number) {
  RequireKind(HoldsNumbers());
  number_ = number;
}

void CLomVariableProperty::SetText(std::string text) {
  RequireKind(!kind || kind == LomKind::kText);
  text_ = std::move(text);
}

void CLomVariableProperty::ClearValue() {
  number_.reset();
  text_.reset();
}

CLomVariablePropertyList ExportVariables(const CExpressionScope& scope) {
  CLomVariablePropertyList list;
  for (const auto& [name, variable] : scope.GetOwnVariables()) {
    // Which of the two fields is filled tells what the variable is. The undefined number is tested
    // first so that an empty text is still exported as text and not as a number.
    if (variable.number == kUndefinedNumber) {
      list.Add(name, LomKind::kText, "", variable.text);
    } else if (variable.text.empty()) {
      list.Add(name, LomKind::kNumber, "", variable.number);
    } else {
      list.Add(name, LomKind::kNone);
    }
  }
  return list;
}
