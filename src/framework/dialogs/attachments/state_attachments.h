#pragma once

#include "framework/dialogs/attachments/item_attachment.h"

// The base of attachments that switch a state of their item: on while the property matches "propValue" (1 unless it is
// given), or, the other way round, while it doesn't.
class LItemStateAttachment : public LItemAttachment {
 protected:
  // `with_match_key` names the truth value that is false for "the other way round".
  LItemStateAttachment(const ValueDictionary& description, Atom with_match_key);

  virtual bool Matches() const;  // as whole numbers; a missing property is 0
  virtual void SetState(bool on) = 0;

  const Value& GetCompareValue() const { return compare_value_; }
  int32_t GetCompareNumber() const;

 private:
  void PropertyChanged() final;

  Value compare_value_;
  bool with_match_;
};

// Enables the item. Reads "enableWithMatch", "clearWhenDisabled" (a disabled item shows no value) and "propertyType"
// (2 compares texts). A missing property matches no number.
class LItemEnablerAttachment : public LItemStateAttachment {
 public:
  explicit LItemEnablerAttachment(const ValueDictionary& description);

 private:
  bool Matches() const override;
  void SetState(bool on) override;

  bool compares_text_;
  bool clear_when_disabled_;
};

// Lets the item show its value. Reads "knownWithMatch".
class LItemIsKnownAttachment : public LItemStateAttachment {
 public:
  explicit LItemIsKnownAttachment(const ValueDictionary& description)
      : LItemStateAttachment(description, "knownWithMatch") {}

 private:
  void SetState(bool on) override { GetItem().SetKnown(on); }
};

// Shows the item. Reads "showWithMatch".
class LItemVisibilityAttachment : public LItemStateAttachment {
 public:
  explicit LItemVisibilityAttachment(const ValueDictionary& description)
      : LItemStateAttachment(description, "showWithMatch") {}

 private:
  void SetState(bool on) override { GetItem().Show(on); }
};
