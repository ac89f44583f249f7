/*
 * Keeps values in nested dictionaries and tells listeners, key by key, when they change. Reads go
 * through Find and writes through Store; both split the key at its slashes and walk down from
 * values_. The setters store first and then broadcast through the SBroadcaster kept under the full
 * key. Each scope also enters itself in one list for lookup by name, and a single pointer holds
 * the default scope, which StDefaultPropertyScope swaps and puts back.
 */
#include "framework/core/properties/property_scope.h"

#include <algorithm>
#include <utility>
#include <vector>

#include "foundation/exceptions.h"

namespace {

constexpr char kSeparator = '/';

// Made on first use, so a scope that is a static object elsewhere can register whatever the order
// of initialization. As that scope's constructor makes the list, the list is also destroyed after
// it.
std::vector<PropertyScope*>& AllScopes() {
  static std::vector<PropertyScope*> scopes;
  return scopes;
}

// Made when they are first asked for, but the oldest of all for anybody who looks.
struct BuiltInScopes {
  // The members are constructed before this body runs, so the two are the last in the list. With A
  // and B there already, A, B, global, transient becomes global, transient, A, B.
  BuiltInScopes() { std::rotate(AllScopes().begin(), AllScopes().end() - 2, AllScopes().end()); }

  static BuiltInScopes& Get() {
    static BuiltInScopes scopes;
    return scopes;
  }

  PropertyScope global{"Global Properties"};
  PropertyScope transient{"Transient Properties"};
};

const std::vector<PropertyScope*>& ScopesByAge() {
  // Brings the built-in scopes into the list before anybody searches it; reading AllScopes()
  // directly could miss them.
  BuiltInScopes::Get();
  return AllScopes();
}

PropertyScope* default_scope = nullptr;

ByteArray TextToBytes(std::string_view text) { return ByteArray(std::vector<uint8_t>(text.begin(), text.end())); }

[[noreturn]] void FailKey() {
  NanoTrellis::ThrowOperationFailedText("$$$/Err/PropertyScope/BadKey=A bad property key was found.");
}

// The atoms of a path, from the top.
std::vector<Atom> SplitKey(Atom key) {
  NanoTrellis::Require(bool(key));
  std::string_view text = key.GetText();
  std::vector<Atom> steps;
  // Cuts one step off the front each time: "Prefs/2Up1st/Settings" yields "Prefs" and "2Up1st"
  // here and leaves "Settings" for the line after the loop. A key without a slash is its own only
  // step.
  for (size_t end; (end = text.find(kSeparator)) != text.npos; text.remove_prefix(end + 1)) {
    steps.emplace_back(text.substr(0, end));
  }
  steps.push_back(steps.empty() ? key : Atom(text));
  return steps;
}

// Puts the value at the end of a path that starts in `dictionary`; a void one clears the place.
void StoreBelow(ValueDictionary& dictionary, std::span<const Atom> steps, const Value& value) {
  if (steps.size() == 1) {
    value.IsVoid() ? void(dictionary.Remove(steps[0])) : dictionary.Set(steps[0], value);
    return;
  }
  Value* next = dictionary.Lookup(steps[0]);
  // Missing levels are made on the way down. The second lookup is needed because next may have
  // been null before the dictionary was stored.
  if (!next || next->IsVoid()) {
    dictionary.Set(steps[0], ValueDictionary());
    next = dictionary.Lookup(steps[0]);
  }
  // This can't fail after a level was made, because below a new, empty dictionary every further
  // step is missing as well. So a failing call leaves the values as they were.
  if (next->GetType() != ValueType::kDictionary) FailKey();
  StoreBelow(next->GetDictionary(), steps.subspan(1), value);
}

}  // namespace

MessageId PropertyChangedMessage() {
  static const MessageId message = MessageFromString("Property Changed Message");
  return message;
}

// The pointer is no address: it carries the id of the atom, as BroadcastPropertyChanged packs it,
// and must not be dereferenced.
Atom ChangedProperty(void* parameter) { return Atom::FromId(uint32_t(reinterpret_cast<uintptr_t>(parameter))); }

PropertyScope::PropertyScope(std::string name) : name_(std::move(name)) { AllScopes().push_back(this); }

