#include "ui/panes/tools/preview_tools.h"

#include "document/host_services.h"
#include "document/image_document.h"
#include "foundation/regions/rect_fitting.h"
#include "framework/core/properties/property_values.h"
#include "framework/dialogs/cursors.h"
#include "ui/context/dialog_context.h"
#include "ui/panes/multi_image_pane.h"
#include "ui/panes/slices/slice_display_settings.h"
#include "ui/panes/tools/eyedropper_color.h"

namespace {

// A tool's button that also does something to the active pane at a double click.
class ToolItem : public Trellis::BaseKVXItem {
 public:
  using Action = void (ImagePane::*)(bool redraw);

  ToolItem(KVXItemRef button, const DialogContext& context, Action action)
      : BaseKVXItem(button), context_(context), action_(action) {}

 private:
  bool Track(const KVXTracker& tracker) override {
    const bool used = BaseKVXItem::Track(tracker);
    ImagePane* pane = context_.preview_area ? context_.preview_area->GetActivePane() : nullptr;
    if (pane && tracker.action == kKVXActionPress && tracker.modifiers == kKVXModifierDoubleClick)
      (pane->*action_)(true);
    return used;
  }

  const DialogContext& context_;
  Action action_;
};

class ButtonTool : public Tool {
 public:
  ButtonTool(ToolID id, KVXItemRef button) : Tool(id), button_(button) {}

  void Activate() override { button_.SetBooleanValue(true); }
  void Deactivate() override { button_.SetBooleanValue(false); }

 private:
  KVXItemRef button_;
};

class HandTool : public ButtonTool {
 public:
  explicit HandTool(KVXItemRef button) : ButtonTool(ToolID::kHand, button) {}

  int32_t GetCursorID(const ImagePane&, uint32_t) const override { return kKVXCursorOpenHand; }
  int32_t GetDragCursorID(const ImagePane&, uint32_t) const override { return kKVXCursorGrab; }
  void MouseDown(ImagePane&, GPoint point, uint32_t) override { grip_ = point; }
  void MouseUp(ImagePane& pane, GPoint point, uint32_t modifiers) override { MouseDrag(pane, point, modifiers); }

  // At an edge the hand slides off its grip, and has to come back to it before the picture moves again.
  void MouseDrag(ImagePane& pane, GPoint point, uint32_t) override {
    if (point == grip_) return;
    const GPoint before = pane.GetScrollPosition();
    pane.ScrollBy(grip_ - point, true);
    grip_ = grip_ + before - pane.GetScrollPosition();
  }

 private:
  GPoint grip_;
};

class ZoomTool : public ButtonTool {
 public:
  explicit ZoomTool(KVXItemRef button) : ButtonTool(ToolID::kZoom, button) {}

  int32_t GetCursorID(const ImagePane& pane, uint32_t modifiers) const override {
    const Mode mode = ChooseMode(pane, modifiers);
    return mode == Mode::kIn ? CursorID::kZoomIn : mode == Mode::kOut ? CursorID::kZoomOut : CursorID::kZoomLimit;
  }

  void MouseDown(ImagePane& pane, GPoint point, uint32_t modifiers) override {
    anchor_ = pane.ItemToView(point);
    mode_ = ChooseMode(pane, modifiers);
    pane.DrawTrackingFrame({});
  }

  void MouseDrag(ImagePane& pane, GPoint point, uint32_t) override {
    if (mode_ == Mode::kIn) pane.DrawTrackingFrame(RectFromPoints(anchor_, pane.ItemToView(point)));
  }

  void MouseUp(ImagePane& pane, GPoint point, uint32_t) override {
    pane.DrawTrackingFrame({});
    if (mode_ == Mode::kNone) return;
    const GPoint release = pane.ItemToView(point);
    const std::optional<ZoomMove> move =
        mode_ == Mode::kIn ? PlanZoomIn(pane.GetView(), anchor_, release) : PlanZoomOut(pane.GetView(), release);
    if (!move) return;
    pane.SetZoom(move->zoom, move->anchor, true);
    pane.AnimateZoomRect(*move);
  }

 private:
  enum class Mode { kNone, kIn, kOut };

