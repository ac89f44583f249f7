#include "ui/panes/tools/pointer_router.h"

#include <cstdlib>
#include <utility>

#include "api/kvx_image.h"
#include "foundation/regions/rect_fitting.h"
#include "framework/dialogs/input_state.h"
#include "imaging/geometry/zoom_ladder.h"
#include "ui/panes/multi_image_pane.h"
#include "ui/panes/tools/eyedropper_color.h"
#include "ui/panes/tools/tool_manager.h"
#include "ui/panes/tools/tool_rules.h"

void PointerRouter::Track(const KVXTracker& tracker) {
  const GPoint point = FromKVX(tracker.point);
  switch (tracker.action) {
    case kKVXActionPress:
      return Press(point, tracker.modifiers);
    case kKVXActionDrag:
      return Drag(point, tracker.modifiers);
    case kKVXActionRelease:
      return Release(point, tracker.modifiers);
    case kKVXActionRightPress:
      AbandonDrag();
      if (ImagePane* pane = area_.PaneAt(point)) area_.RunContextMenu(*pane, point);
      return;
    case kKVXActionWheel:
      return Turn(point, FromKVX(tracker.turn), tracker.modifiers);
    default:
      if (pressed_pane_ && IsMouseButtonDown()) return;
      AbandonDrag();  // a dialog has taken the release
      PublishPointerColor(tracker.action == kKVXActionLeave ? nullptr : area_.PaneAt(point), point);
      UpdateCursor(point, tracker.modifiers);
  }
}

void PointerRouter::Press(GPoint point, uint32_t modifiers) {
  AbandonDrag();
  area_.TakeFocus();  // first, as a field that is left gives its value to the active pane
  pressed_pane_ = area_.PaneAt(point);
  if (!pressed_pane_) return;
  pressed_pane_->AskForResult();
  click_ = point;
  Tool* tool = tools_.GetToolFor(modifiers);
  if (!CanUse(tool, *pressed_pane_)) return;
  if (tool->IsForSettings()) {
    Choose(pressed_pane_->IsShowingOriginal() ? area_.GetSettingsPane() : pressed_pane_);
    click_.reset();
  }
  dragged_tool_ = tool;
  area_.SetCursorID(tool->GetDragCursorID(*pressed_pane_, modifiers));
  tool->MouseDown(*pressed_pane_, ToPane(point, *pressed_pane_), modifiers);
}

void PointerRouter::Drag(GPoint point, uint32_t modifiers) {
  if (!dragged_tool_) return;
  if (click_ && !IsClick(*click_, point)) click_.reset();
  dragged_tool_->MouseDrag(*pressed_pane_, ToPane(point, *pressed_pane_), modifiers);
}

void PointerRouter::Release(GPoint point, uint32_t modifiers) {
  ImagePane* pressed = std::exchange(pressed_pane_, nullptr);
  if (Tool* tool = std::exchange(dragged_tool_, nullptr)) tool->MouseUp(*pressed, ToPane(point, *pressed), modifiers);
  if (pressed && click_ && pressed == area_.PaneAt(point)) Choose(pressed);
  PublishPointerColor(area_.PaneAt(point), point);
  UpdateCursor(point, modifiers);
}

void PointerRouter::Turn(GPoint point, GPoint turn, uint32_t modifiers) {
  ImagePane* pane = area_.PaneAt(point);
  if (!pane || dragged_tool_) return;
  if (modifiers & kKVXModifierControl) {
    ZoomByWheel(*pane, ToPane(point, *pane), turn.y);
  } else {
    pane->ScrollBy(GPoint{} - turn, true);
  }
  PublishPointerColor(pane, point);
  UpdateCursor(point, modifiers);
}

// Touchpads turn by less than a notch at a time.
void PointerRouter::ZoomByWheel(ImagePane& pane, GPoint point, int32_t turn) {
  zoom_turn_ += turn;
  const int32_t steps = zoom_turn_ / kKVXWheelNotch;
  zoom_turn_ -= steps * kKVXWheelNotch;
  double zoom = pane.GetZoom();
  for (int32_t step = 0; step < std::abs(steps); ++step) zoom = steps > 0 ? GetNextZoomIn(zoom) : GetNextZoomOut(zoom);
  if (zoom == pane.GetZoom()) return;
  pane.SetZoom(zoom, FindAnchorToStayAt(pane.GetView(), pane.ItemToView(point), zoom), true);
}

void PointerRouter::AbandonDrag() {
  if (std::exchange(dragged_tool_, nullptr)) pressed_pane_->DrawTrackingFrame({});
  pressed_pane_ = nullptr;
}

void PointerRouter::Choose(ImagePane* pane) {
  if (pane && pane != area_.GetActivePane()) area_.SetActivePane(pane);
}

// A click with the zoom tool only chooses another pane, or nobody could do that without zooming.
bool PointerRouter::CanUse(const Tool* tool, const ImagePane& pane) const {
  return tool && (tool->GetID() != ToolID::kZoom || &pane == area_.GetActivePane());
}

void PointerRouter::UpdateCursor(GPoint point, uint32_t modifiers) {
  if (dragged_tool_) return;
  const ImagePane* pane = area_.PaneAt(point);
  const Tool* tool = tools_.GetToolFor(modifiers);
  const bool can_use = pane && CanUse(tool, *pane) && ContainsWithEdges(pane->GetImageArea(), ToPane(point, *pane));
  area_.SetCursorID(can_use ? tool->GetCursorID(*pane, modifiers) : kKVXCursorArrow);
}

void PointerRouter::PublishPointerColor(const ImagePane* pane, GPoint point) {
  PublishColor(pane ? pane->GetPixelColor(ToPane(point, *pane)) : std::nullopt);
}

GPoint PointerRouter::ToPane(GPoint point, const ImagePane& pane) const { return area_.PointToItem(point, pane); }
