/*
 * Pins down the small language in which layouts compute sizes: expressions, conditions, statements
 * and the texts that stand for numbers. The fixture is itself the set of callable functions of
 * `scope`, so a test can count the calls. Expressions are tried as an argument to a function,
 * whose result is then read back. Undefined numbers pass quietly through arithmetic, while
 * malformed input throws `std::logic_error`.
 */
#include "framework/layout/expression_scope.h"

#include <gmock/gmock.h>

#include <stdexcept>

namespace {

constexpr int32_t kUndefined = kUndefinedNumber;

// Every function doubles its argument `a`.
class ExpressionTest : public testing::Test, public CClientFunctions {
 protected:
  ExpressionTest() { scope.ReadStatements("minimum = 4; code = 'canc'; word = 'ok';"); }

  // The name is ignored, so any function not built in lands here. A call without `a` counts too
  // and gives 0.
  int32_t Call(std::string_view, const CExpressionScope& arguments) override {
    ++calls;
    return 2 * arguments.GetLongOr("a", 0);
  }

  // As an argument, where parentheses may hold conditions.
  int32_t Evaluate(const std::string& expression) {
    struct : CClientFunctions {
      int32_t Call(std::string_view, const CExpressionScope& arguments) override {
        return value = arguments.GetLongOr("x", 0);
      }
      int32_t value = 0;
    } keeper;
    CExpressionScope inner(&scope, &keeper);
    inner.ReadStatements("y = keep(x: " + expression + ");");
    return keeper.value;
  }

