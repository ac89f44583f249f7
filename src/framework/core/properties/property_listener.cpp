/*
 * Sets up a listener from a description and passes on a change only when it concerns the
 * listener's own key.
 */
#include "framework/core/properties/property_listener.h"

#include "framework/core/description_values.h"

LPropertyListener::LPropertyListener(const ValueDictionary& description)
    : LPropertyListener(GetAtomPropertyOr(description, "property", {}), GetDescribedScope(description)) {}

void LPropertyListener::ListenToMessage(MessageId message, void* parameter) {
  if (message == PropertyChangedMessage() && ChangedProperty(parameter) == key_) PropertyChanged();
}

PropertyScope& GetDescribedScope(const ValueDictionary& description) {
  const std::optional<std::string> name = ValueAsText(description.Get("propertyScope"));
  // A name that no scope bears is treated like no name at all, and the default scope is used.
  PropertyScope* named = name ? PropertyScope::FindScope(*name) : nullptr;
  return named ? *named : GetDefaultProperties();
}
