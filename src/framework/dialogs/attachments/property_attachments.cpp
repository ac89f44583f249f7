/*
 * Carries values between a dialog item and a property, converting them by the property type.
 * Start() settles the type and the first direction; after that, property changes go to the item,
 * and notifier or tracker messages from the item go to the property. The radio button and popup
 * classes replace the two update methods and prepare a missing property before they call the base
 * Start(). Storing comes last on each path, since a listener may destroy the attachment.
 */
#include "framework/dialogs/attachments/property_attachments.h"

#include "framework/core/texts/number_texts.h"

namespace {

using Type = LKVXPropertyAttachment::Type;

constexpr int kPercentDigits = 10;  // all that a 32-bit number has, and none of the noise of dividing it
constexpr uint32_t kUndoKey = 26;   // Ctrl+Z

bool IsEditPopup(const LKVXItem& item) {
  return item.IsType(kKVXTextEditPopupType) || item.IsType(kKVXTextEditScrollingPopupType);
}

bool HasSeveralLines(const LKVXItem& item) {
  return item.IsType(kKVXTextEditMultiLineType) || item.IsType(kKVXTextStaticMultiLineType);
}

// Chooses the type when the description leaves it open. Static text becomes a percentage and is
// thus never written back; an edit text is a number only in the numeric style; items not named
// here, such as a plain popup, count as integers.
Type TypeOfItem(const LKVXItem& item) {
  if (item.IsType(kKVXTextStaticType)) return Type::kPercentage;
  if (item.IsType(kKVXTextEditType) || IsEditPopup(item)) {
    return item.GetItemStyle() == kKVXNumericTextEditStyle ? Type::kInteger : Type::kText;
  }
  if (HasSeveralLines(item)) return Type::kText;
  if (item.IsType(kKVXTextCheckBoxType) || item.IsType(kKVXTextRadioButtonType)) return Type::kBoolean;
  return Type::kInteger;
}

}  // namespace

LKVXPropertyAttachment::LKVXPropertyAttachment(const ValueDictionary& description)
    : LItemAttachment(description),
      wants_intermediate_(GetBooleanOption(description, "wantsIntermediate", false)),
      type_(Type(GetIntProperty(description, "propertyType"))) {}

void LKVXPropertyAttachment::Start() {
  // The type must be settled first, because both update methods do nothing for kByItem.
  if (type_ == Type::kByItem) type_ = TypeOfItem(GetItem());
  GetScope().HasProperty(GetKey()) ? UpdateItemFromProperty() : UpdatePropertyFromItem();
}

void LKVXPropertyAttachment::UpdateItemFromProperty() {
  LKVXItem& item = GetItem();
  switch (type_) {
    case Type::kInteger:
      if (const auto number = GetIntegerProperty()) item.SetIntValue(*number);
      break;
    case Type::kText:
      if (const auto text = GetTextProperty()) item.SetText(*text);
      break;
    case Type::kBoolean:
      if (const auto number = AsInteger(GetProperty())) item.SetBooleanValue(*number != 0);
      break;
    case Type::kPercentage:
      // Dividing by 100.0 keeps the fraction: a property of 45 is formatted from 0.45, where whole
      // numbers would give 0.
      if (const auto number = GetIntegerProperty()) item.SetText(FormatPercent(*number / 100.0, kPercentDigits));
      break;
    case Type::kFloat:
      // A property that holds a whole number or a truth value is accepted too, so 3 sets the item
      // to 3.0.
      if (GetProperty().GetType() == ValueType::kDouble) {
        item.SetFloatValue(GetProperty().GetDouble());
      } else if (const auto number = GetIntegerProperty()) {
        item.SetFloatValue(*number);
      }
      break;
    case Type::kByItem:
      break;
  }
}

void LKVXPropertyAttachment::UpdatePropertyFromItem() {
  const LKVXItem& item = GetItem();
  switch (type_) {
    case Type::kInteger:
      return StoreQuietly(item.GetIntValue());
    case Type::kText:
      return StoreQuietly(item.GetText().GetUnicodeString());
    case Type::kBoolean:
      return StoreQuietly(item.GetBooleanValue());
    case Type::kFloat:
      return StoreQuietly(item.GetFloatValue());
    // A percentage is shown and never stored, so a missing property stays missing.
    case Type::kPercentage:
    case Type::kByItem:
      return;
  }
}

// Goes by the item's kind, not by the property type: plain edit texts, several-line texts and edit
// popups store their text, and the rest, such as a numeric edit text, store the text read as an
// integer.
void LKVXPropertyAttachment::UpdatePropertyFromItemText() {
  const LKVXItem& item = GetItem();
  const bool holds_text =
      (item.IsType(kKVXTextEditType) && item.GetItemStyle() == 0) || HasSeveralLines(item) || IsEditPopup(item);
  StoreQuietly(holds_text ? Value(item.GetText().GetUnicodeString()) : Value(item.GetTextAsInteger()));
}

