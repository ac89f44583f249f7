#pragma once

#include <map>
#include <memory>
#include <string>
#include <string_view>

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

  const std::string& GetName() const { return name_; }
  const ValueDictionary& GetValues() const { return values_; }
  // Replaces everything; no message is sent.
  void ResetValues(ValueDictionary values = {}) { values_ = std::move(values); }

  void AddPropertyListener(Atom key, SListener* listener);
  void RemovePropertyListener(Atom key, SListener* listener);
  void BroadcastPropertyChanged(Atom key);

  // A void value counts as missing.
  bool HasProperty(Atom key) const;
  Value GetValue(Atom key, const Value& missing = {}) const;
  int32_t GetInteger(Atom key, int32_t missing) const;  // of a truth value too
  int32_t GetIntegerOrZero(Atom key);                   // a missing one is stored as 0
  bool GetBoolean(Atom key, bool missing) const;        // of a whole number too
  double GetDouble(Atom key, double missing) const;     // of a whole number too
  NanoTrellis::UnicodeString GetUnicodeString(Atom key, const NanoTrellis::UnicodeString& missing = {}) const;
  ByteArray GetData(Atom key, const ByteArray& missing = {}) const;

  // Tells the listeners of everything below the key, then those of the key. Throws and changes nothing when the path
  // leads through a value that is no dictionary.
  void SetValue(Atom key, const Value& value);
  void SetIfAbsent(Atom key, const Value& value);
  void RemoveValue(Atom key);  // without a message

  // These tell the listeners of the key alone.
  void SetInteger(Atom key, int32_t number);
  void SetData(Atom key, const ByteArray& bytes);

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
