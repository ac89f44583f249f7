/*
 * Works out layout expressions while reading them, without building a tree. The methods from
 * ParseCondition down to ParsePrimary go from the loosest operators to the tightest, and each
 * calls the next for its operands. No result means that the text doesn't fit; kUndefinedNumber is
 * a result, which passes through sums and products. The methods count on Attempt to put the cursor
 * back after a failed try, so that another reading can start at the same place. Assignments,
 * commands and named arguments store their values in the scope.
 */
#include "framework/layout/expression_parser.h"

#include <algorithm>
#include <stdexcept>

using Variable = CExpressionScope::Variable;
using Number = ExpressionParser::Number;

struct ExpressionParser::Operator {
  std::string_view token;
  int64_t (*apply)(int64_t a, int64_t b);  // wide enough for every result, which then wraps
  int32_t of_undefined;                    // the result when an operand is undefined
};

namespace {

// A wrong number of arguments gives no result, just like an unknown name.
Number CallBuiltIn(std::string_view name, std::span<const int32_t> arguments) {
  const size_t count = arguments.size();
  if (name == "min" && count >= 2) return std::ranges::min(arguments);
  if (name == "max" && count >= 2) return std::ranges::max(arguments);
  // The difference, but not below 0: dim(7, 3) is 4 and dim(3, 7) is 0. It is taken in 64 bits,
  // where it can't overflow.
  if (name == "dim" && count == 2) return int32_t(std::max<int64_t>(int64_t(arguments[0]) - arguments[1], 0));
  if (name == "in" && count >= 1) {
    constexpr uint32_t kSetSize = 32;
    // Asks whether the first number is among the others: in(3, 1, 3) is 1. Numbers outside 0 to 31
    // are in no set, so in(40, 40) is 0; as unsigned, negative ones are too large as well.
    return uint32_t(arguments[0]) < kSetSize && std::ranges::count(arguments.subspan(1), arguments[0]) > 0;
  }
  return {};
}

bool IsBuiltIn(std::string_view name) { return name == "min" || name == "max" || name == "dim" || name == "in"; }

// What a statement gives to so many references; nothing when its numbers don't fit them.
std::vector<int32_t> Step(std::span<const int32_t> numbers, size_t count) {
  std::vector<int32_t> values;
  if (numbers.size() != 2) return values;
  // A start and a distance: step(10, 20, &a, &b, &c) gives 10, 30 and 50.
  for (size_t i = 0; i < count; ++i) values.push_back(int32_t(numbers[0] + int64_t(i) * numbers[1]));
  return values;
}

std::vector<int32_t> AlignCenters(std::span<const int32_t> numbers, size_t count) {
  std::vector<int32_t> edges;
  // One number for the left edge and a width for each name. The test for 0 also keeps the maximum
  // below from being taken of nothing.
  if (count == 0 || numbers.size() != count + 1) return edges;
  const std::span<const int32_t> widths = numbers.subspan(1);
  const int64_t widest = std::max(0, std::ranges::max(widths));
  // Centres each width in the widest: from 10, the widths 40 and 100 give the edges 40 and 10.
  for (int32_t width : widths) edges.push_back(int32_t(numbers[0] + (widest - width) / 2));
  return edges;
}

}  // namespace

// Reads one level of binary operators, grouping from the left: 10 - 3 - 2 is 7 and then 5. With
// kOnce a second operator of the level stays unread, as in "a < b < c".
Number ExpressionParser::ParseOperations(std::span<const Operator> operators, Number (ExpressionParser::*operand)(),
                                         Repeat repeat) {
  Number left = (this->*operand)();
  const auto apply_next = [&] {
    const auto found =
        std::ranges::find_if(operators, [&](const Operator& each) { return cursor_.Accept(each.token); });
    // An operator without an operand after it makes the try fail, so "3 + )" gives 3 and leaves
    // the "+" unread.
    const Number right = found == operators.end() ? Number() : (this->*operand)();
    if (!right) return false;
    const bool is_defined = *left != kUndefinedNumber && *right != kUndefinedNumber;
    left = is_defined ? int32_t(found->apply(*left, *right)) : found->of_undefined;
    return true;
  };
  while (left && cursor_.Attempt(apply_next) && repeat == Repeat::kOften) {
  }
  return left;
}

Number ExpressionParser::ParseCondition() {
  // An undefined operand makes the result 0, even in "1 || x".
  static constexpr Operator kOr[] = {{"||", [](int64_t a, int64_t b) -> int64_t { return a || b; }, 0}};
  return ParseOperations(kOr, &ExpressionParser::ParseAnd, Repeat::kOften);
}

