/*
 * Ties a listener to one key of one scope and turns that key's change messages into calls of
 * PropertyChanged.
 */
#pragma once

#include "framework/core/property_scope.h"

// Follows one property: PropertyChanged() is called after each change once StartListening() was called.
class LPropertyListener : public SListener {
 public:
  explicit LPropertyListener(Atom key, PropertyScope& scope = GetGlobalProperties()) : key_(key), scope_(scope) {}

  // Call this when the derived object is ready, since a message during base construction would
  // meet the pure PropertyChanged.
  void StartListening() { scope_.AddPropertyListener(key_, this); }
  void ListenToMessage(MessageId message, void* parameter) override {
    if (message == PropertyChangedMessage() && ChangedProperty(parameter) == key_) PropertyChanged();
  }

 protected:
  virtual void PropertyChanged() = 0;

  Atom GetKey() const { return key_; }
  PropertyScope& GetScope() const { return scope_; }

 private:
  Atom key_;
  PropertyScope& scope_;
};
