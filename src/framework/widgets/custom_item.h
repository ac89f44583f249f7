#pragma once

#include <functional>
#include <memory>
#include <utility>

#include "framework/dialogs/dialog_ref.h"
#include "framework/dialogs/procedure_guard.h"
#include "framework/widgets/drawer.h"

namespace Trellis {

// An item with a behaviour of its own. It is a KVXItemRef, and what a subclass doesn't override is left to the dialog
// manager. Failures of its virtual functions are shown to the user; they never reach the manager.
//
// Either may end first. Deleting the object destroys the item. When the item goes with its dialog, an object made by
// AdoptCustomItem is deleted, and any other (a member, a unique_ptr) stays with its owner as a null item.
class BaseKVXItem : public KVXItemRef {
 public:
  // Binds it to an item that exists; the owner calls Init() next, or lets AdoptCustomItem do both.
  explicit BaseKVXItem(KVXItemRef item = {});
  virtual ~BaseKVXItem();
  BaseKVXItem(const BaseKVXItem&) = delete;
  BaseKVXItem& operator=(const BaseKVXItem&) = delete;

  // The object behind an item, or null.
  static BaseKVXItem* FromItem(KVXItemRef item);

  // Makes an item for an unbound object and calls Init(). When either fails the answer is null and it stays unbound.
  KVXItemRef Create(KVXDialogRef dialog, const GRect& bounds, const char* type = kKVXUserType, int32_t id = 0);
  virtual void Init() {}

  // From now on the item deletes the object, which was made with `new`.
  static BaseKVXItem& GiveToItem(std::unique_ptr<BaseKVXItem> object);

  // Called after Notify() with every notifier; replaces the handler before it.
  void SetNotifyHandler(std::function<void(const KVXNotifier&)> handler) { handler_ = std::move(handler); }

  // Expires with this object: look at it after telling anybody who may close the dialog.
  std::weak_ptr<const void> WatchLife() const { return lifetime_.Watch(); }

 protected:
  // Only user items are drawn by us.
  virtual void Draw(KVXDrawer& /*drawer*/) {}
  virtual void Redraw(KVXDrawer& drawer) { Draw(drawer); }  // to do something around every Draw
  // The actions of the item's mask. True: it was used; for a release on a user item that sends UserChanged.
  virtual bool Track(const KVXTracker& tracker);
  virtual void Notify(const KVXNotifier& notifier);
  // These serve number fields; nothing means "no number", and "the default text".
  virtual std::optional<double> TextToNumber(const std::string& text) { return DefaultTextToNumber(text); }
  virtual std::optional<std::string> NumberToText(double number) { return DefaultNumberToText(number); }

 private:
  static void DrawProc(KVXItemHandle item, KVXDrawerHandle drawer);
  static bool TrackProc(KVXItemHandle item, const KVXTracker* tracker);
  static void NotifyProc(KVXItemHandle item, const KVXNotifier* notifier);
  static void DestroyProc(KVXItemHandle item);
  static bool TextToNumberProc(KVXItemHandle item, const char* text, double* number);
  static bool NumberToTextProc(KVXItemHandle item, double number, char* text, int32_t capacity);

  void Bind(KVXItemRef item);
  KVXItemHandle Unbind();

  KVXItemProcs earlier_procs_{};  // an item from a layout has some, and goes on hearing through the defaults
  std::function<void(const KVXNotifier&)> handler_;
  bool owned_by_item_ = false;
  Lifetime lifetime_;
};

}  // namespace Trellis

// Makes an object that lives as long as its item, and calls its Init().
//
//   auto& tabs = AdoptCustomItem<KVXPageController>(dialog.Item(kTabs));
template <class Object, class... Arguments>
Object& AdoptCustomItem(Arguments&&... arguments) {
  auto& object = Trellis::BaseKVXItem::GiveToItem(std::make_unique<Object>(std::forward<Arguments>(arguments)...));
  object.Init();
  return static_cast<Object&>(object);
}

// Reactions to any item, after what it does by itself. An item has one: a later one replaces it. An item that is to get
// an object of its own must have it first.
//
//   OnUserChange(dialog.Item(kInterlaced), [this] { StoreInterlaced(); });
void OnNotify(KVXItemRef item, std::function<void(const KVXNotifier&)> handler);
void OnUserChange(KVXItemRef item, std::function<void()> handler);
