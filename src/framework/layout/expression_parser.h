#pragma once

#include <cstdint>
#include <optional>
#include <span>
#include <string_view>
#include <vector>

#include "framework/layout/expression_scope.h"
#include "framework/layout/layout_cursor.h"

// Reads the expressions and statements of the layout language and works them out as it goes, in one scope:
//
//   condition   and { "||" and }                     and       relation { "&&" relation }
//   relation    equality [ "<" equality ]            equality  sum [ "==" sum ]          and their like
//   sum         product { "+" product }              product   prefixed { "*" prefixed }
//   prefixed    { "+" | "-" | "!" } primary          primary   number | call | name | "(" condition ")"
//   call        min(a, b, …) | max(a, b, …) | dim(a, b) | in(x, …) | name(argument: value, …)
//   value       name | 'text' | sum
//   statement   name = value; | step(first, step, &x, …); | align_centers(left, width, …, &x, …);
//
// What can't be read leaves the cursor where it was; an operator or a comma without an operand stays unread. No part of
// a text is worked out twice, so the client's functions may have effects.
class ExpressionParser {
 public:
  enum class Logic { kOn, kOff };  // off: parentheses hold a sum, and "!" is no operator
  using Number = std::optional<int32_t>;

  ExpressionParser(CExpressionScope& scope, LayoutCursor& cursor, Logic logic = Logic::kOn)
      : scope_(scope), cursor_(cursor), logic_(logic) {}

  Number ParseCondition();
  Number ParseSum();
  // A name before one of the terminators gives the whole variable, and fails with std::logic_error when there is none.
  std::optional<CExpressionScope::Variable> ParseValue(std::string_view terminators);

  // These set variables in the scope.
  bool ParseAssignment();
  bool ParseCommand();
  bool ParseArgumentList();  // with its parentheses

 private:
  struct Operator;
  enum class Repeat { kOnce, kOften };

  Number ParseOperations(std::span<const Operator> operators, Number (ExpressionParser::*operand)(), Repeat repeat);
  Number ParseAnd();
  Number ParseRelation();
  Number ParseEquality();
  Number ParseProduct();
  Number ParsePrefixed();
  Number ParsePrimary();
  Number ParseCall(std::string_view name);
  bool ParseArgument();
  bool AreArgumentsNamed() const;
  std::vector<int32_t> ParseSums();
  std::vector<std::string_view> ParseReferences();

  CExpressionScope& scope_;
  LayoutCursor& cursor_;
  Logic logic_;
};