PropertyScope::~PropertyScope() { std::erase(AllScopes(), this); }

PropertyScope* PropertyScope::FindScope(std::string_view name) {
  const auto found = std::ranges::find(ScopesByAge(), name, &PropertyScope::name_);
  return found == ScopesByAge().end() ? nullptr : *found;
}

std::vector<std::string> PropertyScope::GetScopeNames() {
  std::vector<std::string> names;
  for (const PropertyScope* scope : ScopesByAge()) names.push_back(scope->name_);
  return names;
}

void PropertyScope::AddPropertyListener(Atom key, SListener* listener) {
  if (!listener) NanoTrellis::ThrowNullPointerException();
  std::shared_ptr<SBroadcaster>& broadcaster = broadcasters_[key];
  if (!broadcaster) broadcaster = std::make_shared<SBroadcaster>();
  broadcaster->AddListener(listener);
}

void PropertyScope::RemovePropertyListener(Atom key, SListener* listener) {
  const auto found = broadcasters_.find(key);
  if (found == broadcasters_.end()) return;
  found->second->RemoveListener(listener);
  // Dropping the entry keeps the map to keys with listeners, on which the early return in
  // NotifyChanged depends. What SetBroadcasting had set for the key goes with it.
  if (found->second->CountListeners() == 0) broadcasters_.erase(found);
}

void PropertyScope::BroadcastPropertyChanged(Atom key) {
  const auto found = broadcasters_.find(key);
  if (found == broadcasters_.end()) return;
  const std::shared_ptr<SBroadcaster> broadcaster = found->second;  // lives on when its last listener leaves meanwhile
  broadcaster->BroadcastMessage(PropertyChangedMessage(), reinterpret_cast<void*>(uintptr_t{key.GetId()}));
}

bool PropertyScope::SetBroadcasting(Atom key, bool broadcasting) {
  const auto found = broadcasters_.find(key);
  return found != broadcasters_.end() && found->second->SetBroadcasting(broadcasting);
}

// The result refers into values_ or to the static void value, so use or copy it before the scope
// changes.
const Value& PropertyScope::Find(Atom key) const {
  static const Value missing;
  const std::vector<Atom> steps = SplitKey(key);
  const ValueDictionary* dictionary = &values_;
  // Walks all steps but the last. For "a/b/c" it enters a and then b, and c is looked up after the
  // loop. A void level means missing, but one of another type fails.
  for (size_t i = 0; i + 1 < steps.size(); ++i) {
    const Value& next = dictionary->Get(steps[i]);
    if (next.IsVoid()) return missing;
    if (next.GetType() != ValueType::kDictionary) FailKey();
    dictionary = &next.GetDictionary();
  }
  return dictionary->Get(steps.back());
}

// The null key is answered with false here, before Find would fail on it.
bool PropertyScope::HasProperty(Atom key) const { return key && !Find(key).IsVoid(); }

Value PropertyScope::GetValue(Atom key, const Value& missing) const {
  const Value& value = Find(key);
  return value.IsVoid() ? missing : value;
}

int32_t PropertyScope::GetInteger(Atom key, int32_t missing) const {
  const Value& value = Find(key);
  if (value.IsVoid()) return missing;
  return value.GetType() == ValueType::kBool ? value.GetBool() : value.GetLong();
}

bool PropertyScope::GetBoolean(Atom key, bool missing) const { return Find(key).IsVoid() ? missing : GetBoolean(key); }

bool PropertyScope::GetBoolean(Atom key) const {
  const Value& value = Find(key);
  return value.GetType() == ValueType::kLong ? value.GetLong() != 0 : value.GetBool();
}

double PropertyScope::GetDouble(Atom key, double missing) const { return GetValue(key, missing).GetDouble(); }

double PropertyScope::GetDoubleWithUnit(Atom key, Atom& unit, double missing, Atom missing_unit) const {
  // The default number and its unit travel as one value, so unit is filled the same way whether or
  // not the property exists.
  return GetValue(key, Value(missing, missing_unit)).GetDoubleWithUnit(unit);
}

