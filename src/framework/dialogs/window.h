#pragma once

#include <memory>

#include "framework/dialogs/dialog_base.h"
#include "framework/dialogs/kvx_item.h"

// What a layout says of a window. The dialog manager has a use for the title, the bounds and two positions.
struct WindowDescription {
  static constexpr int16_t kCenterMainScreen = 0x280A;
  static constexpr int16_t kAlertMainScreen = 0x300A;  // in the middle, a sixth of the free height from the top

  explicit WindowDescription(const ValueDictionary& description);

  // The bounds on a screen, by the position.
  GRect PlaceOn(const GRect& screen) const;

  ZString title;
  GRect bounds;
  int16_t position;
  uint32_t attributes;
  int16_t min_width, min_height, max_width, max_height, standard_width, standard_height;
  int32_t style, options;
};

// A dialog that a layout describes.
class LKVXWindow : public Trellis::BaseKVXDialog {
 public:
  LKVXWindow() = default;  // without a dialog
  // Makes the dialog, hidden; it becomes the one of the build context. A window that is described with no place at all
  // opens over the dialog before it.
  explicit LKVXWindow(const ValueDictionary& description);
  ~LKVXWindow() override;

  // Builds the named layout, whose first object is the window, and calls FinishCreate().
  static std::unique_ptr<LKVXWindow> CreateFromLayout(std::string_view layout_name, bool show);
  // Gives the dialog of the build context the title, size and place of a description.
  static void ApplyDescription(const ValueDictionary& description);

  virtual void FinishCreate() {}    // the window and all items of its layout exist
  virtual void CloseRequested() {}  // an item has sent the close command

  LKVXItem* FindItemObjectByID(int32_t id) const { return LKVXItem::ItemFromRef(FindItemByID(id)); }
  LKVXItem& GetItemByID(int32_t id) const { return *ThrowIfNull(FindItemObjectByID(id)); }
  GRect GetBounds() const { return GetBoundsRect(); }

 private:
  KVXDialogRef described_;  // still known when the manager has destroyed it
};
