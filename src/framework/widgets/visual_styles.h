#pragma once

#include <cstdint>

#include "framework/widgets/drawer.h"

// Whether the dialog manager lends the look of its own controls. When it doesn't, custom items draw their frames with
// lines.
bool IsThemed();

// Draws one part of a control in the manager's look; only for when IsThemed().
//
//   StThemeData(kKVXThemedEditFrame).DrawBackground(drawer, IsEnabled() ? kKVXStateNormal : kKVXStateDisabled, rect);
class StThemeData {
 public:
  explicit StThemeData(int32_t part) : part_(part) {}  // kKVXThemed…

  // `state` is a sum of kKVXState…; only tabs have a title.
  void DrawBackground(KVXDrawer& drawer, uint32_t state, const GRect& rect, const KVXText& title = std::string()) const;

  // What is drawn for a rectangle: no edge further out than 15000, and none before its opposite.
  static GRect LimitRect(const GRect& rect);

 private:
  int32_t part_;
};