  CExpressionScope scope{nullptr, this};
  int calls = 0;
};

// Undefined spreads through sums and makes conditions false, even `u == u` and `u || 1`. It ranks
// below other numbers: `max(5, u)` is 5 and `min(5, u)` is undefined. `dim` is the difference, but
// never less than 0.
TEST_F(ExpressionTest, WorksOutExpressions) {
  // Division and remainder follow C, cutting toward zero, and give undefined for a divisor of 0.
  // Literals and products wrap at 32 bits: 4294967297 is 2^32 + 1 and reads as 1. `==` binds
  // tighter than `<`, so `0 < 2 == 2` is 0 < 1, which holds. `in` does not take 34 for 2, though
  // they differ by 32, and does not match 33 even with itself.
  const std::pair<const char*, int32_t> kCases[] = {{"2 + 3 * 4 - 1", 13},
                                                    {"10 - 2 - 3", 5},
                                                    {"1 - -2 + --3", 6},
                                                    {"minimum + 1", 5},
                                                    {"min (3, 2, 7)", 2},
                                                    {"7 % -2", 1},
                                                    {"-7 % 2", -1},
                                                    {"-7 / 2", -3},
                                                    {"1 / 0", kUndefined},
                                                    {"1 % 0", kUndefined},
                                                    {"2147483647 + 1", kUndefined},
                                                    {"4294967297", 1},
                                                    {"65536 * 65536", 0},
                                                    {"u + 2", kUndefined},
                                                    {"-u", kUndefined},
                                                    {"!u", 0},
                                                    {"(u == u)", 0},
                                                    {"(u || 1)", 0},
                                                    {"min(5, u)", kUndefined},
                                                    {"max(5, u)", 5},
                                                    {"dim(u, 5)", 0},
                                                    {"dim(7, 5)", 2},
                                                    {"in(2, 1, 2)", 1},
                                                    {"in(2, 34)", 0},
                                                    {"in(33, 33)", 0},
                                                    {"in(1)", 0},
                                                    {"(0 || 2)", 1},
                                                    {"(2)", 2},
                                                    {"(1 || 0 && 0)", 1},
                                                    {"(3 >= 3) * 20", 20},
                                                    {"(0 < 2 == 2)", 1},
                                                    {"code + 0", 1667329635},
                                                    {"word + 0", kUndefined},
                                                    {"'a\xFFz!'", int32_t(0xFFFF7A21)}};
  // Four characters make a number, so 'canc' is 0x63616E63 or 1667329635, while 'ok' is too short
  // and undefined. Characters count as signed: FF spreads its sign over the byte above it, and the
  // 61 of the letter a is lost.
  for (const auto& [expression, value] : kCases) EXPECT_EQ(Evaluate(expression), value) << expression;
}

TEST_F(ExpressionTest, RefusesWhatIsNoValue) {
  // Conditions need parentheses and cannot be chained, a quote cannot be doubled inside a text,
  // and arguments of functions that are not built in need names. The last two must end in an
  // exception before their depth exhausts the stack.
  for (const std::string& expression : std::vector<std::string>{
           "", "1 > 0", "(1 < 2 < 3)", "1 +", "(1", "'it''s'", "'open", "min(1)", "dim(1, 2, 3)", "f(a: 1, b)", "f(1)",
           "unknown", std::string(100'000, '('), std::string(100'000, '-') + "1"}) {
    EXPECT_THROW(Evaluate(expression), std::logic_error) << expression.substr(0, 20);
  }
}

TEST_F(ExpressionTest, CallsEachFunctionOnceEvenWhenReadingFails) {
  // A later argument sees the earlier ones: g doubles 4 to 8, the second `a` is 1 + 8 = 9, and f
  // doubles that to 18.
  EXPECT_EQ(scope.EvaluateSum("max(f(a: 1, a: a + g(a: minimum)), 0)"), 18);
  EXPECT_EQ(calls, 2);
  // `max` with a single argument is the error, found after f and g have run. Two more calls, and
  // not four, show that nothing is evaluated again on the way out.
  EXPECT_THROW(scope.ReadStatements("step(min(f(), max(g()), 1), 1, &x);"), std::logic_error);
  EXPECT_EQ(calls, 4);
  // This scope has no functions at all; `CheckCondition` turns the failure into false.
  EXPECT_FALSE(CExpressionScope().CheckCondition("f()"));
}

TEST_F(ExpressionTest, StatementsSetVariablesOfTheirOwnScope) {
  CExpressionScope inner(&scope);
  // `step` starts at 10 and adds 5 for each further name. `align_centers` puts the larger size,
  // 60, at 100 and the smaller one (60 - 40) / 2 = 10 further on. Setting `minimum` makes a new
  // variable in `inner` and leaves the outer 4 alone.
  inner.ReadStatements("step(10, 5, &a, & b, &minimum); align_centers(100, 40, 60, &p, &q); copy = code;");
  std::vector<int32_t> numbers;
  for (const char* name : {"a", "b", "minimum", "p", "q"}) numbers.push_back(inner.GetLongOr(name, 0));
  EXPECT_THAT(numbers, testing::ElementsAre(10, 15, 20, 110, 100));
  EXPECT_EQ(inner.GetStringOr("copy", ""), "canc");
  EXPECT_EQ(scope.GetLongOr("minimum", 0), 4);
  for (const char* broken : {"", "align_centers(0, 10, 20, &x);", "step(1, 2);", "x = 1", "x = (1 > 0);"}) {
    EXPECT_THROW(inner.ReadStatements(broken), std::logic_error) << broken;
  }
  // None of the broken statements may leave a variable half set.
  EXPECT_FALSE(inner.IsDefined("x"));
}

TEST_F(ExpressionTest, ReadsWholeTexts) {
  // A whole sum must have a value, so undefined throws here instead of being returned.
  EXPECT_THROW(scope.EvaluateSum("u + 1"), std::logic_error);
  EXPECT_THROW(scope.EvaluateSum("!0"), std::logic_error);
  // `EvaluateCondition` stops where the condition ends and ignores the rest; `CheckCondition`
  // demands that the whole text be read.
  EXPECT_TRUE(scope.EvaluateCondition("minimum > 3 and so on"));
  EXPECT_FALSE(scope.CheckCondition("minimum > 3 and so on"));
  EXPECT_FALSE(scope.EvaluateCondition("u"));
  // A known name gives its value and an unknown word stands for itself. Text with spaces inside
  // needs quotes.
  for (const auto& [text, result] : {std::pair{" ", ""}, {"word", "ok"}, {"other", "other"}, {" 'a b' ", "a b"}}) {
    EXPECT_EQ(scope.EvaluateText(text), result);
  }
  EXPECT_THROW(scope.EvaluateText("a b"), std::logic_error);
}

TEST_F(ExpressionTest, AStoredTextIsACodeOnlyWhenAskedFor) {
  scope.SetString("stored", "canc");
  int32_t code = 0;
  EXPECT_TRUE(scope.GetCode("stored", code));
  // Names are case-sensitive. A failed lookup leaves the output as it was, so `code` still has the
  // value from `GetCode`.
  EXPECT_FALSE(scope.GetLong("Stored", code));
  EXPECT_EQ(code, 1667329635);
  // The name exists but holds text, so the answer is undefined and not the default, 0.
  EXPECT_EQ(scope.GetLongOr("stored", 0), kUndefined);
}

}  // namespace
