#pragma once

#include <memory>
#include <utility>

#include "foundation/null_check.h"
#include "framework/core/attachment.h"
#include "framework/core/live_array.h"

// The base of an `Owner` that takes attachments. They may come, go and destroy their owner while a message is offered.
// The owner's destructor calls RemoveAllAttachments().
template <class Owner>
class TAttachable {
 public:
  using Attachment = TAttachment<Owner>;

  // Makes an attachment that lives as long as the owner, and appends it.
  template <class Kind, class... Arguments>
  Kind& Attach(Arguments&&... arguments) {
    Kind* attachment = std::make_unique<Kind>(std::forward<Arguments>(arguments)...).release();
    AddAttachment(attachment);
    return *attachment;
  }

  // The attachment goes to the end when `before` is null or not listed. One that is owned was made with `new`.
  void AddAttachment(Attachment* attachment, const Attachment* before = nullptr, bool owns = true) {
    attachments_.Insert(attachments_.Find(before), ThrowIfNull(attachment));
    if (owns) attachment->SetOwnerHost(Self());
    attachment->AttachedTo(*Self());
  }

  // Doesn't delete it: an owned one is the caller's now.
  Attachment* RemoveAttachment(Attachment* attachment) {
    attachments_.Remove(ThrowIfNull(attachment));
    if (attachment->GetOwnerHost() == Self()) attachment->SetOwnerHost(nullptr);
    return attachment;
  }

  // Deletes the owned ones, the last first.
  void RemoveAllAttachments() {
    while (attachments_.Count() > 0) {
      Attachment* last = attachments_[attachments_.Count() - 1];
      const bool owned = last->GetOwnerHost() == Self();
      RemoveAttachment(last);
      if (owned) delete last;
    }
  }

  // Offers the message to every attachment; true when all of them answered true.
  bool ExecuteAttachments(MessageId message, void* parameter) {
    bool all_agree = true;
    for (typename TLiveArray<Attachment>::Walk walk(attachments_); Attachment* attachment = walk.Next();) {
      all_agree &= attachment->Execute(message, parameter);
    }
    return all_agree;
  }

  size_t CountAttachments() const { return attachments_.Count(); }

 protected:
  TAttachable() = default;
  ~TAttachable() = default;

 private:
  Owner* Self() { return static_cast<Owner*>(this); }

  TLiveArray<Attachment> attachments_;
};
