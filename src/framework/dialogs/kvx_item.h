#pragma once

#include <string>
#include <string_view>

#include "foundation/files/file_path.h"
#include "framework/core/listener.h"
#include "framework/dialogs/attachments/attachable.h"
#include "framework/dialogs/popup_list.h"
#include "framework/dialogs/procedure_guard.h"

// What an item offers its attachments, each time after its own handling.
inline constexpr MessageId kItemTrackMessage{4000};   // with the const KVXTracker*
inline constexpr MessageId kItemDrawMessage{4001};    // with the KVXDrawerHandle; user items only
inline constexpr MessageId kItemNotifyMessage{4002};  // with the const KVXNotifier*

// An item of a layout. It leaves drawing and tracking to the dialog manager, takes attachments, and broadcasts its
// message, with itself (an LKVXItem*) as parameter, when the user has changed it.
//
// It is made with `new` and deleted when the manager destroys its item; listeners and attachments may cause that.
// Deleting it earlier leaves the manager's item in place.
class LKVXItem : public KVXItemRef, public TAttachable<LKVXItem>, public SBroadcaster {
 public:
  static constexpr int32_t kNoCodePage = -1;

  LKVXItem();  // without an item
  LKVXItem(KVXDialogRef dialog, int32_t id, const char* type, const GRect& bounds);
  // Makes the item of a layout's node, in the dialog and the group of the build context. A failure leaves none behind.
  explicit LKVXItem(const ValueDictionary& description);
  ~LKVXItem() override;

  // The object behind an item, or null.
  static LKVXItem* ItemFromRef(KVXItemRef item);
  KVXItemRef GetItemRef() const { return item_; }

  MessageId GetMessage() const { return message_; }  // "cmd"; with 0 nothing is broadcast
  void SetMessage(MessageId message) { message_ = message; }
  const KVXNotifier& GetLastNotifier() const { return last_notifier_; }  // the cause of the broadcast under way

  // Expires with this object.
  std::weak_ptr<const void> WatchLife() const { return lifetime_.Watch(); }

  // Binds it as the keys "property", "enableWithProperty" and "visibleWithProperty" of a layout's node say.
  void AttachFromProperties(const ValueDictionary& description, std::string_view type);
  // The dialog manager has one kind of popup control, a slider.
  void SetPopupType(int32_t /*popup_type*/, int32_t /*extra*/) {}
  void QueueRolloverPicture(std::string_view name);  // loaded once the dialog is on the screen

  // Texts
  void SetText(const KVXText& text);
  void SetTextInCodePage(std::string_view text, int32_t code_page);
  int32_t GetTextCodePage() const { return text_code_page_; }  // of the text last set, until the user empties it
  std::u16string GetWideText() const { return GetText().ToStdWString(); }
  void SetTipText(const KVXText& tip) const { SetTipString(tip); }
  ZString GetTipText() const { return GetTipString(); }
  std::u16string GetTipWideText() const { return GetTipText().ToStdWString(); }
  void SetPathAsText(std::string_view path);
  void SetTextFromPath(const ZString& path) { SetPathAsText(path.ToNativeString()); }
  ZString GetPathFromText() const;   // absolute; empty for an empty text
  int32_t GetTextAsInteger() const;  // without its fraction; 0 when the text is no number
  double GetTextAsFloat() const;
  GPoint MeasureOwnText() const;  // the natural width and height of its type with its present text

  // Entries. Without a list, or without a chosen entry where one is read: NanoTrellis::NullPointerException.
  KVXEntryRef AppendEntry(const KVXText& text, int32_t id, int32_t value = 0) const;
  KVXEntryRef AppendSeparator() const { return AppendPopupSeparator(*this); }
  void AppendLayoutEntries(const ValueList& entries) const;
  void RemoveAllEntries() const { ClearListEntries(*this); }
  bool HasActiveEntry() const { return HasSelectedPopupEntry(*this); }
  int32_t GetActiveEntryValue() const { return GetSelectedPopupValue(*this); }
  ZString GetActiveEntryText() const;
  std::u16string GetSelectedEntryWideText() const { return GetActiveEntryText().ToStdWString(); }
  // Without a match the choice stays.
  void SelectEntryByValue(int32_t value) const { SelectPopupEntry(*this, value); }
  void SelectEntryByText(const KVXText& text) const;

 protected:
  virtual bool Track(const KVXTracker& tracker);
  virtual void Notify(const KVXNotifier& notifier);
  virtual void Draw(KVXDrawerHandle /*drawer*/) {}  // user items only

 private:
  static bool TrackProc(KVXItemHandle handle, const KVXTracker* tracker);
  static void NotifyProc(KVXItemHandle handle, const KVXNotifier* notifier);
  static void DrawProc(KVXItemHandle handle, KVXDrawerHandle drawer);
  static void DestroyProc(KVXItemHandle handle);

  template <class Handling>
  void HandleAndOffer(MessageId message, const void* parameter, Handling handling);

  void Bind(KVXItemRef item);
  KVXItemRef Unbind();
  void NoteTyping();

  MessageId message_;
  KVXNotifier last_notifier_{};
  int32_t text_code_page_ = kNoCodePage;
  Lifetime lifetime_;
};

// The natural width and height of a label with this text.
GPoint MeasureStaticText(const std::u16string& text);