std::string PropertyScope::GetStdString(Atom key, const std::string& missing) const {
  return GetValue(key, missing).GetStdString();
}

NanoTrellis::UnicodeString PropertyScope::GetUnicodeString(Atom key, const NanoTrellis::UnicodeString& missing) const {
  return GetValue(key, missing).GetString();
}

ByteArray PropertyScope::GetData(Atom key, const ByteArray& missing) const {
  return GetValue(key, missing).GetByteArray();
}

size_t PropertyScope::GetDataSize(Atom key) const {
  const Value& value = Find(key);
  return value.GetType() == ValueType::kBytes ? value.GetByteArray().GetSize() : 0;
}

ValueDictionary PropertyScope::GetDictionary(Atom key, const ValueDictionary& missing) const {
  return GetValue(key, missing).GetDictionary();
}

ValueList PropertyScope::GetList(Atom key, const ValueList& missing) const { return GetValue(key, missing).GetList(); }

int32_t PropertyScope::GetOrStoreInteger(Atom key, int32_t missing) {
  if (!HasProperty(key)) SetInteger(key, missing);
  return GetInteger(key, missing);
}

ByteArray PropertyScope::GetOrStoreData(Atom key, const ByteArray& missing) {
  if (!HasProperty(key)) SetData(key, missing);
  return GetData(key, missing);
}

std::string PropertyScope::GetString(Atom key, std::string_view missing) {
  const ByteArray data = GetOrStoreData(key, TextToBytes(missing));
  return {data.GetBytes().begin(), data.GetBytes().end()};
}

void PropertyScope::SetValue(Atom key, const Value& value) {
  // Stored before anybody is told, so that listeners read the new value. When storing throws, no
  // message goes out.
  Store(key, value);
  NotifyChanged(key);
}

void PropertyScope::SetIfAbsent(Atom key, const Value& value) {
  if (!HasProperty(key)) SetValue(key, value);
}

void PropertyScope::RemoveValue(Atom key) {
  // Without this test, Store would make empty dictionaries on the way to a key that isn't there.
  if (HasProperty(key)) Store(key, {});
}

void PropertyScope::SetInteger(Atom key, int32_t number) {
  Store(key, number);
  // A number has no entries below it, so the walk of NotifyChanged isn't needed; the same goes for
  // bytes in SetData.
  BroadcastPropertyChanged(key);
}

void PropertyScope::SetData(Atom key, const ByteArray& bytes) {
  Store(key, bytes);
  BroadcastPropertyChanged(key);
}

void PropertyScope::SetString(Atom key, std::string_view text) { SetData(key, TextToBytes(text)); }

void PropertyScope::Store(Atom key, const Value& value) { StoreBelow(values_, SplitKey(key), value); }

// Goes depth first through the value now stored. After "a" is set to {b: 1, c: {d: 2}}, "a/c/d" is
// told before "a/c", and "a" comes last, after "a/b" too.
void PropertyScope::NotifyChanged(Atom key) {
  // Spares the lookup and the walk when nobody listens to this scope.
  if (broadcasters_.empty()) return;
  const Value value = Find(key);  // a copy: a listener may change the property
  if (value.GetType() == ValueType::kDictionary) {
    for (const auto& [entry, unused] : value.GetDictionary()) {
      NotifyChanged(Atom(key.GetText() + kSeparator + entry.GetText()));
    }
  }
  BroadcastPropertyChanged(key);
}

PropertyScope& GetGlobalProperties() { return BuiltInScopes::Get().global; }
PropertyScope& GetTransientProperties() { return BuiltInScopes::Get().transient; }
// Looked up at the moment of the call. A listener that takes it as its default argument keeps that
// scope even after the block of a StDefaultPropertyScope has ended.
PropertyScope& GetDefaultProperties() { return default_scope ? *default_scope : GetGlobalProperties(); }

// Keeps the former pointer, which may be null for the global scope. Nested objects must end in
// reverse order, as blocks do, or a wrong default is put back.
StDefaultPropertyScope::StDefaultPropertyScope(PropertyScope& scope) : before_(std::exchange(default_scope, &scope)) {}
StDefaultPropertyScope::~StDefaultPropertyScope() { default_scope = before_; }
