#pragma once

#include <map>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "foundation/values/value.h"
#include "framework/core/listener.h"

// Sent to the listeners of a key; ChangedProperty() reads the key out of the parameter.
MessageId PropertyChangedMessage();
Atom ChangedProperty(void* parameter);

// Named settings that dialogs and exports share. A key whose text is a path, such as "Prefs/2Up1st/Settings", walks
// down through nested dictionaries. Reading a value as another type than its own fails an assertion, except where a
// getter says otherwise; so does the null key.
class PropertyScope {
 public:
  explicit PropertyScope(std::string name);
  ~PropertyScope();
  PropertyScope(const PropertyScope&) = delete;
  PropertyScope& operator=(const PropertyScope&) = delete;

  // The oldest scope of that very name, or null.
  static PropertyScope* FindScope(std::string_view name);
  static std::vector<std::string> GetScopeNames();  // the oldest first

  const std::string& GetName() const { return name_; }
  const ValueDictionary& GetValues() const { return values_; }
  // Replaces everything; no message is sent.
  void ResetValues(ValueDictionary values = {}) { values_ = std::move(values); }

  void AddPropertyListener(Atom key, SListener* listener);
  void RemovePropertyListener(Atom key, SListener* listener);
  void BroadcastPropertyChanged(Atom key);
  // Whether the present listeners of the key are told. Answers what held before; false when there are no listeners.
  bool SetBroadcasting(Atom key, bool broadcasting);

  // A void value counts as missing.
  bool HasProperty(Atom key) const;
  Value GetValue(Atom key, const Value& missing = {}) const;
  int32_t GetInteger(Atom key, int32_t missing) const;  // of a truth value too
  bool GetBoolean(Atom key, bool missing) const;        // of a whole number too
  bool GetBoolean(Atom key) const;                      // which must be there
  double GetDouble(Atom key, double missing) const;     // of a whole number too
  double GetDoubleWithUnit(Atom key, Atom& unit, double missing, Atom missing_unit) const;
  std::string GetStdString(Atom key, const std::string& missing = {}) const;
  NanoTrellis::UnicodeString GetUnicodeString(Atom key, const NanoTrellis::UnicodeString& missing = {}) const;
  ByteArray GetData(Atom key, const ByteArray& missing = {}) const;
  size_t GetDataSize(Atom key) const;  // 0 for anything but bytes
  ValueDictionary GetDictionary(Atom key, const ValueDictionary& missing = {}) const;
  ValueList GetList(Atom key, const ValueList& missing = {}) const;

  // These store the default when the key is missing, and its listeners hear of that.
  int32_t GetOrStoreInteger(Atom key, int32_t missing);
  int32_t GetIntegerOrZero(Atom key) { return GetOrStoreInteger(key, 0); }
  ByteArray GetOrStoreData(Atom key, const ByteArray& missing);
  std::string GetString(Atom key, std::string_view missing);  // as SetString stores it
  std::string GetStringOrEmpty(Atom key) { return GetString(key, {}); }

  // Tells the listeners of everything below the key, then those of the key. Throws and changes nothing when the path
  // leads through a value that is no dictionary.
  void SetValue(Atom key, const Value& value);
  void SetIfAbsent(Atom key, const Value& value);
  void RemoveValue(Atom key);  // without a message

  // These tell the listeners of the key alone.
  void SetInteger(Atom key, int32_t number);
  void SetData(Atom key, const ByteArray& bytes);
  void SetString(Atom key, std::string_view text);  // as bytes

 private:
  const Value& Find(Atom key) const;  // a void value when there is none
  void Store(Atom key, const Value& value);
  void NotifyChanged(Atom key);

  std::string name_;
  ValueDictionary values_;
  std::map<Atom, std::shared_ptr<SBroadcaster>> broadcasters_;  // only keys that have listeners
};

// Saved with the preferences.
PropertyScope& GetGlobalProperties();
// Forgotten at the end.
PropertyScope& GetTransientProperties();
// What property listeners and the items of layouts bind to when they name no scope: that of the innermost
// StDefaultPropertyScope, else the global one.
PropertyScope& GetDefaultProperties();

// Makes a scope the default for the length of a block, such as while a dialog builds its items.
class StDefaultPropertyScope {
 public:
  explicit StDefaultPropertyScope(PropertyScope& scope);
  ~StDefaultPropertyScope();
  StDefaultPropertyScope(const StDefaultPropertyScope&) = delete;
  StDefaultPropertyScope& operator=(const StDefaultPropertyScope&) = delete;

 private:
  PropertyScope* before_;
};