  static Mode ChooseMode(const ImagePane& pane, uint32_t modifiers) {
    if (modifiers & kKVXModifierAlt) return pane.CanZoomOut() ? Mode::kOut : Mode::kNone;
    return pane.CanZoomIn() ? Mode::kIn : Mode::kNone;
  }

  GPoint anchor_;
  Mode mode_ = Mode::kNone;
};

class SliceSelectionTool : public ButtonTool {
 public:
  explicit SliceSelectionTool(KVXItemRef button) : ButtonTool(ToolID::kSliceSelect, button) {}

  bool IsForSettings() const override { return true; }
  int32_t GetCursorID(const ImagePane&, uint32_t) const override { return CursorID::kSliceSelect; }

  void MouseDown(ImagePane& pane, GPoint point, uint32_t) override {
    if (!AreSlicesShown()) GetGlobalProperties().SetInteger(kShowSlicesKey, 1);
    anchor_ = pane.ItemToView(point);
  }

  void MouseDrag(ImagePane& pane, GPoint point, uint32_t) override {
    pane.DrawTrackingFrame(RectFromPoints(anchor_, pane.ItemToView(point)));
  }

  void MouseUp(ImagePane& pane, GPoint point, uint32_t modifiers) override {
    pane.DrawTrackingFrame({});
    CImageDocument& document = pane.GetImageDocument();
    const auto select = [&](const std::vector<SliceID>& selection, bool add) {
      return SelectSlices(document.GetSliceLists(), selection, pane.GetView(), anchor_, pane.ItemToView(point), add);
    };
    const bool edits = modifiers & kKVXModifierDoubleClick;
    std::vector<SliceID> selection = document.GetSelectedSlices();
    if (edits)  // with Shift the first click may have taken the slice out
      for (SliceID slice : select({}, false)) std::erase(selection, slice);
    document.SetSelectedSlices(select(selection, modifiers & kKVXModifierShift));
    if (edits) ThrowIfNull(HostServices::GetInstance())->EditSliceOptions(document);
  }

 private:
  GPoint anchor_;
};

class EyeDropperTool : public ButtonTool {
 public:
  explicit EyeDropperTool(KVXItemRef button) : ButtonTool(ToolID::kEyedropper, button) {}

  bool IsForSettings() const override { return true; }
  int32_t GetCursorID(const ImagePane&, uint32_t) const override { return CursorID::kEyedropper; }
  void MouseDown(ImagePane& pane, GPoint point, uint32_t) override { Pick(pane, point); }
  void MouseDrag(ImagePane& pane, GPoint point, uint32_t) override { Pick(pane, point); }
  void MouseUp(ImagePane& pane, GPoint point, uint32_t) override { Pick(pane, point); }

 private:
  static void Pick(const ImagePane& pane, GPoint point) {
    const std::optional<NativeQuad> color = pane.GetPixelColor(point);
    if (color && color->alpha != 0) PickEyedropperColor(*color, IsInSelection(pane, pane.ItemToView(point)));
    PublishColor(color);
  }

  // Whether the point lies in a selected slice, or in one that shares its settings.
  static bool IsInSelection(const ImagePane& pane, GPoint point) {
    const CImageDocument& document = pane.GetImageDocument();
    const Vireo::SliceList& slices = document.GetSliceLists();
    const std::vector<SliceID> hit = SelectSlices(slices, {}, pane.GetView(), point, point, false);
    return hit.empty() || document.GetSelectedTargetKeys().contains(slices.FindSliceOrFail(hit.front()).GetGroupID());
  }
};

}  // namespace

std::unique_ptr<Tool> MakeHandTool(KVXItemRef button, const DialogContext& context) {
  AdoptCustomItem<ToolItem>(button, context, &ImagePane::ZoomToFit);
  return std::make_unique<HandTool>(button);
}

std::unique_ptr<Tool> MakeZoomTool(KVXItemRef button, const DialogContext& context) {
  AdoptCustomItem<ToolItem>(button, context, &ImagePane::ZoomToActualPixels);
  return std::make_unique<ZoomTool>(button);
}

std::unique_ptr<Tool> MakeSliceSelectionTool(KVXItemRef button) { return std::make_unique<SliceSelectionTool>(button); }
std::unique_ptr<Tool> MakeEyeDropperTool(KVXItemRef button) { return std::make_unique<EyeDropperTool>(button); }
