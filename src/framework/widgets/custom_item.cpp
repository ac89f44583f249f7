#include "framework/widgets/custom_item.h"

#include <algorithm>

#include "framework/dialogs/kvx_suites.h"

namespace Trellis {

BaseKVXItem::BaseKVXItem(KVXItemRef item) {
  if (item) Bind(item);
}

BaseKVXItem::~BaseKVXItem() {
  if (item_ && AreKVXSuitesAcquired()) KVXItems().Destroy(Unbind());
}

BaseKVXItem* BaseKVXItem::FromItem(KVXItemRef item) {
  if (KVXItems().GetProcs(item.GetHandle()).destroy != DestroyProc) return nullptr;
  return static_cast<BaseKVXItem*>(KVXItems().GetUserData(item.GetHandle()));
}

KVXItemRef BaseKVXItem::Create(KVXDialogRef dialog, const GRect& bounds, const char* type, int32_t id) {
  NanoTrellis::Require(!item_);
  const KVXItemRef item = dialog.CreateItem(id, type, bounds);
  if (!item) return {};
  Bind(item);
  const bool initialised = GuardProcedure([&] {
    Init();
    return true;
  });
  if (!initialised) KVXItems().Destroy(Unbind());
  return item_;
}

BaseKVXItem& BaseKVXItem::GiveToItem(std::unique_ptr<BaseKVXItem> object) {
  ThrowIfNull(object->item_);
  object->owned_by_item_ = true;
  return *object.release();
}

bool BaseKVXItem::Track(const KVXTracker& tracker) {
  return earlier_procs_.track ? earlier_procs_.track(item_, &tracker) : DefaultTrack(tracker);
}

void BaseKVXItem::Notify(const KVXNotifier& notifier) {
  earlier_procs_.notify ? earlier_procs_.notify(item_, &notifier) : DefaultNotify(notifier);
}

void BaseKVXItem::Bind(KVXItemRef item) {
  NanoTrellis::Require(!FromItem(item));
  item_ = item.GetHandle();
  earlier_procs_ = KVXItems().GetProcs(item_);
  KVXItems().SetUserData(item_, this);
  KVXItems().SetProcs(item_, {DrawProc, TrackProc, NotifyProc, DestroyProc, TextToNumberProc, NumberToTextProc});
}

KVXItemHandle BaseKVXItem::Unbind() {
  KVXItems().SetProcs(item_, earlier_procs_);
  KVXItems().SetUserData(item_, nullptr);
  return std::exchange(item_, nullptr);
}

void BaseKVXItem::DrawProc(KVXItemHandle item, KVXDrawerHandle handle) {
  GuardProcedure([&] {
    KVXDrawer drawer(handle);
    ThrowIfNull(FromItem(item))->Redraw(drawer);
  });
}

bool BaseKVXItem::TrackProc(KVXItemHandle item, const KVXTracker* tracker) {
  return GuardProcedure([&] { return ThrowIfNull(FromItem(item))->Track(*tracker); });
}

void BaseKVXItem::NotifyProc(KVXItemHandle item, const KVXNotifier* notifier) {
  GuardProcedure([&] {
    BaseKVXItem* self = ThrowIfNull(FromItem(item));
    const auto life = self->WatchLife();
    self->Notify(*notifier);
    if (life.expired() || !self->item_) return;
    if (const auto handler = self->handler_) handler(*notifier);  // a copy, since it may delete the object
  });
}

void BaseKVXItem::DestroyProc(KVXItemHandle item) {
  GuardProcedure([&] {
    BaseKVXItem* self = ThrowIfNull(FromItem(item));
    const auto earlier_destroy = self->earlier_procs_.destroy;
    self->Unbind();  // or the destructor would destroy the item a second time
    if (self->owned_by_item_) delete self;
    if (earlier_destroy) earlier_destroy(item);
  });
}

bool BaseKVXItem::TextToNumberProc(KVXItemHandle item, const char* text, double* number) {
  return GuardProcedure([&] {
    const std::optional<double> parsed = ThrowIfNull(FromItem(item))->TextToNumber(FromKVX(text));
    if (parsed) *number = *parsed;
    return parsed.has_value();
  });
}

bool BaseKVXItem::NumberToTextProc(KVXItemHandle item, double number, char* text, int32_t capacity) {
  return GuardProcedure([&] {
    const std::optional<std::string> written = ThrowIfNull(FromItem(item))->NumberToText(number);
    if (!written || std::cmp_greater_equal(written->size(), capacity)) return false;
    std::copy_n(written->c_str(), written->size() + 1, text);
    return true;
  });
}

}  // namespace Trellis

void OnNotify(KVXItemRef item, std::function<void(const KVXNotifier&)> handler) {
  Trellis::BaseKVXItem* object = Trellis::BaseKVXItem::FromItem(item);
  (object ? *object : AdoptCustomItem<Trellis::BaseKVXItem>(item)).SetNotifyHandler(std::move(handler));
}

void OnUserChange(KVXItemRef item, std::function<void()> handler) {
  OnNotify(item, [handler = std::move(handler)](const KVXNotifier& notifier) {
    if (notifier.kind == kKVXNotifyUserChanged) handler();
  });
}
