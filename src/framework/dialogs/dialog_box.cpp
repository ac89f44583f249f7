#include "framework/dialogs/dialog_box.h"

#include <algorithm>
#include <utility>

#include "framework/core/description_values.h"
#include "framework/dialogs/building/item_metrics.h"
#include "framework/dialogs/framework_constants.h"
#include "framework/dialogs/input_state.h"
#include "framework/dialogs/kvx_item.h"
#include "framework/dialogs/kvx_suites.h"

namespace {

constexpr MessageId kCloseMessage{4};

bool IsField(KVXItemRef item) {
  constexpr std::string_view kFields[] = {kKVXPopupSpinEditControlType,
                                          kKVXSpinEditType,
                                          kKVXSpinEditPopupType,
                                          kKVXSpinEditScrollingPopupType,
                                          kKVXTextEditType,
                                          kKVXTextEditMultiLineType,
                                          kKVXTextEditPopupType,
                                          kKVXTextEditScrollingPopupType};
  return std::ranges::count(kFields, item.GetItemType()) > 0;
}

// Answers the procedure before it.
auto ExchangeNotifyProc(KVXItemRef item, decltype(KVXItemProcs::notify) notify) {
  KVXItemProcs procs = KVXItems().GetProcs(item.GetHandle());
  const auto before = std::exchange(procs.notify, notify);
  KVXItems().SetProcs(item.GetHandle(), procs);
  return before;
}

}  // namespace

void LDialogOptionWatcher::Start(LDialogBox& dialog) {
  reset_title_ = ZString::FromKey("$$$/DialogBox/Reset=Reset");
  if (!dialog.GetResetTitle(reset_title_)) return;
  dialog_ = &dialog;
  cancel_title_ = dialog.FindItemByID(dialog.GetCancelButton()).GetText();
  StartRepeating();
}

void LDialogOptionWatcher::SpendTime() {
  if ((IsAltKeyDown() && dialog_->IsActive()) == alt_is_down_) return;
  alt_is_down_ = !alt_is_down_;
  dialog_->FindItemByID(dialog_->GetCancelButton()).SetText(alt_is_down_ ? reset_title_ : cancel_title_);
}

LDialogBox::LDialogBox(const ValueDictionary& description)
    : LKVXWindow(description),
      default_button_(GetIntProperty(description, "defaultButtonID", 1)),
      cancel_button_(GetIntProperty(description, "cancelButtonID", 2)) {}

void LDialogBox::MetricDefaults(Trellis::MetricAdjustor& metrics, ValueDictionary&) {
  metrics.margin = metrics.margin.value_or(dialog_DefaultMargin);
  metrics.spacing = metrics.spacing.value_or(10);
  SetDefaultItemFont(kKVXDialogFont);
}

void LDialogBox::FinishCreate() {
  SetDefaultButton(default_button_);
  SetCancelButton(cancel_button_);
  ActivateFirstField();
  watcher_.Start(*this);
}

void LDialogBox::ListenToMessage(MessageId message, void*) {
  if (message == kCloseMessage) return CloseRequested();
  if (message == msg_OK || message == msg_Cancel) EndModal(message.GetCode());
}

void LDialogBox::SetDefaultButton(int32_t id) {
  default_button_ = id;
  if (LKVXItem* button = FindItemObjectByID(id)) {
    button->AddListener(this);
    SetDefaultItem(id);
  }
}

void LDialogBox::SetCancelButton(int32_t id) {
  const KVXItemRef former = FindItemByID(GetCancelItem());
  if (former && KVXItems().GetProcs(former.GetHandle()).notify == CancelProc) ExchangeNotifyProc(former, usual_notify_);
  cancel_button_ = id;
  if (LKVXItem* button = FindItemObjectByID(id)) {
    button->AddListener(this);
    SetCancelItem(id);
    usual_notify_ = ExchangeNotifyProc(Item(id), CancelProc);
  }
}

// Without Alt the button broadcasts like any other, or the message of an item that was used before would stand as the
// dialog's answer.
void LDialogBox::CancelProc(KVXItemHandle item, const KVXNotifier* notifier) {
  GuardProcedure([&] {
    auto* dialog = dynamic_cast<LDialogBox*>(FromDialog(KVXItemRef(item).GetDialog()));
    if (!dialog || notifier->kind != kKVXNotifyUserChanged) return;
    if (dialog->watcher_.IsWatching() && IsAltKeyDown()) return dialog->Reset();
    dialog->usual_notify_(item, notifier);
  });
}

void LDialogBox::ActivateFirstField() {
  for (KVXItemRef item : GetItems()) {
    if (!IsField(item) || !item.IsVisible() || !item.IsEnabled()) continue;
    item.Activate();
    item.SelectAll();
    return;
  }
}