// The parameter's type depends on the message, so the message is checked before the cast. A null
// parameter throws for these two messages and is ignored for others.
void LKVXPropertyAttachment::ExecuteSelf(MessageId message, void* parameter) {
  if (message == kItemNotifyMessage) {
    if (IsChangeToStore(*static_cast<const KVXNotifier*>(ThrowIfNull(parameter)))) UpdatePropertyFromItem();
  } else if (message == kItemTrackMessage) {
    if (IsEditToStore(*static_cast<const KVXTracker*>(ThrowIfNull(parameter)))) UpdatePropertyFromItemText();
  }
}

bool LKVXPropertyAttachment::IsChangeToStore(const KVXNotifier& notifier) const {
  // Intermediate changes depend on the flag alone; finished ones are stored for all but static
  // text, which the user can't edit.
  if (notifier.kind == kKVXNotifyIntermediateChanged) return wants_intermediate_;
  return (notifier.kind == kKVXNotifyUserChanged || notifier.kind == kKVXNotifyEntryTextChanged) &&
         !GetItem().IsType(kKVXTextStaticType);
}

// Keys that change a text without writing anything, for which a dialog manager need not send a notifier.
bool LKVXPropertyAttachment::IsEditToStore(const KVXTracker& tracker) const {
  const uint32_t key = tracker.character;
  return wants_intermediate_ && tracker.action == kKVXActionKey && GetItem().IsType(kKVXTextEditType) &&
         (key == 0 || key == kKVXKeyBackspace || key == kUndoKey || key == kKVXKeyDelete);
}

LKVXRadioButtonPropertyAttachment::LKVXRadioButtonPropertyAttachment(const ValueDictionary& description)
    : LKVXPropertyAttachment(description),
      active_value_(HasValue(description, "activeValue") ? description.Get("activeValue") : Value(0)) {}

void LKVXRadioButtonPropertyAttachment::Start() {
  // Must come before the base Start(), which then finds a property and sets the button from it.
  // With buttons for 0, 1 and 2 started in that order, the first stores 0 and turns on; the others
  // read 0 and stay off.
  GetScope().SetIfAbsent(GetKey(), active_value_);
  LKVXPropertyAttachment::Start();
}

void LKVXRadioButtonPropertyAttachment::UpdateItemFromProperty() {
  // Layouts have numbers alone, also for a property that is a truth value.
  const Value property = GetProperty();
  const auto number = AsInteger(property);
  // Numbers and truth values compare as integers, so true matches an active value of 1. Other
  // kinds, such as texts, must equal the active value as they are.
  GetItem().SetBooleanValue(number ? number == AsInteger(active_value_) : property == active_value_);
}

void LKVXRadioButtonPropertyAttachment::UpdatePropertyFromItem() {
  // A button that goes off stores nothing, or it would overwrite the value of the one just chosen.
  // The copy stays valid if a listener destroys this attachment during the call.
  if (GetItem().GetBooleanValue()) StoreQuietly(Value(active_value_));
}

LKVXPopupPropertyAttachment::LKVXPopupPropertyAttachment(const ValueDictionary& description)
    : LKVXPropertyAttachment(description), default_id_(GetIntProperty(description, "defaultValue")) {}

void LKVXPopupPropertyAttachment::Start() {
  if (!GetScope().HasProperty(GetKey()) && GetPropertyType() != Type::kText) {
    // The base Start() stores the item's choice when the property is missing, so the default entry
    // has to be selected before it. Text popups skip this, as the default is an ID.
    KVXItemList(GetItem()).FindByID(default_id_).Select();
  }
  LKVXPropertyAttachment::Start();
}

void LKVXPopupPropertyAttachment::UpdateItemFromProperty() {
  if (GetPropertyType() == Type::kText) {
    if (const auto text = GetTextProperty()) GetItem().SelectEntryByText(*text);
  } else if (const auto id = GetIntegerProperty()) {
    KVXItemList(GetItem()).FindByID(*id).Select();
  }
}

void LKVXPopupPropertyAttachment::UpdatePropertyFromItem() {
  const KVXItemList list(GetItem());
  // With nothing chosen the first entry is tried. If there is still no choice, as in an empty
  // list, the property is left alone.
  if (!list.GetChosen()) list.At(0).Select();
  const KVXEntryRef chosen = list.GetChosen();
  if (!chosen) return;
  StoreQuietly(GetPropertyType() == Type::kText ? Value(chosen.GetText().GetUnicodeString()) : Value(chosen.GetID()));
}
