/*
 * Recomputes a derived property whenever one of its sources changes, and writes it into the same
 * scope. The path adapters get their calls through LPropertyListener, while the truth adapter
 * registers itself for each key and filters the messages itself. Results are stored through
 * SetValue, so listeners of the target hear of them in turn.
 */
#include "framework/core/properties/property_adapters.h"

#include <algorithm>

#include "framework/core/properties/property_values.h"

namespace {

ZString TextToShow(const FilePath& path) {
  return path.IsEmpty() ? ZString::FromKey("$$$/Path/None=<None>") : ZString(path.GetUnicodePath());
}

}  // namespace

void BooleanPropertyAdapter::AddKey(Atom key) {
  scope_.AddPropertyListener(key, this);
  keys_.push_back(key);
  // Runs after the key has joined the list, so the target already counts it when AddKey returns.
  Update();
}

void BooleanPropertyAdapter::ListenToMessage(MessageId message, void*) {
  if (message == PropertyChangedMessage()) Update();
}

void BooleanPropertyAdapter::Update() {
  const auto is_true = [&](Atom key) { return scope_.GetBoolean(key, false); };
  scope_.SetValue(target_,
                  mode_ == Mode::kAll ? std::ranges::all_of(keys_, is_true) : std::ranges::any_of(keys_, is_true));
}

FilePathPropertyAdapter::FilePathPropertyAdapter(Atom source, Atom target, PropertyScope& scope)
    : LPropertyListener(source, scope), target_(target) {
  StartListening();
  PropertyChanged();
}

void FilePathPropertyAdapter::PropertyChanged() {
  FilePath path;
  // The answer isn't needed: without the property, path stays empty and TextToShow gives "<None>".
  GetFilePathProperty(GetScope(), GetKey(), path);
  SetScopeZString(GetScope(), target_, TextToShow(path));
}

DirectoryPathPropertyAdapter::DirectoryPathPropertyAdapter(Atom source, Atom target, PropertyScope& scope)
    : LPropertyListener(source, scope), target_(target) {
  StartListening();
  PropertyChanged();
}

void DirectoryPathPropertyAdapter::PropertyChanged() {
  DirectoryPath path;
  GetDirectoryPathProperty(GetScope(), GetKey(), path);
  SetScopeZString(GetScope(), target_, TextToShow(path));
}
