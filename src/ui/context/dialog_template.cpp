#include "ui/context/dialog_template.h"

#include <algorithm>
#include <string>

#include "platform/lookup.h"

namespace {

const char* GetItemType(ItemKind kind) {
  using enum ItemKind;
  constexpr std::pair<ItemKind, const char*> kTypes[] = {
      {kLabel, kKVXTextStaticType},
      {kRightLabel, kKVXTextStaticType},
      {kCenteredLabel, kKVXTextStaticType},
      {kText, kKVXTextStaticMultiLineType},
      {kButton, kKVXTextPushButtonType},
      {kCheck, kKVXTextCheckBoxType},
      {kRadio, kKVXTextRadioButtonType},
      {kIcon, kKVXPicturePushButtonType},
      {kToggle, kKVXPictureCheckBoxType},
      {kTool, kKVXPictureRadioButtonType},
      {kPicture, kKVXPictureStaticType},
      {kMenu, kKVXPopupMenuType},
      {kPopup, kKVXPopupListType},
      {kEdit, kKVXTextEditType},
      {kCombo, kKVXTextEditPopupType},
      {kSpinCombo, kKVXSpinEditPopupType},
      {kSlide, kKVXPopupControlType},
      {kProgress, kKVXProgressBarType},
      {kFrame, kKVXFrameType},
  };
  return platform::LookUp(kTypes, kind, kKVXUserType);
}

ZString Translate(const DialogTemplate& layout, const std::string& name, const char* english) {
  return ZString::FromKey("$$$/Dialogs/" + std::to_string(layout.number) + '/' + name + '=' + english);
}

void MakeItem(KVXDialogRef dialog, const DialogTemplate& layout, const TemplateItem& entry) {
  const GRect bounds = GRect::FromSize(entry.width, entry.height).MovedBy({entry.x, entry.y});
  const KVXItemRef item = ThrowIfNull(dialog.CreateItem(entry.id, GetItemType(entry.kind), bounds));
  if (entry.text) item.SetText(Translate(layout, std::to_string(entry.id), entry.text));
  if (entry.kind == ItemKind::kRightLabel) item.SetJustify(kKVXRightJustify);
  if (entry.kind == ItemKind::kCenteredLabel) item.SetJustify(kKVXCenterJustify);
  if (bounds.IsEmpty()) item.Hide();
}

}  // namespace

GRect FollowResize(const GRect& bounds, Anchor anchor, GPoint growth) {
  using enum Anchor;
  const bool moves_right = anchor == kRight || anchor == kDownAndRight;
  const bool moves_down = anchor == kDown || anchor == kDownAndWider || anchor == kDownAndRight;
  GRect result = bounds.MovedBy({moves_right ? growth.x : 0, moves_down ? growth.y : 0});
  if (anchor == kWider || anchor == kWiderAndTaller || anchor == kDownAndWider) result.right += growth.x;
  if (anchor == kWiderAndTaller) result.bottom += growth.y;
  return result;
}

int32_t TemplateDialog::RunTemplate() {
  const bool resizable = std::ranges::any_of(
      template_.sections, [](const TemplateSection& section) { return section.anchor != Anchor::kStays; });
  return Modal({Translate(template_, "Title", template_.title), template_.width, template_.height, resizable});
}

void TemplateDialog::Initialize() {
  for (const TemplateSection& section : template_.sections)
    for (const TemplateItem& entry : section.items) MakeItem(*this, template_, entry);
  SetDefaultItem(kDefaultItem);
  SetCancelItem(FindItemByID(kCancelItem).IsType(kKVXTextPushButtonType) ? kCancelItem : kDefaultItem);
  SetMinSize(template_.width, template_.height);
  laid_out_size_ = {template_.width, template_.height};
}

void TemplateDialog::LayoutAfterResize() {
  // On a screen that is too small the window cuts the items off; they don't shrink.
  const GRect window = GetBoundsRect();
  const GPoint size = GPoint{window.Width(), window.Height()}.Max({template_.width, template_.height});
  const GPoint growth = size - std::exchange(laid_out_size_, size);
  if (growth == GPoint{}) return;
  for (const TemplateSection& section : template_.sections) {
    for (const TemplateItem& entry : section.items) {
      const KVXItemRef item = FindItemByID(entry.id);
      item.SetBoundsRect(FollowResize(item.GetBoundsRect(), section.anchor, growth));
    }
  }
}
