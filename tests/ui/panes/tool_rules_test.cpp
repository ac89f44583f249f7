#include "ui/panes/tools/tool_rules.h"

#include <gmock/gmock.h>

#include "api/kvx_types.h"
#include "framework/core/properties/property_scope.h"
#include "tests/document/fake_source.h"
#include "ui/panes/tools/tool_manager.h"

namespace {

// An image of 100 x 100 at 200 %, with a margin of 10 to its left and above it.
PaneView MakeView() {
  PaneView view;
  view.SetAreaSize({221, 221});
  view.SetImageSize({100, 100});
  view.SetZoom(2, {});
  return view;
}

TEST(SliceTool, SelectsByClickAndMarquee) {
  Vireo::SliceList slices;
  slices.SetBounds({0, 0, 100, 100});
  slices.AddSlice(MakeSlice(1, 1, kLeftHalf));
  slices.AddSlice(MakeSlice(2, 2, kRightHalf));
  slices.AddSlice(MakeSlice(3, 3, {40, 40, 60, 60}));
  const struct {
    GPoint press, release;
    bool add;
    std::vector<int32_t> selected;
  } cases[] = {
      {{109, 10}, {109, 10}, false, {1}},      {{110, 10}, {110, 10}, false, {2}}, {{100, 100}, {104, 100}, false, {3}},
      {{100, 100}, {105, 100}, false, {3, 1}}, {{20, 20}, {20, 20}, true, {2, 1}}, {{200, 20}, {200, 20}, true, {}},
      {{0, 0}, {220, 220}, true, {3, 1}},      {{9, 50}, {9, 50}, false, {}},      {{215, 50}, {215, 50}, true, {2}},
  };
  for (const auto& [press, release, add, selected] : cases) {
    std::vector<int32_t> numbers;
    for (SliceID id : SelectSlices(slices, {SliceID{2}}, MakeView(), press, release, add)) numbers.push_back(id.value);
    EXPECT_EQ(numbers, selected) << press.x << " " << release.x;
  }
}

TEST(ZoomTool, TakesThinDragsAsClicks) {
  const PaneView view = MakeView();
  const ZoomMove click = *PlanZoomIn(view, {106, 10}, {110, 110});
  EXPECT_EQ(std::tuple(click.zoom, click.anchor), std::tuple(3.0, GPoint{110, 110}));
  EXPECT_EQ(click.GetFrame(0), (GRect{44, 44, 177, 177}));
  EXPECT_EQ(click.GetFrame(click.CountSteps()), view.GetImageRect());

  const ZoomMove drag = *PlanZoomIn(view, {121, 100}, {300, 120});
  EXPECT_EQ(std::tuple(drag.zoom, drag.anchor), std::tuple(4.42, GPoint{171, 110}));
  EXPECT_FALSE(PlanZoomIn(view, {0, 230}, {50, 260}));
  const ZoomMove out = PlanZoomOut(view, {0, 500});
  EXPECT_EQ(std::tuple(out.zoom, out.anchor, out.from), std::tuple(1.0, GPoint{10, 210}, view.GetImageRect()));
}

class CountingTool : public Tool {
 public:
  using Tool::Tool;
  int32_t GetCursorID(const ImagePane&, uint32_t) const override { return 0; }
  void Activate() override { ++activations; }

  int activations = 0;
};

TEST(ToolManager, RemembersTheCurrentToolAndLendsOthers) {
  ToolManager tools;
  for (ToolID id : {ToolID::kHand, ToolID::kZoom, ToolID::kEyedropper})
    tools.AddTool(std::make_unique<CountingTool>(id));
  GetGlobalProperties().SetInteger("CurrentToolID", int32_t(ToolID::kHand));
  const struct {
    ToolID current;
    uint32_t modifiers;
    ToolID used;
  } cases[] = {
      {ToolID::kHand, kKVXModifierShift, ToolID::kHand},
      {ToolID::kHand, kKVXModifierAlt, ToolID::kZoom},
      {ToolID::kZoom, kKVXModifierSpace, ToolID::kHand},
      {ToolID::kEyedropper, kKVXModifierControl, ToolID::kEyedropper},
      {ToolID::kEyedropper, kKVXModifierSpace | kKVXModifierControl, ToolID::kZoom},
  };
  EXPECT_EQ(tools.GetCurrentTool(), &tools.GetToolAt(0));
  for (const auto& [current, modifiers, used] : cases) {
    tools.SetCurrentToolByID(current);
    EXPECT_EQ(tools.GetToolFor(modifiers)->GetID(), used);
  }
  const auto removed = tools.RemoveTool(*tools.GetCurrentTool());
  EXPECT_EQ(static_cast<CountingTool&>(*removed).activations, 1);
  EXPECT_EQ(tools.GetToolFor(kKVXModifierSpace), nullptr);
  EXPECT_EQ(GetGlobalProperties().GetInteger("CurrentToolID", -1), 0);
}

}  // namespace
