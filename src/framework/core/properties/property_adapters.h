#pragma once

#include <vector>

#include "framework/core/properties/property_listener.h"

// Adapters keep one property derived from others, so that an item can be bound to the result. They may outlive their
// scope.

// A truth value that says whether any, or all, of the watched properties are true.
class BooleanPropertyAdapter : public SListener {
 public:
  enum class Mode { kAny, kAll };

  BooleanPropertyAdapter(PropertyScope& scope, Atom target, Mode mode) : scope_(scope), target_(target), mode_(mode) {}

  void AddKey(Atom key);  // a missing property counts as false
  void ListenToMessage(MessageId message, void* parameter) override;

 private:
  void Update();

  PropertyScope& scope_;
  Atom target_;
  Mode mode_;
  std::vector<Atom> keys_;
};

// A stored path as a text to show; "<None>" while there is no path.
class FilePathPropertyAdapter final : public LPropertyListener {
 public:
  FilePathPropertyAdapter(Atom source, Atom target, PropertyScope& scope = GetDefaultProperties());

 private:
  void PropertyChanged() override;

  Atom target_;
};

// The same for a folder.
class DirectoryPathPropertyAdapter final : public LPropertyListener {
 public:
  DirectoryPathPropertyAdapter(Atom source, Atom target, PropertyScope& scope = GetDefaultProperties());

 private:
  void PropertyChanged() override;

  Atom target_;
};
