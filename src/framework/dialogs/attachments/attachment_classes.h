#pragma once

#include <span>

#include "framework/dialogs/attachments/item_attachment.h"

// An attachment by the name that layouts know it under.
struct AttachmentClass {
  const char* name;
  // Makes one from a layout's node and adds it to the item of the build context, which owns it unless "hostOwned" is
  // false. One that no item owns, also for want of an item, is the caller's to delete.
  LItemAttachment* (*create)(const ValueDictionary& description);
};

std::span<const AttachmentClass> GetAttachmentClasses();
