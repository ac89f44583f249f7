/*
 * Carries out the operations of an item by passing its handle to the item suite, converting
 * rectangles, points and texts on the way in and out. Changes to a part of something, such as a
 * position, a range or a procedure, read the whole from the suite, alter that part and write the
 * whole back. Picture IDs and the rollover picture with its switch are kept beside the item in its
 * picture notes, so the setters of pictures have to keep suite and notes in step.
 */
#include "framework/dialogs/item_ref.h"

#include <algorithm>
#include <limits>

#include "framework/core/editor/host_references.h"
#include "framework/dialogs/cursors.h"
#include "framework/dialogs/dialog_ref.h"
#include "framework/dialogs/kvx_suites.h"
#include "framework/dialogs/pictures/interface_images.h"
#include "framework/dialogs/pictures/picture_notes.h"

namespace {

int32_t ToWholeLimit(double limit) {
  using Limits = std::numeric_limits<int32_t>;
  return int32_t(std::clamp<double>(limit, Limits::min(), Limits::max()));
}

}  // namespace

int32_t KVXItemRef::GetID() const { return KVXItems().GetID(item_); }
std::string KVXItemRef::GetItemType() const { return FromKVX(KVXItems().GetType(item_)); }
KVXDialogRef KVXItemRef::GetDialog() const { return KVXItems().GetDialog(item_); }
KVXListHandle KVXItemRef::GetList() const { return KVXItems().GetList(item_); }
// The same for all items: the handle plays no part.
VDPluginReference KVXItemRef::GetPluginRef() const { return GetPluginReference(); }
// The suite takes the group first and the new member second.
void KVXItemRef::AddToGroup(KVXItemRef group) const { KVXItems().AddToGroup(group.item_, item_); }
void KVXItemRef::Destroy() const { KVXItems().Destroy(item_); }

void KVXItemRef::Show(bool visible) const { KVXItems().SetVisible(item_, visible); }
bool KVXItemRef::IsVisible() const { return KVXItems().GetVisible(item_); }
void KVXItemRef::Enable(bool enabled) const { KVXItems().SetEnabled(item_, enabled); }
bool KVXItemRef::IsEnabled() const { return KVXItems().GetEnabled(item_); }
void KVXItemRef::Activate(bool active) const { KVXItems().SetActive(item_, active); }
bool KVXItemRef::IsActive() const { return KVXItems().GetActive(item_); }
void KVXItemRef::SetKnown(bool known) const { KVXItems().SetKnown(item_, known); }
bool KVXItemRef::IsKnown() const { return KVXItems().GetKnown(item_); }
void KVXItemRef::SetItemStyle(uint32_t style) const { KVXItems().SetStyle(item_, style); }
uint32_t KVXItemRef::GetItemStyle() const { return KVXItems().GetStyle(item_); }
void KVXItemRef::SetHighlight(bool pressed_look) const { KVXItems().SetHighlight(item_, pressed_look); }

void KVXItemRef::SetBoundsRect(const GRect& bounds) const { KVXItems().SetBounds(item_, ToKVX(bounds)); }
GRect KVXItemRef::GetBoundsRect() const { return FromKVX(KVXItems().GetBounds(item_)); }
// The rectangle has to be mapped while the item still has its old bounds, because its coordinates
// refer to them. For an unscaled item whose origin is at (100, 50), the local rectangle (5, 5, 25,
// 15) becomes the bounds (105, 55, 125, 65).
void KVXItemRef::SetLocalRect(const GRect& rect) const { SetBoundsRect(RectToGlobal(rect)); }
GRect KVXItemRef::GetLocalRect() const { return FromKVX(KVXItems().GetLocalRect(item_)); }

// Shifts by the difference between the target and the present corner, which keeps the size. From
// (30, 40), Move(100, 50) shifts by (70, 10).
void KVXItemRef::Move(int32_t left, int32_t top) const {
  const GRect bounds = GetBoundsRect();
  SetBoundsRect(bounds.MovedBy(GPoint{left, top} - bounds.Origin()));
}

void KVXItemRef::MoveBy(int32_t dx, int32_t dy) const { SetBoundsRect(GetBoundsRect().MovedBy({dx, dy})); }

// Builds the new size at the origin and then moves it to the present corner, so the top left stays
// where it is.
void KVXItemRef::Size(int32_t width, int32_t height) const {
  SetBoundsRect(GRect::FromSize(width, height).MovedBy(GetBoundsRect().Origin()));
}

