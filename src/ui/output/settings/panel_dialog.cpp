/*
 * Shows one page of a dialog at a time and builds a page's items when it is first wanted. Buttons,
 * popup and keys all end in SelectPanel(), which keeps the visible items, the panel objects and
 * the popup in step. OK and Cancel go to every page, while updates go only to the initialised
 * ones.
 */
#include "ui/output/settings/panel_dialog.h"

#include <algorithm>

#include "foundation/text/char_classes.h"
#include "foundation/text/four_char_code.h"
#include "framework/core/properties/property_scope.h"
#include "framework/dialogs/building/dialog_builder.h"
#include "framework/dialogs/modal_dialog_handler.h"

namespace {

constexpr int32_t kPagePopup = FourCC("popu"), kPrevious = FourCC("prev"), kNext = FourCC("next");
constexpr int32_t kSuffixFrame = 23806;

bool IsCommandKey(char16_t character, const char* key) {
  // Only the first letter of the translated text counts, and it must be a capital, because
  // HandleKey() passes capitals.
  return ZString::FromKey(key).ToStdWString().starts_with(character);
}

}  // namespace

void DialogPanel::Show() {
  if (!initialised_) Initialize();
  // Set only after Initialize() returns, so an update that it sets off passes this page over.
  initialised_ = true;
  Activate();
  active_ = true;
}

void DialogPanel::Hide() {
  active_ = false;
  Deactivate();
}

PanelDialog::PanelDialog(const ValueDictionary& description, Atom recent_page_key)
    : LDialogBox(description), scope_(GetDefaultProperties()), recent_page_key_(recent_page_key) {}

void PanelDialog::AddPanel(Atom id, std::string layout_name, const char* title, std::unique_ptr<DialogPanel> panel) {
  pages_.push_back({id, std::move(layout_name), ZString::FromKey(title), std::move(panel)});
}

void PanelDialog::FinishCreate() {
  for (size_t index = 0; index < pages_.size(); ++index) {
    // The entry's value is the page's index, which ListenToMessage() hands to
    // SelectPanelByIndex().
    AppendPopupEntry(Item(kPagePopup), pages_[index].title, int32_t(index));
    if (pages_[index].ends_section) AppendPopupSeparator(Item(kPagePopup));
  }
  ListenToAllItems(*this, *this);
  LDialogBox::FinishCreate();
}

void PanelDialog::ListenToMessage(MessageId message, void* parameter) {
  if (message == msg_ControlClicked) {
    const LKVXItem& item = *static_cast<LKVXItem*>(parameter);
    if (item.GetID() == kNext) SelectNextPanel();
    if (item.GetID() == kPrevious) SelectPreviousPanel();
    if (item.GetID() == kPagePopup) SelectPanelByIndex(size_t(item.GetActiveEntryValue()));
  } else if (message == msg_OK) {
    // The pages are confirmed before the base class handles OK.
    ConfirmPanels();
  } else if (message == msg_Cancel) {
    for (Page& page : pages_) page.panel->Cancel();
  }
  LDialogBox::ListenToMessage(message, parameter);
}

bool PanelDialog::HandleKey(const KVXTracker& tracker) {
  if (tracker.action != kKVXActionKey || !(tracker.modifiers & kKVXModifierControl) || tracker.character > 0xFFFF)
    return false;
  const char16_t character = ToUpperChar(char16_t(tracker.character));
  const int digit = DigitValue(character);
  // Key 1 means index 0 and key 0 the tenth page, index 9. Other characters give a negative digit,
  // which is ruled out below before the index is used.
  const size_t index = digit == 0 ? 9 : size_t(digit - 1);
  if (IsCommandKey(character, "$$$/PanelDialog/CommandKey/PreviousPanel=P")) {
    SelectPreviousPanel();
  } else if (IsCommandKey(character, "$$$/PanelDialog/CommandKey/NextPanel=N")) {
    SelectNextPanel();
  } else if (digit >= 0 && index < CountPanels()) {
    SelectPanelByIndex(index);
  } else {
    return false;
  }
  return true;
}

void PanelDialog::SelectPanel(Atom id) {
  if (!id) id = pages_.at(0).id;
  if (id == current_page_) return;
  // An unknown ID fails here, before the preference or the visible page changes.
  const size_t index = GetIndex(id);
  GetGlobalProperties().SetString(recent_page_key_, id.GetText());
  if (current_page_) {
    ShowPanel(current_page_, false);
    pages_[GetIndex(current_page_)].panel->Hide();
  }
  // The items must be built before Show(), since Initialize() looks them up.
  ShowPanel(id, true);
  pages_[index].panel->Show();
  current_page_ = id;
  SelectPopupEntry(Item(kPagePopup), int32_t(index));
}

void PanelDialog::SelectPanelByIndex(size_t index) {
  NanoTrellis::Require(index < CountPanels());
  SelectPanel(pages_[index].id);
}

void PanelDialog::SelectPanelAhead(size_t count) {
  // Wraps around at both ends. With four pages, going back from the first adds 3: (0 + 3) % 4 is
  // the last.
  SelectPanelByIndex((GetIndex(current_page_) + count) % CountPanels());
}

void PanelDialog::ShowPanel(Atom id, bool show) {
  Page& page = pages_[GetIndex(id)];
  if (show && !page.group) BuildPage(page);
  page.group.Show(show);
}

// The frame is made anew each time, so that it stays the last item.
void PanelDialog::BuildPage(Page& page) {
  FindItemByID(kSuffixFrame).Destroy();
  // A page may be built long after the dialog was made, so the dialog's own scope is made the
  // default for its fields.
  const StDefaultPropertyScope bound_to(scope_);
  BuildLayoutInItemGroup(page.group, page.layout_name, *this);
  BuildLayout(GetSuffixLayoutName(), *this);
  // The items just built are new to the listener, so it is attached again.
  ListenToAllItems(*this, *this);
}

void PanelDialog::ResetPanels() {
  for (Page& page : pages_) {
    if (page.panel->IsInitialised()) page.panel->Update();
  }
}

void PanelDialog::ConfirmPanels() {
  for (Page& page : pages_) page.panel->OK();
}

size_t PanelDialog::GetIndex(Atom id) const {
  const auto found = std::ranges::find(pages_, id, &Page::id);
  NanoTrellis::Require(found != pages_.end());
  return size_t(found - pages_.begin());
}
