#pragma once

#include <compare>
#include <concepts>
#include <cstdint>
#include <initializer_list>
#include <map>
#include <span>
#include <string>
#include <utility>
#include <variant>
#include <vector>

#include "foundation/shared_handle.h"
#include "foundation/text/atom.h"
#include "foundation/text/unicode_string.h"

class Value;

// Bytes, values in a row, and values by key. Copying one is cheap; a copy never sees what is later changed in another.

class ByteArray {
 public:
  ByteArray() = default;
  explicit ByteArray(std::vector<uint8_t> bytes) : bytes_(std::in_place, std::move(bytes)) {}
  explicit ByteArray(std::span<const uint8_t> bytes) : ByteArray(std::vector<uint8_t>(bytes.begin(), bytes.end())) {}

  size_t GetSize() const { return bytes_->size(); }
  std::span<const uint8_t> GetBytes() const { return *bytes_; }
  std::vector<uint8_t>& GetWritableBytes() { return bytes_.Write(); }

  friend bool operator==(const ByteArray& a, const ByteArray& b) { return *a.bytes_ == *b.bytes_; }
  friend std::strong_ordering operator<=>(const ByteArray& a, const ByteArray& b) { return *a.bytes_ <=> *b.bytes_; }

 private:
  SharedHandle<std::vector<uint8_t>> bytes_;
};

// An index behind the end fails an assertion.
class ValueList {
 public:
  using Values = std::vector<Value>;

  ValueList();
  ValueList(std::initializer_list<Value> values);
  ValueList(const ValueList&);
  ValueList(ValueList&&) noexcept;
  ValueList& operator=(const ValueList&);
  ValueList& operator=(ValueList&&) noexcept;
  ~ValueList();

  size_t GetCount() const;
  const Value& Get(size_t index) const;
  const Value& Last() const;
  Value& At(size_t index);  // for writing

  void Append(Value value);
  void Resize(size_t count);  // new elements are void
  void RemoveAt(size_t index);

  std::vector<Value>::const_iterator begin() const;
  std::vector<Value>::const_iterator end() const;

  friend bool operator==(const ValueList& a, const ValueList& b);
  friend std::partial_ordering operator<=>(const ValueList& a, const ValueList& b);

 private:
  SharedHandle<Values> values_;
};

// Entries stand in the order of their keys: the oldest atom first.
class ValueDictionary {
 public:
  using Entries = std::map<Atom, Value>;

  ValueDictionary();
  ValueDictionary(std::initializer_list<std::pair<const Atom, Value>> entries);
  ValueDictionary(const ValueDictionary&);
  ValueDictionary(ValueDictionary&&) noexcept;
  ValueDictionary& operator=(const ValueDictionary&);
  ValueDictionary& operator=(ValueDictionary&&) noexcept;
  ~ValueDictionary();

  size_t GetCount() const;
  bool Contains(Atom key) const;
  const Value& Get(Atom key) const;         // a void value when the key is absent
  bool Get(Atom key, Value& result) const;  // false for a void value too
  Value* Lookup(Atom key);                  // for writing; null when the key is absent

  void Set(Atom key, Value value);
  bool Remove(Atom key);
  void RemoveAll();
  void Merge(const ValueDictionary& other);  // entries of `other` win

  Entries::const_iterator begin() const;
  Entries::const_iterator end() const;

  friend bool operator==(const ValueDictionary& a, const ValueDictionary& b);
  friend std::partial_ordering operator<=>(const ValueDictionary& a, const ValueDictionary& b);

 private:
  SharedHandle<Entries> entries_;
};

enum class ValueType : uint8_t { kVoid, kLong, kBool, kDouble, kString, kStdString, kBytes, kList, kDictionary };

// A number, truth value, text, run of bytes or container that knows what it is: properties, preferences and stored
// settings are made of them. A getter for another type than the value's own fails an assertion.
//
// Values order by type first, then by content.
class Value {
 public:
  Value() = default;  // void
  Value(int32_t number) : payload_(number) {}
  Value(std::same_as<bool> auto truth) : payload_(truth) {}
  Value(double number, Atom unit = {}) : payload_(Double{number, unit}) {}
  Value(const NanoTrellis::UnicodeString& text) : payload_(text) {}
  Value(std::string text) : payload_(std::move(text)) {}
  explicit Value(const char* text) : payload_(std::string(text)) {}
  Value(ByteArray bytes) : payload_(std::move(bytes)) {}
  Value(ValueList list) : payload_(std::move(list)) {}
  Value(ValueDictionary dictionary) : payload_(std::move(dictionary)) {}

  ValueType GetType() const { return ValueType(payload_.index()); }
  bool IsVoid() const { return GetType() == ValueType::kVoid; }
  void Clear() { payload_ = {}; }

  int32_t GetLong() const { return Get<int32_t>(); }
  bool GetBool() const { return Get<bool>(); }
  double GetDouble() const;  // of a long too
  double GetDoubleWithUnit(Atom& unit) const;
  const NanoTrellis::UnicodeString& GetString() const { return Get<NanoTrellis::UnicodeString>(); }
  const std::string& GetStdString() const { return Get<std::string>(); }
  const ByteArray& GetByteArray() const { return Get<ByteArray>(); }
  const ValueList& GetList() const { return Get<ValueList>(); }
  const ValueDictionary& GetDictionary() const { return Get<ValueDictionary>(); }
  ByteArray& GetByteArray() { return const_cast<ByteArray&>(Get<ByteArray>()); }
  ValueList& GetList() { return const_cast<ValueList&>(Get<ValueList>()); }
  ValueDictionary& GetDictionary() { return const_cast<ValueDictionary&>(Get<ValueDictionary>()); }

  friend bool operator==(const Value& a, const Value& b) { return a.payload_ == b.payload_; }
  friend std::partial_ordering operator<=>(const Value& a, const Value& b) { return a.payload_ <=> b.payload_; }

 private:
  struct Double {
    double number;
    Atom unit;

    friend auto operator<=>(const Double&, const Double&) = default;
  };

  template <class Type>
  const Type& Get() const {
    const Type* payload = std::get_if<Type>(&payload_);
    if (!payload) FailType();
    return *payload;
  }
  [[noreturn]] static void FailType();

  // In the order of ValueType.
  std::variant<std::monostate, int32_t, bool, Double, NanoTrellis::UnicodeString, std::string, ByteArray, ValueList,
               ValueDictionary>
      payload_;
};
