#pragma once

#include <array>
#include <string>

#include "framework/widgets/drawer.h"

class KVXPageController;

// One tab of a KVXPageController. With a theme it is a flat rectangle; without, it has an upright left edge, a flat
// top and a right edge that slants down to the base line, under the next tab.
class KVXPageButton {
 public:
  KVXPageButton(const KVXPageController& controller, int32_t style, RGBColor outline)
      : controller_(controller), style_(style), outline_(outline) {}

  KVXPageButton* GetPrevious() const;
  KVXPageButton* GetNext() const;
  bool IsFirst() const { return !GetPrevious(); }

  void SetTitle(const KVXText& title) { title_ = title.UTF8(); }
  const std::string& GetTitle() const { return title_; }
  void SetRect(const GRect& rect) { rect_ = rect; }
  const GRect& GetRect() const { return rect_; }  // in the controller's coordinates
  void SetSelected(bool selected) { selected_ = selected; }
  bool IsSelected() const { return selected_; }
  void SetPressed(bool pressed) { pressed_ = pressed; }
  bool IsPressed() const { return pressed_; }

  bool HitTest(GPoint point) const;
  // `state` is what the controller knows of it: kKVXStateDisabled, kKVXStateHovered.
  void Draw(KVXDrawer& drawer, uint32_t state) const;

  // The slanted tab. Corners go clockwise from the bottom left.
  int32_t GetSlant() const;  // also its height
  std::array<GPoint, 4> GetShape() const;
  std::array<GPoint, 4> GetFillShape() const;
  std::array<GPoint, 7> GetOutlinePoints() const;  // the shape, then the three corners that neighbours cover
  GPoint GetTitlePosition() const;
  bool IsCutLeft() const;  // a neighbour covers that corner
  bool IsCutRight() const;
  static RGBColor GetStateGrey(int32_t state);

 private:
  void DrawTab(KVXDrawer& drawer) const;
  void DrawTitle(KVXDrawer& drawer) const;

  const KVXPageController& controller_;
  int32_t style_;  // how much lower than the controller it is
  RGBColor outline_;
  std::string title_;
  GRect rect_;
  bool selected_ = false;
  bool pressed_ = false;
};
