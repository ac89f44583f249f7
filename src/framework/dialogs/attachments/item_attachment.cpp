/*
 * Ties an attachment's life to its item and passes property changes on to it. A weak pointer tells
 * whether the item still exists, and a shared flag mutes the listener while the attachment itself
 * writes the property.
 */
#include "framework/dialogs/attachments/item_attachment.h"

#include "foundation/value_restorer.h"

LItemAttachment::~LItemAttachment() {
  if (!item_life_.expired()) item_->RemoveAttachment(this);
}

void LItemAttachment::AttachedTo(LKVXItem& item) {
  item_ = &item;
  item_life_ = item.WatchLife();
  // Start() needs the item set above. Listening begins after it, so what Start() writes isn't
  // heard here.
  Start();
  StartListening();
}

void LItemAttachment::ListenToMessage(MessageId message, void* parameter) {
  if (!*storing_ && !item_life_.expired()) LPropertyListener::ListenToMessage(message, parameter);
}

LKVXItem& LItemAttachment::GetItem() const { return *ThrowIfNull(item_life_.expired() ? nullptr : item_); }

std::optional<int32_t> LItemAttachment::AsInteger(const Value& value) {
  if (value.GetType() == ValueType::kLong) return value.GetLong();
  if (value.GetType() == ValueType::kBool) return value.GetBool();
  return {};
}

std::optional<int32_t> LItemAttachment::GetIntegerProperty() const {
  return AsInteger(GetScope().GetValue(GetKey(), 0));
}

std::optional<std::string> LItemAttachment::GetTextProperty() const {
  return ValueAsText(GetScope().GetValue(GetKey(), std::string()));
}

void LItemAttachment::StoreQuietly(const Value& value) {
  // A listener may destroy this attachment during SetValue, so the flag is held locally. It is
  // declared before the restorer, and so outlives it.
  const std::shared_ptr<bool> flag = storing_;
  const StValueRestorer storing(*flag, true);
  GetScope().SetValue(GetKey(), value);
}
