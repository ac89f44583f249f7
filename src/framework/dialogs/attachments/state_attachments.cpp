/*
 * Turns a property into a state of an item: enabled, known or visible. Each property change, and
 * the start, runs through PropertyChanged(), which asks Matches() and hands the result to
 * SetState(). The enabler has its own Matches(), which can also compare texts.
 */
#include "framework/dialogs/attachments/state_attachments.h"

#include "framework/dialogs/attachments/property_attachments.h"

LItemStateAttachment::LItemStateAttachment(const ValueDictionary& description, Atom with_match_key)
    : LItemAttachment(description),
      compare_value_(description.Get("propValue")),
      with_match_(GetBooleanOption(description, with_match_key, true)) {}

int32_t LItemStateAttachment::GetCompareNumber() const {
  // Without "propValue" the number is 1, so a truth value of true matches. A value that is neither
  // a number nor a truth value is read as a four-character code.
  if (compare_value_.IsVoid()) return 1;
  if (const auto number = AsInteger(compare_value_)) return *number;
  return int32_t(ValueToFourCharCode(compare_value_));
}

bool LItemStateAttachment::Matches() const { return GetIntegerProperty() == GetCompareNumber(); }

void LItemStateAttachment::PropertyChanged() {
  // Equality flips the result when with_match_ is false: a match gives true == false, so the state
  // goes off, and a mismatch turns it on.
  SetState(Matches() == with_match_);
  GetItem().Invalidate();
}

LItemEnablerAttachment::LItemEnablerAttachment(const ValueDictionary& description)
    : LItemStateAttachment(description, "enableWithMatch"),
      compares_text_(GetIntProperty(description, "propertyType") == int32_t(LKVXPropertyAttachment::Type::kText)),
      clear_when_disabled_(GetBooleanOption(description, "clearWhenDisabled", false)) {}

bool LItemEnablerAttachment::Matches() const {
  if (compares_text_) {
    const Value& wanted = GetCompareValue();
    // With no compare value the wanted text is empty, which a missing property matches as well.
    return GetTextProperty() == (wanted.IsVoid() ? ZString() : ValueToZString(wanted)).ToNativeString();
  }
  const Value property = GetProperty();
  // Against a truth value any compare number but 0 counts as true, so true matches 5 as well as 1.
  if (property.GetType() == ValueType::kBool) return property.GetBool() == (GetCompareNumber() != 0);
  return AsInteger(property) == GetCompareNumber();
}

void LItemEnablerAttachment::SetState(bool on) {
  GetItem().Enable(on);
  if (clear_when_disabled_) GetItem().SetKnown(on);
}