Number ExpressionParser::ParseAnd() {
  // Both sides are worked out, since reading is evaluating: a 0 on the left doesn't spare a
  // client's call on the right.
  static constexpr Operator kAnd[] = {{"&&", [](int64_t a, int64_t b) -> int64_t { return a && b; }, 0}};
  return ParseOperations(kAnd, &ExpressionParser::ParseRelation, Repeat::kOften);
}

Number ExpressionParser::ParseRelation() {
  // The first token that fits is taken, so "<=" has to come before "<"; otherwise "a <= b" would
  // be read as "<" and fail at the "=".
  static constexpr Operator kRelations[] = {{"<=", [](int64_t a, int64_t b) -> int64_t { return a <= b; }, 0},
                                            {">=", [](int64_t a, int64_t b) -> int64_t { return a >= b; }, 0},
                                            {"<", [](int64_t a, int64_t b) -> int64_t { return a < b; }, 0},
                                            {">", [](int64_t a, int64_t b) -> int64_t { return a > b; }, 0}};
  // The operands are equalities, so "a < b == c" means a < (b == c), unlike in C++.
  return ParseOperations(kRelations, &ExpressionParser::ParseEquality, Repeat::kOnce);
}

Number ExpressionParser::ParseEquality() {
  static constexpr Operator kEqualities[] = {{"==", [](int64_t a, int64_t b) -> int64_t { return a == b; }, 0},
                                             {"!=", [](int64_t a, int64_t b) -> int64_t { return a != b; }, 0}};
  return ParseOperations(kEqualities, &ExpressionParser::ParseSum, Repeat::kOnce);
}

Number ExpressionParser::ParseSum() {
  static constexpr Operator kSums[] = {{"+", [](int64_t a, int64_t b) { return a + b; }, kUndefinedNumber},
                                       {"-", [](int64_t a, int64_t b) { return a - b; }, kUndefinedNumber}};
  return ParseOperations(kSums, &ExpressionParser::ParseProduct, Repeat::kOften);
}

Number ExpressionParser::ParseProduct() {
  // Dividing by 0 gives an undefined number instead of a crash. Results are cut towards 0: -7 / 2
  // is -3 and -7 % 2 is -1.
  static constexpr Operator kProducts[] = {
      {"*", [](int64_t a, int64_t b) { return a * b; }, kUndefinedNumber},
      {"/", [](int64_t a, int64_t b) { return b == 0 ? kUndefinedNumber : a / b; }, kUndefinedNumber},
      {"%", [](int64_t a, int64_t b) { return b == 0 ? kUndefinedNumber : a % b; }, kUndefinedNumber}};
  return ParseOperations(kProducts, &ExpressionParser::ParsePrefixed, Repeat::kOften);
}

Number ExpressionParser::ParsePrefixed() {
  const LayoutCursor::Nesting nesting(cursor_);  // every way into a further expression leads through here
  return cursor_.Attempt([&]() -> Number {
    if (cursor_.Accept("+")) return ParsePrefixed();
    const bool negates = cursor_.Accept("-");
    // Without a sign this is a plain operand. "!" is accepted while logic is on; otherwise it is
    // left unread and ParsePrimary finds nothing.
    if (!negates && !(logic_ == Logic::kOn && cursor_.Accept("!"))) return ParsePrimary();
    const Number operand = ParsePrefixed();
    if (!operand) return {};
    // Negated in 64 bits, because the lowest 32-bit number has no positive counterpart in 32.
    return negates ? int32_t(-int64_t(*operand)) : *operand == 0;
  });
}

Number ExpressionParser::ParsePrimary() {
  if (const Number number = cursor_.ReadNumber()) return number;
  if (const std::string_view name = cursor_.ReadIdentifier(); !name.empty()) {
    // A name is tried as a call first. If that fails, the cursor is back behind the name, which is
    // then read as a variable; an unknown one is undefined, not an error.
    const Number result = cursor_.Attempt([&] { return ParseCall(name); });
    return result ? result : scope_.GetLongOr(name, kUndefinedNumber);
  }
  if (!cursor_.Accept("(")) return {};
  // Parentheses allow comparisons while logic is on, and otherwise just a sum.
  const Number inner = logic_ == Logic::kOn ? ParseCondition() : ParseSum();
  return inner && cursor_.Accept(")") ? inner : Number();
}

Number ExpressionParser::ParseCall(std::string_view name) {
  if (AreArgumentsNamed()) {
    // The arguments get a scope of their own over the current one, and the client's function
    // receives that scope as a whole. Without client functions there is no result.
    CExpressionScope arguments(&scope_);
    if (!scope_.GetClientFunctions() || !ExpressionParser(arguments, cursor_).ParseArgumentList()) return {};
    return scope_.GetClientFunctions()->Call(name, arguments);
  }
  if (!IsBuiltIn(name) || !cursor_.Accept("(")) return {};
  const std::vector<int32_t> arguments = ParseSums();
  return cursor_.Accept(")") ? CallBuiltIn(name, arguments) : Number();
}

