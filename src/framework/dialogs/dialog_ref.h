#pragma once

#include <vector>

#include "api/kvx_dialog.h"
#include "framework/dialogs/item_ref.h"

// A dialog of the dialog manager. Like a pointer it is cheap to copy, owns nothing and is good until the dialog is
// destroyed; a null one does nothing and answers zero.
class KVXDialogRef {
 public:
  KVXDialogRef() = default;
  KVXDialogRef(KVXDialogHandle dialog) : dialog_(dialog) {}

  explicit operator bool() const { return dialog_ != nullptr; }
  KVXDialogHandle GetHandle() const { return dialog_; }
  friend bool operator==(const KVXDialogRef&, const KVXDialogRef&) = default;

  // Items. Their order is that of their making, and also that of stacking and of the Tab key.
  KVXItemRef CreateItem(int32_t id, const char* type, const GRect& bounds, uint32_t options = 0) const;  // or null
  KVXItemRef FindItemByID(int32_t id) const;                                                             // or null
  KVXItemRef Item(int32_t id) const { return ThrowIfNull(FindItemByID(id)); }
  KVXItemRef GetItemAtPoint(GPoint point) const;  // the first whose bounds hold it, edges included; or null
  std::vector<KVXItemRef> GetItems() const;
  void SetDefaultItem(int32_t id) const;  // Return presses it; 0 is none
  int32_t GetDefaultItem() const;
  void SetCancelItem(int32_t id) const;  // Escape and the close box press it
  int32_t GetCancelItem() const;

  // Running
  void Show(bool visible = true) const;
  bool IsActive() const;                      // shown, and under no other dialog
  int32_t RunModal() const;                   // shows it and answers what EndModal was given; it stays on the screen
  void EndModal(int32_t result) const;        // takes effect when the current procedure is over
  void Update() const;                        // draws all that is invalid now
  void SetTitle(const KVXText& title) const;  // without the marks of shortcuts

  // Place. The bounds are the inside of the window on the screen; a desktop may refuse to move it.
  GRect GetBoundsRect() const;
  void SetBoundsRect(const GRect& bounds) const;
  GRect GetLocalRect() const { return ScreenToLocal(GetBoundsRect()); }
  void MoveTo(GPoint top_left) const { SetBoundsRect(GetLocalRect().MovedBy(top_left)); }
  void SetMinSize(int32_t width, int32_t height) const;
  GPoint LocalToScreen(GPoint point) const { return point + GetBoundsRect().Origin(); }
  GPoint ScreenToLocal(GPoint point) const { return point - GetBoundsRect().Origin(); }
  GRect LocalToScreen(const GRect& rect) const { return rect.MovedBy(LocalToScreen(GPoint{})); }
  GRect ScreenToLocal(const GRect& rect) const { return rect.MovedBy(ScreenToLocal(GPoint{})); }

 protected:
  KVXDialogHandle dialog_ = nullptr;
};
