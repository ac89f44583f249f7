#pragma once

#include "framework/core/properties/property_scope.h"

// Follows one property: PropertyChanged() is called after each change once StartListening() was called.
class LPropertyListener : public SListener {
 public:
  explicit LPropertyListener(Atom key, PropertyScope& scope = GetDefaultProperties()) : key_(key), scope_(scope) {}
  // The key is "property", the scope the one that "propertyScope" names; without such a one, the default scope.
  explicit LPropertyListener(const ValueDictionary& description);

  void StartListening() { scope_.AddPropertyListener(key_, this); }
  void ListenToMessage(MessageId message, void* parameter) override;

 protected:
  virtual void PropertyChanged() = 0;

  Atom GetKey() const { return key_; }
  PropertyScope& GetScope() const { return scope_; }

 private:
  Atom key_;
  PropertyScope& scope_;
};

// The scope that the "propertyScope" of a description names, else the default scope.
PropertyScope& GetDescribedScope(const ValueDictionary& description);
