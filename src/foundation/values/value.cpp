/*
 * Lists and dictionaries keep their contents in a holder: reads go straight to it, while changes
 * go through its Write(). Access by index asserts that the item exists, whereas a missing key is
 * an ordinary case and reads as void. Values convert between number types only where GetDouble
 * does so.
 */
#include "foundation/values/value.h"

#include "foundation/exceptions.h"

using NanoTrellis::Require;

ValueList::ValueList() = default;
ValueList::ValueList(std::initializer_list<Value> values) : values_(std::in_place, values) {}
ValueList::ValueList(const ValueList&) = default;
ValueList::ValueList(ValueList&&) noexcept = default;
ValueList& ValueList::operator=(const ValueList&) = default;
ValueList& ValueList::operator=(ValueList&&) noexcept = default;
ValueList::~ValueList() = default;

size_t ValueList::GetCount() const { return values_->size(); }

const Value& ValueList::Get(size_t index) const {
  Require(index < GetCount());
  return (*values_)[index];
}

// In an empty list the index wraps around to the largest size_t, and Get fails its assertion.
const Value& ValueList::Last() const { return Get(GetCount() - 1); }

// The reference may become invalid once the list grows, shrinks or loses an item.
Value& ValueList::At(size_t index) {
  Require(index < GetCount());
  return values_.Write()[index];
}

// The parameter is an object of its own, so an item of this same list can be appended.
void ValueList::Append(Value value) { values_.Write().push_back(std::move(value)); }

// Added places hold void values.
void ValueList::Resize(size_t count) { values_.Write().resize(count); }

// Later items move down by one, so a loop that removes several should run from the end.
void ValueList::RemoveAt(size_t index) {
  Require(index < GetCount());
  values_.Write().erase(values_.Write().begin() + index);
}

ValueList::Values::const_iterator ValueList::begin() const { return values_->begin(); }
ValueList::Values::const_iterator ValueList::end() const { return values_->end(); }

bool operator==(const ValueList& a, const ValueList& b) { return *a.values_ == *b.values_; }
std::partial_ordering operator<=>(const ValueList& a, const ValueList& b) { return *a.values_ <=> *b.values_; }

ValueDictionary::ValueDictionary() = default;
ValueDictionary::ValueDictionary(std::initializer_list<std::pair<const Atom, Value>> entries)
    : entries_(std::in_place, entries) {}
ValueDictionary::ValueDictionary(const ValueDictionary&) = default;
ValueDictionary::ValueDictionary(ValueDictionary&&) noexcept = default;
ValueDictionary& ValueDictionary::operator=(const ValueDictionary&) = default;
ValueDictionary& ValueDictionary::operator=(ValueDictionary&&) noexcept = default;
ValueDictionary::~ValueDictionary() = default;

size_t ValueDictionary::GetCount() const { return entries_->size(); }

bool ValueDictionary::Contains(Atom key) const { return entries_->contains(key); }

const Value& ValueDictionary::Get(Atom key) const {
  // Static, because callers get a reference to it that must outlive the call.
  static const Value kVoid;
  auto entry = entries_->find(key);
  return entry == entries_->end() ? kVoid : entry->second;
}

// The result is overwritten even when the key is missing; it is void then. A stored void value
// also gives false, and only Contains tells the two apart.
bool ValueDictionary::Get(Atom key, Value& result) const {
  result = Get(key);
  return !result.IsVoid();
}

Value* ValueDictionary::Lookup(Atom key) {
  // Checked first, so that a miss never asks for write access.
  if (!Contains(key)) return nullptr;
  return &entries_.Write().find(key)->second;
}

void ValueDictionary::Set(Atom key, Value value) { entries_.Write().insert_or_assign(key, std::move(value)); }

// A missing key returns false without touching Write().
bool ValueDictionary::Remove(Atom key) { return Contains(key) && entries_.Write().erase(key) != 0; }

void ValueDictionary::RemoveAll() { *this = {}; }

void ValueDictionary::Merge(const ValueDictionary& other) {
  // Walks a copy, since setting entries while walking this same dictionary, or one held inside it,
  // could pull the entries away. For keys in both, the other's value wins.
  for (const auto& [key, value] : ValueDictionary(other)) Set(key, value);
}

ValueDictionary::Entries::const_iterator ValueDictionary::begin() const { return entries_->begin(); }
ValueDictionary::Entries::const_iterator ValueDictionary::end() const { return entries_->end(); }

bool operator==(const ValueDictionary& a, const ValueDictionary& b) { return *a.entries_ == *b.entries_; }
std::partial_ordering operator<=>(const ValueDictionary& a, const ValueDictionary& b) {
  return *a.entries_ <=> *b.entries_;
}

// A whole number is accepted here and widened.
double Value::GetDouble() const { return GetType() == ValueType::kLong ? GetLong() : Get<Double>().number; }

// Unlike GetDouble, this makes no exception for whole numbers, which have no unit to give.
double Value::GetDoubleWithUnit(Atom& unit) const {
  unit = Get<Double>().unit;
  return Get<Double>().number;
}

void Value::FailType() { NanoTrellis::ThrowAssertionFailed(); }
