#pragma once

#include <optional>

#include "framework/core/properties/property_listener.h"
#include "framework/dialogs/kvx_item.h"

// The base of attachments that tie an item to one property. Whether the item owns it or not, either may go first.
class LItemAttachment : public TAttachment<LKVXItem>, public LPropertyListener {
 public:
  LItemAttachment(Atom key, PropertyScope& scope) : LPropertyListener(key, scope) {}
  // Reads "message", "executeHost", "property" and "propertyScope".
  explicit LItemAttachment(const ValueDictionary& description)
      : TAttachment(description), LPropertyListener(description) {}
  LItemAttachment(const ValueDictionary& description, Atom key, PropertyScope& scope)
      : TAttachment(description), LPropertyListener(key, scope) {}
  ~LItemAttachment() override;

  void AttachedTo(LKVXItem& item) final;
  void ListenToMessage(MessageId message, void* parameter) override;

 protected:
  // Brings item and property into step; the attachment listens from then on.
  virtual void Start() { PropertyChanged(); }

  LKVXItem& GetItem() const;  // NanoTrellis::NullPointerException while it has none

  Value GetProperty() const { return GetScope().GetValue(GetKey()); }
  // A whole number, or a truth value as 0 or 1; nothing for other kinds.
  static std::optional<int32_t> AsInteger(const Value& value);
  // The same of the property, where a missing one counts as 0, or as the empty text.
  std::optional<int32_t> GetIntegerProperty() const;
  std::optional<std::string> GetTextProperty() const;

  // Doesn't come back as a change. Whoever hears of it may close the dialog, so let it be the last step.
  void StoreQuietly(const Value& value);

 private:
  LKVXItem* item_ = nullptr;
  std::weak_ptr<const void> item_life_;
  std::shared_ptr<bool> storing_ = std::make_shared<bool>(false);  // shared with the call, which may outlast us
};
