/*
 * Lists the attachment classes that a layout can name and makes one from its description. A caller
 * looks the name up in the table and calls its function, which builds the attachment and hangs it
 * on the item of the build context.
 */
#include "framework/dialogs/attachment_classes.h"

#include "framework/dialogs/build_context.h"
#include "framework/dialogs/property_attachments.h"
#include "framework/dialogs/state_attachments.h"
#include "framework/dialogs/url_history_attachment.h"

namespace {

template <class Kind>
LItemAttachment* Create(const ValueDictionary& description) {
  auto attachment = std::make_unique<Kind>(description);
  if (LKVXItem* item = GetBuildContext().attachable) {
    // With no attachable item the attachment is made all the same, but stays unattached and
    // belongs to the caller.
    item->AddAttachment(attachment.get(), nullptr, GetBoolean(description, "hostOwned", true));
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
