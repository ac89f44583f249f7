#include "host/window/items/item_kinds.h"

#include <cstring>

#include "host/window/dialog.h"
#include "host/window/items/user_item.h"

namespace window {
namespace {

struct Kind {
  const char* type;
  Item* (*make)(const ItemSeed&);
};

constexpr Kind kKinds[] = {
    {kKVXTextStaticType, MakeLabel},
    {kKVXTextStaticMultiLineType, MakeLabel},
    {kKVXPictureStaticType, MakePicture},
    {kKVXFrameType, MakeFrame},
    {kKVXProgressBarType, MakeProgressBar},
    {kKVXItemGroupType, MakeGroup},
    {kKVXTextPushButtonType, MakeTextButton},
    {kKVXTextCheckBoxType, MakeTextButton},
    {kKVXTextRadioButtonType, MakeTextButton},
    {kKVXPicturePushButtonType, MakePictureButton},
    {kKVXPictureCheckBoxType, MakePictureButton},
    {kKVXPictureRadioButtonType, MakePictureButton},
    {kKVXPopupMenuType, MakeMenuButton},
    {kKVXPopupListType, MakePopup},
    {kKVXScrollingPopupListType, MakePopup},
    {kKVXListBoxType, MakeListBox},
    {kKVXHierarchyListBoxType, MakeListBox},
    {kKVXTextEditType, MakeEdit},
    {kKVXTextEditReadOnlyType, MakeEdit},
    {kKVXPasswordTextEditType, MakeEdit},
    {kKVXTextEditMultiLineType, MakeTextBox},
    {kKVXTextEditMultiLineReadOnlyType, MakeTextBox},
    {kKVXSpinEditType, MakeSpinEdit},
    {kKVXTextEditPopupType, MakeEditWithList},
    {kKVXTextEditScrollingPopupType, MakeEditWithList},
    {kKVXSpinEditPopupType, MakeEditWithList},
    {kKVXSpinEditScrollingPopupType, MakeEditWithList},
    {kKVXPopupControlType, MakeEditWithSlider},
    {kKVXPopupControlButtonType, MakeEditWithSlider},
    {kKVXPopupSpinEditControlType, MakeEditWithSlider},
    {kKVXUserType, MakeUserItem},
};

}  // namespace

Item* MakeItem(Dialog& dialog, int32_t id, const char* type, const QRect& bounds, uint32_t options) {
  for (const Kind& kind : kKinds) {
    if (std::strcmp(kind.type, type) != 0) continue;
    Item* item = kind.make({dialog, id, kind.type, options});
    item->Place(bounds);
    dialog.Add(*item);
    return item;
  }
  return nullptr;
}

}  // namespace window
