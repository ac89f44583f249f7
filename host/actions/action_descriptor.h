// What an action holds: typed values under keys, in order. Also the form in which the editor stores settings.
#pragma once

#include <cstdint>
#include <span>
#include <string>
#include <variant>
#include <vector>

#include "host/big_endian.h"

// Four letters, or the code of a name.
using Key = uint32_t;

struct Enumerated {
  Key type;
  Key value;
  bool operator==(const Enumerated&) const = default;
};

struct UnitNumber {
  uint32_t unit;
  double value;
  bool operator==(const UnitNumber&) const = default;
};

// A file or folder: its path, ended by a zero byte.
struct Alias {
  Bytes bytes;
  bool operator==(const Alias&) const = default;
};

Alias MakeAlias(std::string_view path);
std::string GetPath(const Alias& alias);

struct ActionValue;
struct ActionItem;
using ActionList = std::vector<ActionValue>;

class EditorDescriptor {
 public:
  size_t size() const;
  const ActionItem& operator[](size_t index) const;
  std::vector<ActionItem>::const_iterator begin() const;
  std::vector<ActionItem>::const_iterator end() const;

  // Null when the key isn't there.
  const ActionValue* Find(Key key) const;

  // An empty value when the key isn't there, or holds something else.
  template <typename T>
  T Get(Key key) const;

  // Replaces the value of a key that is there, at its old place.
  void Put(Key key, ActionValue value);
  void Remove(Key key);

  bool operator==(const EditorDescriptor&) const;

 private:
  std::vector<ActionItem> items_;
};

struct ActionValue : std::variant<int32_t, bool, double, UnitNumber, std::string, Enumerated, Alias, Bytes, ActionList,
                                  EditorDescriptor> {
  using variant::variant;
};

struct ActionItem {
  Key key;
  ActionValue value;
  bool operator==(const ActionItem&) const;
};

template <typename T>
T EditorDescriptor::Get(Key key) const {
  const T* found = std::get_if<T>(Find(key));
  return found == nullptr ? T() : *found;
}

// The stream form. Reading throws a Failure for damaged bytes.
Bytes WriteDescriptor(const EditorDescriptor& descriptor);
EditorDescriptor ReadDescriptor(std::span<const uint8_t> bytes);
bool IsDescriptor(std::span<const uint8_t> beginning);  // whether a file that begins like this may be one
