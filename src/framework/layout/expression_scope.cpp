/*
 * Resolves a name by walking from this scope out through its parents, while each write goes into
 * this scope's own map. Whole texts are worked out by setting a LayoutCursor on the text and an
 * ExpressionParser on the cursor and this scope, so that assignments in the text land here. Sums,
 * quoted texts and statements pass their outcome through RequireRead, which throws on unread
 * input; the two condition methods answer false instead.
 */
#include "framework/layout/expression_scope.h"

#include <stdexcept>

#include "framework/layout/expression_parser.h"
#include "framework/layout/layout_vocabulary.h"

namespace {

void RequireRead(bool is_read) {
  if (!is_read) throw std::logic_error("Warning! ((paramErr) == noErr)");
}

}  // namespace

CExpressionScope::Variable CExpressionScope::Variable::FromQuotedText(std::string_view text) {
  // Bytes are counted, not letters: a four-letter word with an accented letter in UTF-8 has five
  // and stays a plain text.
  if (text.size() != 4) return {kUndefinedNumber, std::string(text)};
  uint32_t code = 0;
  // The first letter ends up in the highest byte: 'abcd' gives 0x61626364.
  for (char letter : text) code = code << 8 | uint32_t(int8_t(letter));  // one above 127 sets all higher bits
  return {int32_t(code), std::string(text)};
}

// The functions are settled here once: a null pointer takes over the parent's, and at the root it
// stays null.
CExpressionScope::CExpressionScope(const CExpressionScope* parent, CClientFunctions* functions)
    : parent_(parent), functions_(functions || !parent ? functions : parent->functions_) {}

// The result points into a map, so adding other names leaves it valid, but setting the same name
// in the scope that holds it changes what it shows.
const CExpressionScope::Variable* CExpressionScope::LookupVariable(std::string_view name) const {
  for (const CExpressionScope* scope = this; scope; scope = scope->parent_) {
    const auto found = scope->variables_.find(name);
    if (found != scope->variables_.end()) return &found->second;
  }
  return nullptr;
}

// Number and text are replaced together, so SetLong on a former text leaves no text behind.
void CExpressionScope::SetVariable(std::string_view name, Variable variable) {
  variables_.insert_or_assign(std::string(name), std::move(variable));
}

void CExpressionScope::DefineLayoutConstants() {
  for (const LayoutEnumConstant& constant : kLayoutEnumConstants) SetLong(constant.name, constant.value);
}

bool CExpressionScope::GetVariable(std::string_view name, Variable& value) const {
  const Variable* variable = LookupVariable(name);
  if (variable) value = *variable;
  return variable;
}

bool CExpressionScope::GetLong(std::string_view name, int32_t& value) const {
  // The caller's value serves as its own fallback, which keeps it when the name is unknown. A
  // plain text counts as defined and yields kUndefinedNumber.
  value = GetLongOr(name, value);
  return IsDefined(name);
}

bool CExpressionScope::GetBool(std::string_view name, bool& value) const {
  value = GetBoolOr(name, value);
  return IsDefined(name);
}

bool CExpressionScope::GetCode(std::string_view name, int32_t& value) const {
  const Variable* variable = LookupVariable(name);
  if (!variable) return false;
  // SetString stores no number, so a four-byte text is turned into its code here. A text of
  // another length still returns true, with kUndefinedNumber.
  value = variable->number != kUndefinedNumber ? variable->number : Variable::FromQuotedText(variable->text).number;
  return true;
}

bool CExpressionScope::GetString(std::string_view name, std::string& value) const {
  // The old value is moved into the fallback and comes back from there when the name is unknown. A
  // plain number gives an empty string.
  value = GetStringOr(name, std::move(value));
  return IsDefined(name);
}

int32_t CExpressionScope::GetLongOr(std::string_view name, int32_t absent) const {
  const Variable* variable = LookupVariable(name);
  return variable ? variable->number : absent;
}

bool CExpressionScope::GetBoolOr(std::string_view name, bool absent) const { return GetLongOr(name, absent) != 0; }

std::string CExpressionScope::GetStringOr(std::string_view name, std::string absent) const {
  const Variable* variable = LookupVariable(name);
  return variable ? variable->text : absent;
}

bool CExpressionScope::CopyLong(const CExpressionScope& source, std::string_view name) {
  const Variable* variable = source.LookupVariable(name);
  if (variable) SetLong(name, variable->number);
  return variable;
}

bool CExpressionScope::CopyBool(const CExpressionScope& source, std::string_view name) {
  const Variable* variable = source.LookupVariable(name);
  // Stores 0 or 1, so a text, whose kUndefinedNumber isn't zero, arrives as 1.
  if (variable) SetLong(name, variable->number != 0);
  return variable;
}

bool CExpressionScope::CopyString(const CExpressionScope& source, std::string_view name) {
  const Variable* variable = source.LookupVariable(name);
  if (variable) SetString(name, variable->text);
  return variable;
}

int32_t CExpressionScope::EvaluateSum(std::string_view text) {
  LayoutCursor cursor(text);
  const int32_t sum =
      ExpressionParser(*this, cursor, ExpressionParser::Logic::kOff).ParseSum().value_or(kUndefinedNumber);
  // `2+3` gives 5, while `2+3)` and `1<2` stop early and fail at the first check. Variables and
  // functions may have been consulted by then.
  RequireRead(cursor.AtEnd() && sum != kUndefinedNumber);
  return sum;
}

bool CExpressionScope::EvaluateCondition(std::string_view text) {
  LayoutCursor cursor(text);
  const int32_t truth = ExpressionParser(*this, cursor).ParseCondition().value_or(0);
  // What follows the condition is ignored. The lowest number isn't zero, so without the second
  // test an unknown name would count as true.
  return truth != 0 && truth != kUndefinedNumber;
}

bool CExpressionScope::CheckCondition(std::string_view text) {
  LayoutCursor cursor(text);
  // Asks whether a number was read, not which: `0` passes. The text is still worked out, so client
  // functions in it may be called.
  return ExpressionParser(*this, cursor).ParseCondition() && cursor.AtEnd();
}

std::string CExpressionScope::EvaluateText(std::string_view text) {
  LayoutCursor cursor(text);
  const std::string_view name = cursor.ReadIdentifier();
  // A name that holds only a number gives an empty string. An unclosed quote also gives one here,
  // but stays unread and fails below.
  std::string result =
      name.empty() ? std::string(cursor.ReadText().value_or("")) : GetStringOr(name, std::string(name));
  RequireRead(cursor.AtEnd());
  return result;
}

void CExpressionScope::ReadStatements(std::string_view text) {
  LayoutCursor cursor(text);
  ExpressionParser parser(*this, cursor, ExpressionParser::Logic::kOff);
  // The loop runs at least once, so a blank text fails. Each statement takes effect before the
  // next is read: `a = 2; b = a + 1;` sets b to 3, and a stays set if a later statement fails.
  do {
    RequireRead(parser.ParseCommand() || parser.ParseAssignment());
  } while (!cursor.AtEnd());
}
