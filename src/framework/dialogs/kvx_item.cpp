/*
 * Ties the dialog manager's item handles to LKVXItem objects. Bind enters the object in a map
 * under its handle and installs the static procedures, which look the object up there, run its
 * virtual handling and then offer the event to its attachments. Tracking and notifying fall back
 * to the manager's default when a handle has no object. When the manager destroys an item,
 * DestroyProc deletes the object, whose destructor takes it out of the map.
 */
#include "framework/dialogs/kvx_item.h"

#include <map>

#include "framework/dialogs/building/build_context.h"
#include "framework/dialogs/kvx_suites.h"
#include "framework/dialogs/pictures/rollover_picture_idler.h"

namespace {

// Items are found by handle, not through their user data, which a custom item on top of this one takes for itself.
std::map<KVXItemHandle, LKVXItem*>& LiveItems() {
  static std::map<KVXItemHandle, LKVXItem*> items;
  return items;
}

bool IsFinalChange(const KVXNotifier& notifier) {
  return notifier.kind == kKVXNotifyUserChanged || notifier.kind == kKVXNotifyEntryTextChanged ||
         notifier.kind == kKVXNotifyNumberOutOfBounds;
}

}  // namespace

LKVXItem::LKVXItem() { GetBuildContext().attachable = this; }

// Once the delegated constructor has finished, the object counts as constructed. If Bind throws,
// the destructor therefore runs and clears the map and the build context.
LKVXItem::LKVXItem(KVXDialogRef dialog, int32_t id, const char* type, const GRect& bounds) : LKVXItem() {
  Bind(dialog.CreateItem(id, type, bounds));
}

LKVXItem::~LKVXItem() {
  RemoveAllAttachments();
  SetRolloverPicNameIdler::Instance().RemoveItem(*this);
  // The context must not keep a pointer to a dead object, but an entry that a later item has made
  // is left alone.
  if (GetBuildContext().attachable == this) GetBuildContext().attachable = nullptr;
  // Comes last, because the steps above may still need the handle.
  Unbind();
}

LKVXItem* LKVXItem::ItemFromRef(KVXItemRef item) {
  const auto found = LiveItems().find(item.GetHandle());
  return found == LiveItems().end() ? nullptr : found->second;
}

void LKVXItem::QueueRolloverPicture(std::string_view name) { SetRolloverPicNameIdler::Instance().Add(*this, name); }

void LKVXItem::Bind(KVXItemRef item) {
  // A null handle throws here, before the map or the manager is touched.
  item_ = ThrowIfNull(item.GetHandle());
  LiveItems()[item_] = this;
  // The context's group is joined only when it belongs to the same dialog as this item.
  if (const KVXItemRef group = GetBuildContext().group; group && group.GetDialog() == GetDialog()) AddToGroup(group);
  KVXItems().SetProcs(item_, {DrawProc, TrackProc, NotifyProc, DestroyProc, nullptr, nullptr});
}

KVXItemRef LKVXItem::Unbind() {
  LiveItems().erase(item_);
  return std::exchange(item_, nullptr);
}

bool LKVXItem::Track(const KVXTracker& tracker) {
  // Looks at the text before the key takes effect, so typing into an empty field forgets the old
  // code page. Notify looks after the change and so catches a field that was just emptied.
  if (tracker.action == kKVXActionKey) NoteTyping();
  return DefaultTrack(tracker);
}

void LKVXItem::Notify(const KVXNotifier& notifier) {
  DefaultNotify(notifier);
  if (notifier.kind == kKVXNotifyIntermediateChanged) NoteTyping();
  if (message_ == MessageId() || !IsFinalChange(notifier)) return;
  // Stored before the broadcast, so that listeners can ask for the cause. Nothing may follow the
  // broadcast, since a listener may get this object deleted.
  last_notifier_ = notifier;
  BroadcastMessage(message_, this);
}

void LKVXItem::NoteTyping() {
  if (GetTextLength() == 0) text_code_page_ = kNoCodePage;
}

template <class Handling>
void LKVXItem::HandleAndOffer(MessageId message, const void* parameter, Handling handling) {
  // The handling may delete this object. The watch is a local, so it can still be asked
  // afterwards, and the attachments are reached only if the object is alive.
  const auto life = WatchLife();
  handling();
  if (!life.expired()) ExecuteAttachments(message, const_cast<void*>(parameter));
}

bool LKVXItem::TrackProc(KVXItemHandle handle, const KVXTracker* tracker) {
  return GuardProcedure([&] {
    LKVXItem* item = ItemFromRef(handle);
    if (!item) return KVXItemRef(handle).DefaultTrack(*tracker);
    // Kept outside the item, so the answer survives even if the item is deleted on the way.
    bool used = false;
    item->HandleAndOffer(kItemTrackMessage, tracker, [&] { used = item->Track(*tracker); });
    return used;
  });
}

void LKVXItem::NotifyProc(KVXItemHandle handle, const KVXNotifier* notifier) {
  GuardProcedure([&] {
    LKVXItem* item = ItemFromRef(handle);
    if (!item) return KVXItemRef(handle).DefaultNotify(*notifier);
    item->HandleAndOffer(kItemNotifyMessage, notifier, [&] { item->Notify(*notifier); });
  });
}

void LKVXItem::DrawProc(KVXItemHandle handle, KVXDrawerHandle drawer) {
  GuardProcedure([&] {
    if (LKVXItem* item = ItemFromRef(handle))
      item->HandleAndOffer(kItemDrawMessage, drawer, [&] { item->Draw(drawer); });
  });
}

void LKVXItem::DestroyProc(KVXItemHandle handle) {
  GuardProcedure([&] { delete ItemFromRef(handle); });
}
