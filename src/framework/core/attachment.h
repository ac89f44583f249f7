#pragma once

#include "framework/core/description_values.h"
#include "framework/core/message_id.h"

// The filter of an attachment that reacts to every message.
inline constexpr MessageId kAnyMessage{uint32_t(-2)};

// Adds behaviour to an `Owner` without a subclass of it. The owner keeps a list of attachments and offers each the
// messages that it has handled itself; it needs one operation, RemoveAttachment(TAttachment<Owner>*).
template <class Owner>
class TAttachment {
 public:
  explicit TAttachment(MessageId message = kAnyMessage, bool execute_host = true)
      : message_(message), execute_host_(execute_host) {}
  // Reads "message" and "executeHost".
  explicit TAttachment(const ValueDictionary& description)
      : TAttachment(GetAtomOrLong(description, "message", kAnyMessage),
                    GetBooleanOption(description, "executeHost", true)) {}

  virtual ~TAttachment() {
    try {
      if (owner_) owner_->RemoveAttachment(this);
    } catch (...) {  // a destructor has nobody to tell
    }
  }
  TAttachment(const TAttachment&) = delete;
  TAttachment& operator=(const TAttachment&) = delete;

  MessageId GetMessage() const { return message_; }
  void SetMessage(MessageId message) { message_ = message; }
  bool GetExecuteHost() const { return execute_host_; }
  void SetExecuteHost(bool execute_host) { execute_host_ = execute_host; }
  Owner* GetOwnerHost() const { return owner_; }  // null while nobody owns it
  void SetOwnerHost(Owner* owner) { owner_ = owner; }

  // Called after each insertion into a list, when the owner is set.
  virtual void AttachedTo(Owner&) {}

  // Reacts to a message that passes the filter and answers "execute host"; true for any other message.
  bool Execute(MessageId message, void* parameter) {
    if (message_ != kAnyMessage && message_ != message) return true;
    const bool answer = execute_host_;  // the reaction may destroy the attachment
    ExecuteSelf(message, parameter);
    return answer;
  }

 protected:
  virtual void ExecuteSelf(MessageId, void* /*parameter*/) {}

 private:
  Owner* owner_ = nullptr;
  MessageId message_;
  bool execute_host_;
};
