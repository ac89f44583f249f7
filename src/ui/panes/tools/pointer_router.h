#pragma once

#include <cstdint>

#include "api/kvx_types.h"
#include "foundation/regions/grect.h"

class ImagePane;
class MultiImagePane;
class Tool;
class ToolManager;

// Decides who gets the pointer in the preview area. A press on the active pane starts the tool, which keeps the drag
// whatever keys change and wherever it goes; a click on another pane only makes that active. Without a button the
// cursor and the colour under the pointer follow it. The wheel moves any pane's picture, or with Control zooms. Points
// are those of the area's item.
class PointerRouter {
 public:
  PointerRouter(MultiImagePane& area, ToolManager& tools) : area_(area), tools_(tools) {}

  void Track(const KVXTracker& tracker);
  void UpdateCursor(GPoint point, uint32_t modifiers);
  void AbandonDrag();  // before the pressed pane goes, or a menu opens

 private:
  void Press(GPoint point, uint32_t modifiers);
  void Release(GPoint point, uint32_t modifiers);
  void Turn(GPoint point, GPoint turn, uint32_t modifiers);
  void ZoomByWheel(ImagePane& pane, GPoint point, int32_t turn);
  void PublishPointerColor(const ImagePane* pane, GPoint point);
  GPoint ToPane(GPoint point, const ImagePane& pane) const;

  MultiImagePane& area_;
  ToolManager& tools_;
  ImagePane* pressed_pane_ = nullptr;
  Tool* dragged_tool_ = nullptr;  // null when the press started none
  int32_t zoom_turn_ = 0;         // of the wheel, that made no step yet
};
