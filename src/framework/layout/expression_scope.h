#pragma once

#include <cstdint>
#include <limits>
#include <map>
#include <string>
#include <string_view>

// Layouts compute with whole numbers that wrap at 32 bits. The lowest one stands for "no value": what an unknown name
// gives, and what every sum or product with it gives.
inline constexpr int32_t kUndefinedNumber = std::numeric_limits<int32_t>::min();

class CExpressionScope;

// The functions that a layout may call besides the built-in ones, as in `ToInteger(str: '12')`.
class CClientFunctions {
 public:
  virtual ~CClientFunctions() = default;
  // `arguments` holds them by name, and through its parents every variable of the caller.
  virtual int32_t Call(std::string_view name, const CExpressionScope& arguments) = 0;
};

// The variables of a layout text or of one of its blocks. A name that isn't here is looked for in the parent, which
// must outlive the scope; setting a variable never changes a parent. Failures are std::logic_error.
class CExpressionScope {
 public:
  // A number with no text, a text with no number, or four characters in quotes, which are both.
  struct Variable {
    int32_t number = kUndefinedNumber;
    std::string text;

    static Variable FromQuotedText(std::string_view text);
    bool IsText() const { return number == kUndefinedNumber || !text.empty(); }
  };
  using Variables = std::map<std::string, Variable, std::less<>>;

  // Without functions of its own it has the parent's.
  explicit CExpressionScope(const CExpressionScope* parent = nullptr, CClientFunctions* functions = nullptr);
  virtual ~CExpressionScope() = default;
  CExpressionScope(const CExpressionScope&) = delete;
  CExpressionScope& operator=(const CExpressionScope&) = delete;

  CClientFunctions* GetClientFunctions() const { return functions_; }
  const Variables& GetOwnVariables() const { return variables_; }  // in the order of their names

  const Variable* LookupVariable(std::string_view name) const;  // the innermost; null when there is none
  bool IsDefined(std::string_view name) const { return LookupVariable(name); }

  void SetVariable(std::string_view name, Variable variable);
  void SetLong(std::string_view name, int32_t number) { SetVariable(name, {number, {}}); }
  void SetString(std::string_view name, std::string text) { SetVariable(name, {kUndefinedNumber, std::move(text)}); }
  void DefineLayoutConstants();  // true, false, align_left, place_row and their like

  // False, with `value` untouched, when there is no such variable.
  bool GetVariable(std::string_view name, Variable& value) const;
  bool GetLong(std::string_view name, int32_t& value) const;
  bool GetBool(std::string_view name, bool& value) const;     // a text counts as true
  bool GetCode(std::string_view name, int32_t& value) const;  // also of four characters that SetString stored
  bool GetString(std::string_view name, std::string& value) const;

  int32_t GetLongOr(std::string_view name, int32_t absent) const;
  bool GetBoolOr(std::string_view name, bool absent) const;
  std::string GetStringOr(std::string_view name, std::string absent) const;

  // Sets the variable here as `source` sees it; false when that has none.
  bool CopyLong(const CExpressionScope& source, std::string_view name);
  bool CopyBool(const CExpressionScope& source, std::string_view name);
  bool CopyString(const CExpressionScope& source, std::string_view name);

  // Whole texts. Sums and statements know no comparisons and no logic, not even in parentheses.
  int32_t EvaluateSum(std::string_view text);       // fails when it is anything else, or undefined
  bool EvaluateCondition(std::string_view text);    // that the text begins with; false when it is none, or undefined
  bool CheckCondition(std::string_view text);       // whether all of it is one condition
  std::string EvaluateText(std::string_view text);  // a text in quotes, a variable's, or an unknown name itself
  void ReadStatements(std::string_view text);       // assignments, `step` and `align_centers`

 private:
  const CExpressionScope* parent_;
  CClientFunctions* functions_;
  Variables variables_;
};
