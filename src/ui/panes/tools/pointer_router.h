#pragma once

#include <cstdint>
#include <optional>

#include "api/kvx_types.h"
#include "foundation/regions/grect.h"

class ImagePane;
class MultiImagePane;
class Tool;
class ToolManager;

// Decides who gets the pointer in the preview area. A press starts the tool, which keeps the drag whatever keys change
// and wherever it goes. A click makes its pane active, and so does a press with a tool that picks something there. But
// what is picked in the original is for the version that gets saved, and a drag of the hand, like the wheel, only moves
// the picture. Without a button the cursor and the colour under the pointer follow it. With Control the wheel zooms.
// Points are those of the area's item.
class PointerRouter {
 public:
  PointerRouter(MultiImagePane& area, ToolManager& tools) : area_(area), tools_(tools) {}

  void Track(const KVXTracker& tracker);
  void UpdateCursor(GPoint point, uint32_t modifiers);
  void AbandonDrag();  // before the pressed pane goes, or a menu opens

 private:
  void Press(GPoint point, uint32_t modifiers);
  void Drag(GPoint point, uint32_t modifiers);
  void Release(GPoint point, uint32_t modifiers);
  void Turn(GPoint point, GPoint turn, uint32_t modifiers);
  void ZoomByWheel(ImagePane& pane, GPoint point, int32_t turn);
  void Choose(ImagePane* pane);
  bool CanUse(const Tool* tool, const ImagePane& pane) const;
  void PublishPointerColor(const ImagePane* pane, GPoint point);
  GPoint ToPane(GPoint point, const ImagePane& pane) const;

  MultiImagePane& area_;
  ToolManager& tools_;
  ImagePane* pressed_pane_ = nullptr;
  Tool* dragged_tool_ = nullptr;  // null when the press started none
  std::optional<GPoint> click_;   // where the press was, until a tool is dragged away from there
  int32_t zoom_turn_ = 0;         // of the wheel, that made no step yet
};
