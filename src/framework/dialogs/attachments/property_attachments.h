#pragma once

#include "framework/dialogs/attachments/item_attachment.h"

// Keeps an item's value and a property equal, both ways. At the start the property wins; a missing one takes the
// item's value. A property of an unfit kind leaves the item as it is.
class LKVXPropertyAttachment : public LItemAttachment {
 public:
  enum class Type { kByItem, kInteger, kText, kBoolean, kPercentage /* only shown */, kFloat };

  explicit LKVXPropertyAttachment(Atom key, PropertyScope& scope = GetDefaultProperties())
      : LItemAttachment(key, scope) {}
  // The description may also have "wantsIntermediate" and "propertyType".
  explicit LKVXPropertyAttachment(const ValueDictionary& description);

  // Whether the property follows while the user is still typing or dragging.
  void SetWantsIntermediate(bool wanted) { wants_intermediate_ = wanted; }
  bool GetWantsIntermediate() const { return wants_intermediate_; }
  void SetPropertyType(Type type) { type_ = type; }
  Type GetPropertyType() const { return type_; }

  virtual void UpdateItemFromProperty();
  virtual void UpdatePropertyFromItem();
  void UpdatePropertyFromItemText();  // from what is typed so far

 protected:
  void Start() override;
  void PropertyChanged() override { UpdateItemFromProperty(); }
  void ExecuteSelf(MessageId message, void* parameter) override;

 private:
  bool IsChangeToStore(const KVXNotifier& notifier) const;
  bool IsEditToStore(const KVXTracker& tracker) const;

  bool wants_intermediate_ = false;
  Type type_ = Type::kByItem;
};

// A radio button that is on while the property equals its "activeValue", and stores that when it is chosen. The first
// button of a missing property sets it.
class LKVXRadioButtonPropertyAttachment : public LKVXPropertyAttachment {
 public:
  explicit LKVXRadioButtonPropertyAttachment(const ValueDictionary& description);

  void UpdateItemFromProperty() override;
  void UpdatePropertyFromItem() override;

 protected:
  void Start() override;

 private:
  Value active_value_;
};

// A popup whose chosen entry is the property: its ID, or its text with Type::kText. A property that no entry matches
// leaves the choice alone; a missing one starts at the entry "defaultValue", else at the first.
class LKVXPopupPropertyAttachment : public LKVXPropertyAttachment {
 public:
  explicit LKVXPopupPropertyAttachment(const ValueDictionary& description);

  void UpdateItemFromProperty() override;
  void UpdatePropertyFromItem() override;

 protected:
  void Start() override;

 private:
  int32_t default_id_;
};
