#pragma once

#include <span>

#include "target_settings/mixed_settings.h"

class CImageDocument;
class LProgressScope;

// Edits the palette of a document's selected slices. No command touches a table: each gives the slices new settings in
// one change, from which the optimiser makes the palette anew. Colours are meant as the palette shows them.
//
// Most commands need the palette as it is before the edits. When that has yet to be made they report to `progress`,
// and a cancel reaches the caller.
class ColorTableEditor {
 public:
  using Colors = std::span<const NativeQuad>;

  ColorTableEditor(CImageDocument& document, LProgressScope& progress) : document_(document), progress_(progress) {}

  ColorTableControl GetCurrentColorTableControl() const;
  ColorTable GetBaseColorTable() const;
  void ApplyColorTableControl(const ColorTableControl& control);

  // A custom palette grows by the colours, and `make_custom` makes any other one that. Else each colour takes the place
  // of the nearest one of `shown` that isn't locked, as long as there is one.
  void AddColors(Colors colors, const ColorTable& shown, bool make_custom);
  void ReplaceColor(NativeQuad shown, NativeQuad wanted);
  void DeleteColors(Colors colors);  // what is left becomes a custom palette

  // Each takes back what it does when that holds for all of the colours already.
  void LockUnlockColors(Colors colors);
  void ShiftUnshiftColors(Colors colors);
  void MapUnmapTransparent(Colors colors);  // first turns transparency on, in a change of its own

  void UnlockAllColors();
  void UnshiftAllColors();
  void UnmapAllTransparent();

  void SetCustomColorTable(const ColorTable& table);  // without locks and shifts

 private:
  ColorTable GetUnshiftedColorTable() const;  // with locks and the web shift, but before the user's own shifts
  CMixedOptimizationSettings GetSelection() const;
  void Apply(const CMixedOptimizationSettings& selection);

  CImageDocument& document_;
  LProgressScope& progress_;
};
