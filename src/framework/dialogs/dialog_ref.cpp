#include "framework/dialogs/dialog_ref.h"

#include "foundation/regions/rect_fitting.h"
#include "foundation/text/text_editing.h"
#include "framework/dialogs/kvx_suites.h"
#include "framework/dialogs/pictures/picture_notes.h"

KVXItemRef KVXDialogRef::CreateItem(int32_t id, const char* type, const GRect& bounds, uint32_t options) const {
  KVXItemHandle item = KVXItems().Create(dialog_, id, type, ToKVX(bounds), options);
  ForgetPictureNotes(item);
  return item;
}

KVXItemRef KVXDialogRef::FindItemByID(int32_t id) const { return KVXDialogs().FindItem(dialog_, id); }

KVXItemRef KVXDialogRef::GetItemAtPoint(GPoint point) const {
  for (KVXItemRef item : GetItems()) {
    if (ContainsWithEdges(item.GetBoundsRect(), point)) return item;
  }
  return {};
}

std::vector<KVXItemRef> KVXDialogRef::GetItems() const {
  std::vector<KVXItemRef> items;
  for (KVXItemHandle item = nullptr; (item = KVXDialogs().NextItem(dialog_, item));) items.push_back(item);
  return items;
}

void KVXDialogRef::SetDefaultItem(int32_t id) const { KVXDialogs().SetDefaultItem(dialog_, id); }
int32_t KVXDialogRef::GetDefaultItem() const { return KVXDialogs().GetDefaultItem(dialog_); }
void KVXDialogRef::SetCancelItem(int32_t id) const { KVXDialogs().SetCancelItem(dialog_, id); }
int32_t KVXDialogRef::GetCancelItem() const { return KVXDialogs().GetCancelItem(dialog_); }

void KVXDialogRef::Show(bool visible) const { KVXDialogs().Show(dialog_, visible); }
bool KVXDialogRef::IsActive() const { return KVXDialogs().IsActive(dialog_); }
int32_t KVXDialogRef::RunModal() const { return KVXDialogs().RunModal(dialog_); }
void KVXDialogRef::EndModal(int32_t result) const { KVXDialogs().EndModal(dialog_, result); }
void KVXDialogRef::Update() const { KVXDialogs().Update(dialog_); }

void KVXDialogRef::SetTitle(const KVXText& title) const {
  KVXDialogs().SetTitle(dialog_, KVXText(StripMnemonics(NanoTrellis::UTF8ToUTF16(title.UTF8()))).c_str());
}

GRect KVXDialogRef::GetBoundsRect() const { return FromKVX(KVXDialogs().GetBounds(dialog_)); }
void KVXDialogRef::SetBoundsRect(const GRect& bounds) const { KVXDialogs().SetBounds(dialog_, ToKVX(bounds)); }
void KVXDialogRef::SetMinSize(int32_t width, int32_t height) const { KVXDialogs().SetMinSize(dialog_, width, height); }
