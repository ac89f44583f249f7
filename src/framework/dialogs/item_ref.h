#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <string_view>

#include "api/basic_suite.h"
#include "api/kvx_item.h"
#include "framework/dialogs/kvx_values.h"

class KVXDialogRef;
class KVXIcon;

// An item of a dialog. Like a pointer it is cheap to copy, owns nothing and is good until the item is destroyed; a null
// one does nothing and answers zero. Setters never notify, except that the bounds send BoundsChanged. Entries of popups
// and lists are in popup_list.h.
class KVXItemRef {
 public:
  KVXItemRef() = default;
  KVXItemRef(KVXItemHandle item) : item_(item) {}

  explicit operator bool() const { return item_ != nullptr; }
  KVXItemHandle GetHandle() const { return item_; }
  friend bool operator==(const KVXItemRef&, const KVXItemRef&) = default;

  // What it is
  int32_t GetID() const;
  std::string GetItemType() const;  // kKVX…Type
  bool IsType(std::string_view type) const { return GetItemType() == type; }
  KVXDialogRef GetDialog() const;
  KVXListHandle GetList() const;
  KVXItemRef GetChildItem(int32_t /*id*/) const { return {}; }  // a compound item acts as one
  VDPluginReference GetPluginRef() const;
  void AddToGroup(KVXItemRef group) const;
  void Destroy() const;

  // State
  void Show(bool visible = true) const;
  void Hide() const { Show(false); }
  bool IsVisible() const;
  void Enable(bool enabled = true) const;
  void Disable() const { Enable(false); }
  bool IsEnabled() const;
  void Activate(bool active = true) const;  // the keyboard's focus
  void Deactivate() const { Activate(false); }
  bool IsActive() const;
  void SetKnown(bool known = true) const;  // an unknown item is blank or half checked, until it gets a value
  void SetUnknown() const { SetKnown(false); }
  bool IsKnown() const;
  void SetItemStyle(uint32_t style) const;
  uint32_t GetItemStyle() const;
  void SetHighlight(bool pressed_look) const;

  // Place. Bounds and "global" points are in the dialog's coordinates.
  void SetBoundsRect(const GRect& bounds) const;
  GRect GetBoundsRect() const;
  void SetLocalRect(const GRect& rect) const;  // what is this rectangle of the item now becomes all of it
  GRect GetLocalRect() const;
  void Move(int32_t left, int32_t top) const;
  void MoveBy(int32_t dx, int32_t dy) const;
  void Size(int32_t width, int32_t height) const;
  void ResizeBy(int32_t dw, int32_t dh) const;
  void SetMagnification(double magnification) const;
  GPoint PointToItem(GPoint point, KVXItemRef other) const;  // from its coordinates to the other's
  GRect RectToItem(const GRect& rect, KVXItemRef other) const;
  GPoint PointToGlobal(GPoint point) const { return PointToItem(point, {}); }
  GPoint PointFromGlobal(GPoint point) const { return KVXItemRef().PointToItem(point, *this); }
  GRect RectToGlobal(const GRect& rect) const { return RectToItem(rect, {}); }
  GRect RectFromGlobal(const GRect& rect) const { return KVXItemRef().RectToItem(rect, *this); }

  // Drawing
  void Invalidate() const;
  void InvalidateRect(const GRect& part) const;
  void Update() const;  // draws what is invalid now

  // Texts. Lengths and selections count bytes of UTF-8.
  void SetText(const KVXText& text) const;
  ZString GetText() const { return ZString::FromNativeBytes(GetNativeText()); }
  std::string GetNativeText() const;
  int32_t GetTextLength() const { return int32_t(GetNativeText().size()); }
  void SetTipString(const KVXText& tip) const;
  ZString GetTipString() const;
  int32_t GetTipStringLength() const { return int32_t(GetTipString().ToNativeString().size()); }
  void HideToolTip() const;
  void SetAccessibleName(const KVXText& name) const;  // every user item needs one
  void SetFont(int32_t font) const;
  int32_t GetFont() const;
  void SetJustify(int32_t justify) const;
  int32_t GetJustify() const;
  void SetMaxTextLength(int32_t length) const;
  int32_t GetMaxTextLength() const;
  struct TextRange {
    int32_t start = 0;
    int32_t end = 0;
  };
  void SetSelectionRange(int32_t start, int32_t end) const;
  TextRange GetSelectionRange() const;
  void SelectAll() const { SetSelectionRange(0, -1); }

  // One value in three forms
  void SetBooleanValue(bool value) const { SetIntValue(value); }
  bool GetBooleanValue() const { return GetIntValue() != 0; }
  void SetIntValue(int32_t value) const;
  int32_t GetIntValue() const;
  void SetFloatValue(double value) const;
  double GetFloatValue() const;