// Tells a client's call or a view from what is built in, before anything is worked out.
bool ExpressionParser::AreArgumentsNamed() const {
  // Looks ahead on a copy, so cursor_ stays where it is. "f()" and "f(a: 1)" count as named;
  // "min(a, 1)" doesn't, as no colon follows its first name.
  LayoutCursor ahead = cursor_;
  return ahead.Accept("(") && (ahead.Accept(")") || (!ahead.ReadIdentifier().empty() && ahead.Accept(":")));
}

std::vector<int32_t> ExpressionParser::ParseSums() {
  std::vector<int32_t> sums;
  // The first sum needs no comma before it, later ones do. In "10, 20, &a" the try at "&a" fails
  // and gives the comma back, which ParseReferences needs.
  const auto next = [&] { return sums.empty() || cursor_.Accept(",") ? ParseSum() : Number(); };
  while (const Number sum = cursor_.Attempt(next)) sums.push_back(*sum);
  return sums;
}

std::vector<std::string_view> ExpressionParser::ParseReferences() {
  std::vector<std::string_view> names;
  const auto next = [&] {
    const std::string_view name = cursor_.Accept(",") && cursor_.Accept("&") ? cursor_.ReadIdentifier() : "";
    if (!name.empty()) names.push_back(name);
    return !name.empty();
  };
  while (cursor_.Attempt(next)) {
  }
  return names;
}

std::optional<Variable> ExpressionParser::ParseValue(std::string_view terminators) {
  LayoutCursor ahead = cursor_;
  // A name that stands alone is passed on as the variable it is, so a text stays a text; "a + 1"
  // goes on to ParseSum. An unknown name throws here, while within a sum it is undefined.
  if (!ahead.ReadIdentifier().empty() && ahead.IsAtOneOf(terminators)) {
    const Variable* variable = scope_.LookupVariable(cursor_.ReadIdentifier());
    if (!variable) throw std::logic_error("Warning! (variable != NULL)");
    return *variable;
  }
  if (const std::optional<std::string_view> text = cursor_.ReadText()) return Variable::FromQuotedText(*text);
  if (const Number sum = ParseSum()) return Variable{*sum, {}};
  return {};
}

bool ExpressionParser::ParseAssignment() {
  return cursor_.Attempt([&] {
    const std::string_view name = cursor_.ReadIdentifier();
    if (name.empty() || !cursor_.Accept("=")) return false;
    const std::optional<Variable> value = ParseValue(";");
    if (!value || !cursor_.Accept(";")) return false;
    // Set once the semicolon is read, so a statement that doesn't fit leaves the variable alone.
    scope_.SetVariable(name, *value);
    return true;
  });
}

bool ExpressionParser::ParseCommand() {
  return cursor_.Attempt([&] {
    const std::string_view word = cursor_.ReadIdentifier();
    // AreArgumentsNamed looks for the parenthesis itself, so it must be asked before that is
    // accepted.
    if ((word != "step" && word != "align_centers") || AreArgumentsNamed() || !cursor_.Accept("(")) return false;
    const std::vector<int32_t> numbers = ParseSums();
    const std::vector<std::string_view> names = ParseReferences();
    const std::vector<int32_t> values = (word == "step" ? Step : AlignCenters)(numbers, names.size());
    // The values are empty when there are no names or the numbers don't match them. Nothing is
    // stored before the whole statement is read.
    if (values.empty() || !cursor_.Accept(")") || !cursor_.Accept(";")) return false;
    for (size_t i = 0; i < names.size(); ++i) scope_.SetLong(names[i], values[i]);
    return true;
  });
}

bool ExpressionParser::ParseArgumentList() {
  return cursor_.Attempt([&] {
    if (!cursor_.Accept("(")) return false;
    if (cursor_.Accept(")")) return true;
    do {
      if (!ParseArgument()) return false;
    } while (cursor_.Accept(","));
    return cursor_.Accept(")");
  });
}

bool ExpressionParser::ParseArgument() {
  // There is no Attempt here: the one in ParseArgumentList covers a failure.
  const std::string_view name = cursor_.ReadIdentifier();
  if (name.empty() || !cursor_.Accept(":")) return false;
  // The comma or parenthesis that ends the value stays unread for ParseArgumentList.
  const std::optional<Variable> value = ParseValue(",)");
  if (value) scope_.SetVariable(name, *value);
  return value.has_value();
}
