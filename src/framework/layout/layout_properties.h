#pragma once

#include <cstdint>
#include <initializer_list>
#include <optional>
#include <span>
#include <stdexcept>
#include <string>
#include <string_view>
#include <vector>

class CExpressionScope;

// The variables, functions and view types of the layout language as values, for whoever lists or documents them.

enum class LomKind : int32_t { kNone, kNumber, kNumberReference, kText };

struct CLomProperty {
  static constexpr int32_t kNoIndex = -1;

  CLomProperty() = default;
  explicit CLomProperty(std::optional<std::string> name, std::optional<LomKind> kind = {}, std::string type_name = {})
      : name(std::move(name)), kind(kind), type_name(std::move(type_name)) {}

  int32_t index = kNoIndex;  // in the list that holds it
  std::optional<std::string> name;
  std::optional<LomKind> kind;
  std::string type_name;  // of an enumeration; else empty
};

// Properties in order. Pointers to them last until the next change of the list.
template <class Property>
class CLomPropertyList {
 public:
  CLomPropertyList() = default;
  CLomPropertyList(std::initializer_list<Property> properties) { AddArray(properties); }

  int32_t GetCount() const { return int32_t(properties_.size()); }
  auto begin() const { return properties_.begin(); }
  auto end() const { return properties_.end(); }

  void Clear() { properties_.clear(); }
  // Takes a property, or what one is made from.
  template <class... Arguments>
  void Add(Arguments&&... arguments) {
    Property property(std::forward<Arguments>(arguments)...);
    property.index = GetCount();
    properties_.push_back(std::move(property));
  }
  void AddArray(std::span<const Property> properties) {
    for (const Property& property : properties) Add(property);
  }
  CLomPropertyList Concatenate(const CLomPropertyList& other) const {
    CLomPropertyList both = *this;
    both.AddArray(other.properties_);
    return both;
  }

  // The count itself is std::out_of_range; any other index outside the list is std::invalid_argument.
  const Property& GetAt(int32_t index) const { return properties_.at(RequirePlace(index)); }

  // These answer null when there is none.
  const Property* First() const { return properties_.empty() ? nullptr : &properties_.front(); }
  const Property* Next(const Property* property) const { return property ? After(*property) : First(); }
  const Property* After(const Property& property) const {
    const size_t next = RequirePlace(int64_t(property.index) + 1);
    return next < properties_.size() ? &properties_[next] : nullptr;
  }
  const Property* Find(std::optional<std::string_view> name) const {  // the first; no name finds one without a name
    for (const Property& property : properties_) {
      if (property.name == name) return &property;
    }
    return nullptr;
  }

 private:
  size_t RequirePlace(int64_t index) const {
    if (index < 0 || index > GetCount()) throw std::invalid_argument("The index is outside the list.");
    return size_t(index);
  }

  std::vector<Property> properties_;
};

// A variable or a parameter. Getting or setting a value that its kind can't have throws std::invalid_argument; a text
// may also be set while there is no kind yet.
class CLomVariableProperty : public CLomProperty {
 public:
  using CLomProperty::CLomProperty;
  CLomVariableProperty(std::optional<std::string> name, LomKind kind, std::string type_name, int32_t number,
                       std::optional<bool> required = {}, std::optional<bool> repeating = {});
  CLomVariableProperty(std::optional<std::string> name, LomKind kind, std::string type_name, std::string text,
                       std::optional<bool> required = {}, std::optional<bool> repeating = {});

  std::optional<int32_t> GetNumber() const;
  const std::optional<std::string>& GetText() const;
  void SetNumber(int32_t number);
  void SetText(std::string text);
  void ClearValue();

  std::optional<bool> required;   // a parameter that must be given
  std::optional<bool> repeating;  // one that may be given any number of further times

 private:
  bool HoldsNumbers() const { return kind == LomKind::kNumber || kind == LomKind::kNumberReference; }

  std::optional<int32_t> number_;
  std::optional<std::string> text_;
};
using CLomVariablePropertyList = CLomPropertyList<CLomVariableProperty>;

struct CLomFunctionProperty : CLomProperty {
  using CLomProperty::CLomProperty;
  CLomFunctionProperty(std::string name, LomKind kind, std::string type_name, bool statement,
                       std::optional<CLomVariablePropertyList> parameters = {})
      : CLomProperty(std::move(name), kind, std::move(type_name)),
        statement(statement),
        parameters(std::move(parameters)) {}

  std::optional<bool> statement;  // stands alone, with a semicolon
  std::optional<CLomVariablePropertyList> parameters;
};
using CLomFunctionPropertyList = CLomPropertyList<CLomFunctionProperty>;

struct CLomViewTypeProperty : CLomProperty {
  CLomViewTypeProperty() = default;
  explicit CLomViewTypeProperty(std::string name, std::optional<CLomVariablePropertyList> properties = {})
      : CLomProperty(std::move(name)), properties(std::move(properties)) {}

  std::optional<CLomVariablePropertyList> properties;  // the settings that it takes
};

// A scope's own variables, in the order of their names. Four characters in quotes are neither number nor text: they
// have no value here.
CLomVariablePropertyList ExportVariables(const CExpressionScope& scope);
