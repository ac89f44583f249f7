/*
 * Maps class names from layouts to functions that make the attachments. The table holds one
 * instance of the same template per class, so a new class needs a constructor taking a
 * description, and a row here.
 */
#include "framework/dialogs/attachments/attachment_classes.h"

#include "framework/dialogs/attachments/property_attachments.h"
#include "framework/dialogs/attachments/state_attachments.h"
#include "framework/dialogs/attachments/url_history_attachment.h"
#include "framework/dialogs/building/build_context.h"

namespace {

template <class Kind>
LItemAttachment* Create(const ValueDictionary& description) {
  // The unique_ptr keeps hold until attaching is done. If Start() throws inside AddAttachment, the
  // attachment is deleted and its destructor takes it off the item again.
  auto attachment = std::make_unique<Kind>(description);
  if (LKVXItem* item = GetBuildContext().attachable) {
    item->AddAttachment(attachment.get(), nullptr, GetBooleanOption(description, "hostOwned", true));
  }
  return attachment.release();
}

constexpr AttachmentClass kClasses[] = {
    {"LKVXPropertyAttachment", Create<LKVXPropertyAttachment>},
    {"LKVXRadioButtonPropertyAttachment", Create<LKVXRadioButtonPropertyAttachment>},
    {"LKVXPopupPropertyAttachment", Create<LKVXPopupPropertyAttachment>},
    {"LItemEnablerAttachment", Create<LItemEnablerAttachment>},
    {"LItemIsKnownAttachment", Create<LItemIsKnownAttachment>},
    {"LItemVisibilityAttachment", Create<LItemVisibilityAttachment>},
    {"LKVXItemURLHistoryAttachment", Create<LKVXItemURLHistoryAttachment>},
};

}  // namespace

std::span<const AttachmentClass> GetAttachmentClasses() { return kClasses; }