  // How numbers are shown and typed. Each setter changes its own part of the format.
  void SetNumberFormat(const KVXNumberFormat& format) const;
  KVXNumberFormat GetNumberFormat() const;
  void SetRange(double minimum, double maximum) const;
  void SetMinIntValue(int32_t minimum) const { SetMinFloatValue(minimum); }
  int32_t GetMinIntValue() const;
  void SetMaxIntValue(int32_t maximum) const { SetMaxFloatValue(maximum); }
  int32_t GetMaxIntValue() const;
  void SetMinFloatValue(double minimum) const { SetFormatField(&KVXNumberFormat::minimum, minimum); }
  void SetMaxFloatValue(double maximum) const { SetFormatField(&KVXNumberFormat::maximum, maximum); }
  void SetSmallIncrement(double step) const { SetFormatField(&KVXNumberFormat::small_step, step); }
  void SetLargeIncrement(double step) const { SetFormatField(&KVXNumberFormat::large_step, step); }
  void SetPrecision(int32_t decimals) const { SetFormatField(&KVXNumberFormat::decimals, decimals); }
  int32_t GetPrecision() const { return GetNumberFormat().decimals; }
  void SetUnits(int32_t units) const { SetFormatField(&KVXNumberFormat::units, units); }
  int32_t GetUnits() const { return GetNumberFormat().units; }
  void SetShowUnits(bool shown) const { SetFormatField(&KVXNumberFormat::show_units, shown); }
  bool GetShowUnits() const { return GetNumberFormat().show_units; }
  void SetAllowUnits(bool allowed) const { SetFormatField(&KVXNumberFormat::allow_units, allowed); }
  bool GetAllowUnits() const { return GetNumberFormat().allow_units; }
  void SetAllowMath(bool allowed) const { SetFormatField(&KVXNumberFormat::allow_math, allowed); }
  bool GetAllowMath() const { return GetNumberFormat().allow_math; }

  // Pictures: as icons, by their names (interface_images.h) or by their IDs (picture_ids.h), where 0 is none.
  void SetPicture(const KVXIcon& icon) const { SetIcon(kKVXIconNormal, icon); }
  void SetSelectedPicture(const KVXIcon& icon) const { SetIcon(kKVXIconSelected, icon); }
  void SetDisabledPicture(const KVXIcon& icon) const { SetIcon(kKVXIconDisabled, icon); }
  void SetRolloverPicture(KVXIcon icon) const;  // shows only while rollover is on, which it isn't at first
  void SetRollover(bool on) const;
  bool IsRollover() const;
  // Without the dimmed form, the dialog manager dims the picture in its own way.
  void SetPictureByName(std::string_view name, bool with_dimmed = false) const;
  void SetSelectedPictureByName(std::string_view name) const;
  void SetDisabledPictureByName(std::string_view name) const;
  void SetRolloverPictureByName(std::string_view name) const;
  void SetPictureID(int32_t id) const { SetIconID(kKVXIconNormal, id); }
  int32_t GetPictureID() const { return GetIconID(kKVXIconNormal); }
  void SetSelectedPictureID(int32_t id) const { SetIconID(kKVXIconSelected, id); }
  int32_t GetSelectedPictureID() const { return GetIconID(kKVXIconSelected); }
  void SetDisabledPictureID(int32_t id) const { SetIconID(kKVXIconDisabled, id); }
  int32_t GetDisabledPictureID() const { return GetIconID(kKVXIconDisabled); }
  void SetCursorID(int32_t id) const;  // cursors.h

  // Procedures. To react to an item, see custom_item.h.
  void SetActionMask(uint32_t mask) const;  // kKVXMask…
  uint32_t GetActionMask() const;
  void SendNotify(int32_t kind) const;  // to the item, then its dialog: either may destroy it
  bool DefaultTrack(const KVXTracker& tracker) const;
  void DefaultNotify(const KVXNotifier& notifier) const;
  std::optional<double> DefaultTextToNumber(const std::string& text) const;
  std::optional<std::string> DefaultNumberToText(double number) const;
  using TextToNumberProc = decltype(KVXItemProcs::text_to_number);
  void SetTextToNumberProc(TextToNumberProc procedure) const;
  TextToNumberProc GetTextToNumberProc() const;

 protected:
  KVXItemHandle item_ = nullptr;

 private:
  template <class Field>
  void SetFormatField(Field KVXNumberFormat::*field, Field value) const {
    KVXNumberFormat format = GetNumberFormat();
    format.*field = value;
    SetNumberFormat(format);
  }

  void SetIcon(int32_t state, const KVXIcon& icon) const;
  void SetIconID(int32_t state, int32_t id) const;
  int32_t GetIconID(int32_t state) const;
};