// Counts from the present size: 80 by 20 with (10, -5) becomes 90 by 15.
void KVXItemRef::ResizeBy(int32_t dw, int32_t dh) const {
  const GRect bounds = GetBoundsRect();
  Size(bounds.Width() + dw, bounds.Height() + dh);
}

void KVXItemRef::SetMagnification(double magnification) const { KVXItems().SetMagnification(item_, magnification); }

// A null item on either side stands for the dialog itself; PointToGlobal and PointFromGlobal rely
// on this.
GPoint KVXItemRef::PointToItem(GPoint point, KVXItemRef other) const {
  return FromKVX(KVXItems().MapPoint(item_, other.item_, ToKVX(point)));
}

// Maps both corners, not just the origin and the size, so that a different scale in the other item
// changes the width and height as well.
GRect KVXItemRef::RectToItem(const GRect& rect, KVXItemRef other) const {
  const GPoint first = PointToItem(rect.Origin(), other), last = PointToItem({rect.right, rect.bottom}, other);
  return {first.x, first.y, last.x, last.y};
}

// Without a rectangle, the whole item becomes invalid.
void KVXItemRef::Invalidate() const { KVXItems().Invalidate(item_, nullptr); }

void KVXItemRef::InvalidateRect(const GRect& part) const {
  const KVXRect rect = ToKVX(part);
  KVXItems().Invalidate(item_, &rect);
}

void KVXItemRef::Update() const { KVXItems().Update(item_); }

void KVXItemRef::SetText(const KVXText& text) const { KVXItems().SetText(item_, text.c_str()); }
std::string KVXItemRef::GetNativeText() const { return FromKVX(KVXItems().GetText(item_)); }
void KVXItemRef::SetTipString(const KVXText& tip) const { KVXItems().SetTip(item_, tip.c_str()); }
ZString KVXItemRef::GetTipString() const { return ZString::FromNativeBytes(FromKVX(KVXItems().GetTip(item_))); }
void KVXItemRef::HideToolTip() const { KVXItems().HideTip(item_); }
void KVXItemRef::SetAccessibleName(const KVXText& name) const { KVXItems().SetAccessibleName(item_, name.c_str()); }
void KVXItemRef::SetFont(int32_t font) const { KVXItems().SetFont(item_, font); }
int32_t KVXItemRef::GetFont() const { return KVXItems().GetFont(item_); }
void KVXItemRef::SetJustify(int32_t justify) const { KVXItems().SetJustify(item_, justify); }
int32_t KVXItemRef::GetJustify() const { return KVXItems().GetJustify(item_); }
void KVXItemRef::SetMaxTextLength(int32_t length) const { KVXItems().SetMaxTextLength(item_, length); }
int32_t KVXItemRef::GetMaxTextLength() const { return KVXItems().GetMaxTextLength(item_); }
void KVXItemRef::SetSelectionRange(int32_t start, int32_t end) const { KVXItems().SetSelection(item_, start, end); }

KVXItemRef::TextRange KVXItemRef::GetSelectionRange() const {
  // Starts as (0, 0), which is the answer if the suite writes nothing.
  TextRange range;
  KVXItems().GetSelection(item_, &range.start, &range.end);
  return range;
}

void KVXItemRef::SetIntValue(int32_t value) const { KVXItems().SetInt(item_, value); }
int32_t KVXItemRef::GetIntValue() const { return KVXItems().GetInt(item_); }
void KVXItemRef::SetFloatValue(double value) const { KVXItems().SetFloat(item_, value); }
double KVXItemRef::GetFloatValue() const { return KVXItems().GetFloat(item_); }

void KVXItemRef::SetNumberFormat(const KVXNumberFormat& format) const { KVXItems().SetNumberFormat(item_, format); }
KVXNumberFormat KVXItemRef::GetNumberFormat() const { return KVXItems().GetNumberFormat(item_); }
int32_t KVXItemRef::GetMinIntValue() const { return ToWholeLimit(GetNumberFormat().minimum); }
int32_t KVXItemRef::GetMaxIntValue() const { return ToWholeLimit(GetNumberFormat().maximum); }

// Writes both limits in one step and keeps the rest of the format. With separate setters, going
// from 0 to 10 to a range of 50 to 100 would pass through a minimum of 50 with a maximum of 10.
void KVXItemRef::SetRange(double minimum, double maximum) const {
  KVXNumberFormat format = GetNumberFormat();
  format.minimum = minimum;
  format.maximum = maximum;
  SetNumberFormat(format);
}

