#include "framework/widgets/double_thumb_slider.h"

#include <algorithm>
#include <cstdlib>

#include "foundation/regions/rect_fitting.h"
#include "foundation/value_restorer.h"
#include "framework/dialogs/pictures/interface_images.h"
#include "framework/widgets/visual_styles.h"

namespace {

constexpr int32_t kFullScale = 100;
constexpr int32_t kThumbReach = 6;  // a thumb is 13 wide, with its tip in the middle
constexpr int32_t kGrooveHeight = 4;
constexpr int32_t kSlop = 1;  // a hand that only clicks moves this far

}  // namespace

MessageId DoubleThumbSlider::ChangeMessage() {
  static const MessageId message = MessageFromString("Change Message");
  return message;
}

MessageId DoubleThumbSlider::IntermediateChangeMessage() {
  static const MessageId message = MessageFromString("Intermediate Change Message");
  return message;
}

DoubleThumbSlider::DoubleThumbSlider(const ValueDictionary& description)
    : LKVXImageItem(description),
      left_{GetAtomPropertyOr(description, "leftProp", "minimum"),
            GetInterfaceIcon(GetStringPropertyOr(description, "leftThumb", "ThumbWhite.png"))},
      right_{GetAtomPropertyOr(description, "rightProp", "maximum"),
             GetInterfaceIcon(GetStringPropertyOr(description, "rightThumb", "ThumbBlack.png"))} {
  SetActionMask(GetActionMask() | kKVXMaskPress | kKVXMaskDrag | kKVXMaskRelease);
  if (!HasValue(description, "accessibleName")) SetAccessibleName("$$$/DoubleThumbSlider/Name=Range");
  for (Thumb* thumb : {&left_, &right_}) {
    ReadProperty(*thumb);
    scope_.AddPropertyListener(thumb->key, this);
  }
  Invalidate();
}

void DoubleThumbSlider::ListenToMessage(MessageId message, void* parameter) {
  if (message != PropertyChangedMessage()) return;
  Thumb& thumb = ChangedProperty(parameter) == left_.key ? left_ : right_;
  if (ChangedProperty(parameter) != thumb.key) return;
  ReadProperty(thumb);
  // During a write of our own the drag tells of all that it has caused.
  if (!*writing_) BroadcastChanges(drag_ && drag_->has_moved ? IntermediateChangeMessage() : ChangeMessage());
}

void DoubleThumbSlider::DrawContents(KVXDrawer& drawer) {
  if (!IsVisible()) return;
  IsThemed() ? DrawFlatTrack(drawer) : DrawFramedTrack(drawer);
  if (!ShowsValues()) return;
  for (const Thumb* thumb : {&left_, &right_}) {
    drawer.DrawIcon(thumb->icon, {PositionOf(*thumb) - kThumbReach, GetTrack().bottom - kThumbReach - 1});
  }
}

void DoubleThumbSlider::DrawFlatTrack(KVXDrawer& drawer) const {
  GRect groove = GetTrack();
  groove.top += 1;
  groove.bottom = groove.top + kGrooveHeight;
  drawer.SetStandardColor(kKVXColorLine);
  drawer.FillRect(groove);
  if (!ShowsValues()) return;
  GRect range = RectFromPoints({PositionOf(left_), groove.top}, {PositionOf(right_), groove.bottom});
  range.right += 1;
  drawer.SetStandardColor(kKVXColorAccent);
  drawer.FillRect(range);
}

void DoubleThumbSlider::DrawFramedTrack(KVXDrawer& drawer) const {
  const GRect track = GetTrack(), inside = InsetRect(track, 1);
  if (ShowsValues()) {
    const auto edge = [&](const Thumb& thumb) { return inside.left + inside.Width() * thumb.percent / kFullScale; };
    const GRect range = RectFromPoints({edge(left_), inside.top}, {edge(right_), inside.bottom});
    drawer.SetStandardColor(kKVXColorLine);
    drawer.FillRect(range);
    drawer.SetStandardColor(kKVXColorButtonText);
    drawer.FrameRect(InsetRect(range, -1));
  }
  drawer.SetStandardColor(IsEnabled() ? kKVXColorButtonText : kKVXColorDim);
  drawer.FrameRect(track);
  drawer.DrawBevelRect(InsetRect(track, -1));
}

bool DoubleThumbSlider::Track(const KVXTracker& tracker) {
  if (tracker.action == kKVXActionPress) {
    StartDrag(FromKVX(tracker.point));
  } else if (tracker.action == kKVXActionDrag && drag_) {
    ContinueDrag(FromKVX(tracker.point));
  } else if (tracker.action == kKVXActionRelease && drag_) {
    EndDrag();
  }
  return false;
}

// Each thumb is taken by its outer half, so that both can be reached where they meet.
void DoubleThumbSlider::StartDrag(GPoint point) {
  drag_.reset();
  const int32_t top = GetTrack().top, bottom = GetLocalRect().bottom;
  const int32_t left = PositionOf(left_), right = PositionOf(right_);
  if (ContainsWithEdges({right, top, right + kThumbReach + 1, bottom}, point)) {
    drag_ = Drag{&right_, right - point.x, point};
  } else if (ContainsWithEdges({left - kThumbReach, top, left, bottom}, point)) {
    drag_ = Drag{&left_, left - point.x, point};
  }
}

void DoubleThumbSlider::ContinueDrag(GPoint point) {
  const GPoint moved = point - drag_->start;
  if (!drag_->has_moved && std::abs(moved.x) <= kSlop && std::abs(moved.y) <= kSlop) return;
  drag_->has_moved = true;

  Thumb& thumb = *drag_->thumb;
  const GRect track = GetTrack();
  const int32_t span = std::max(track.Width() - 1, 0);
  const int32_t along = std::clamp(point.x + drag_->offset - track.left, 0, span);
  if (span > 0 && track.left + along != PositionOf(thumb)) thumb.percent = along * kFullScale / span;

  const auto life = WatchLife();
  {
    const std::shared_ptr<bool> flag = writing_;
    const StValueRestorer writing(*flag, true);
    scope_.SetInteger(thumb.key, thumb.percent);
  }
  if (!life.expired()) BroadcastChanges(IntermediateChangeMessage());
}

void DoubleThumbSlider::EndDrag() {
  const bool has_moved = drag_->has_moved;
  drag_.reset();
  HideToolTip();
  SetTipString(std::string());
  if (has_moved) BroadcastChanges(ChangeMessage());
}

void DoubleThumbSlider::BroadcastChanges(MessageId message) {
  Invalidate();
  Update();
  const std::shared_ptr<bool> flag = writing_;
  const StValueRestorer deaf(*flag, true);  // a listener may write the properties in turn
  BroadcastMessage(message, static_cast<LKVXItem*>(this));
}

void DoubleThumbSlider::ReadProperty(Thumb& thumb) {
  thumb.percent = std::clamp(scope_.GetIntegerOrZero(thumb.key), 0, kFullScale);
  Invalidate();
}

GRect DoubleThumbSlider::GetTrack() const {
  const GRect local = GetLocalRect();
  return {local.left + kThumbReach, local.top, local.right - kThumbReach, local.bottom - kThumbReach};
}

int32_t DoubleThumbSlider::PositionOf(const Thumb& thumb) const {
  const GRect track = GetTrack();
  return track.left + (track.Width() - 1) * thumb.percent / kFullScale;
}