void KVXItemRef::SetIcon(int32_t state, const KVXIcon& icon) const {
  KVXItems().SetIcon(item_, state, icon.GetHandle());
  // An icon given directly has no ID, so the note of an earlier one is wiped and GetIconID answers
  // 0 for this state.
  GetPictureNotes(item_).ids[state] = 0;
}

void KVXItemRef::SetIconID(int32_t state, int32_t id) const {
  SetIcon(state, GetPictureIcon(id));
  // Has to follow SetIcon, which has just set the note to 0.
  GetPictureNotes(item_).ids[state] = id;
}

// A null item has no notes to look up and answers 0.
int32_t KVXItemRef::GetIconID(int32_t state) const { return item_ ? GetPictureNotes(item_).ids[state] : 0; }

void KVXItemRef::SetRolloverPicture(KVXIcon icon) const {
  GetPictureNotes(item_).rollover_icon = std::move(icon);
  // Applies the present switch again: while rollover is on, the new picture replaces the old one
  // at once; while it is off, the picture just waits in the notes.
  SetRollover(IsRollover());
}

// The suite has no switch of its own here: off means that its rollover icon is taken away. The
// picture stays in the notes, so turning rollover on again needs no new one.
void KVXItemRef::SetRollover(bool on) const {
  PictureNotes& notes = GetPictureNotes(item_);
  notes.rollover = on;
  KVXItems().SetIcon(item_, kKVXIconRollover, on ? notes.rollover_icon.GetHandle() : nullptr);
}

bool KVXItemRef::IsRollover() const { return item_ && GetPictureNotes(item_).rollover; }

void KVXItemRef::SetPictureByName(std::string_view name, bool with_dimmed) const {
  KVXIcon icon, dimmed;
  GetInterfaceIcons(name, &icon, with_dimmed ? &dimmed : nullptr);
  SetPicture(icon);
  // Runs without a dimmed form too. The empty icon then removes the disabled picture of an earlier
  // name, which would otherwise stay beside the new normal one.
  SetDisabledPicture(dimmed);
}

// These go through the setters for icons, so a selected or disabled picture set by name loses its
// noted ID. The rollover picture has none.
void KVXItemRef::SetSelectedPictureByName(std::string_view name) const { SetSelectedPicture(GetInterfaceIcon(name)); }
void KVXItemRef::SetDisabledPictureByName(std::string_view name) const { SetDisabledPicture(GetInterfaceIcon(name)); }
void KVXItemRef::SetRolloverPictureByName(std::string_view name) const { SetRolloverPicture(GetInterfaceIcon(name)); }
void KVXItemRef::SetCursorID(int32_t id) const { KVXItems().SetCursor(item_, GetCursorForID(id)); }

void KVXItemRef::SetActionMask(uint32_t mask) const { KVXItems().SetActionMask(item_, mask); }
uint32_t KVXItemRef::GetActionMask() const { return KVXItems().GetActionMask(item_); }
void KVXItemRef::SendNotify(int32_t kind) const { KVXItems().SendNotify(item_, kind); }
bool KVXItemRef::DefaultTrack(const KVXTracker& tracker) const { return KVXItems().DefaultTrack(item_, &tracker); }
void KVXItemRef::DefaultNotify(const KVXNotifier& notifier) const { KVXItems().DefaultNotify(item_, &notifier); }

std::optional<double> KVXItemRef::DefaultTextToNumber(const std::string& text) const {
  double number = 0;
  // Text that the suite can't read as a number gives an empty optional, which keeps it apart from
  // a real 0.
  if (!KVXItems().DefaultTextToNumber(item_, text.c_str(), &number)) return {};
  return number;
}

std::optional<std::string> KVXItemRef::DefaultNumberToText(double number) const {
  char text[512];  // the longest double, written out, and its unit
  // The buffer is read only after success, so it needs no initial value; the returned string is a
  // copy of it.
  if (!KVXItems().DefaultNumberToText(item_, number, text, sizeof text)) return {};
  return text;
}

// The suite takes all procedures of an item together, so the present set is read first; otherwise
// the others would be lost. To put the old procedure back later, fetch it with GetTextToNumberProc
// before this call.
void KVXItemRef::SetTextToNumberProc(TextToNumberProc procedure) const {
  KVXItemProcs procs = KVXItems().GetProcs(item_);
  procs.text_to_number = procedure;
  KVXItems().SetProcs(item_, procs);
}

KVXItemRef::TextToNumberProc KVXItemRef::GetTextToNumberProc() const {
  return KVXItems().GetProcs(item_).text_to_number;
}
