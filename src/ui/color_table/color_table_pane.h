#pragma once

#include <functional>
#include <optional>
#include <vector>

#include "framework/core/properties/property_listener.h"
#include "framework/widgets/table_view.h"
#include "ui/color_table/color_table_rules.h"

// The grid of swatches. It keeps a selection, which follows the eyedropper, and tells of the colour under the pointer.
// It edits nothing itself.
class ColorTablePane : public KVXTableItem, public SBroadcaster, private LPropertyListener {
 public:
  // The parameter of both is the pane.
  static const MessageId kSelectionChangedMessage;
  static const MessageId kTableModifiedMessage;

  struct Actions {
    std::vector<KVXItemRef> drop_buttons;         // where selected swatches may be dragged
    std::function<void(KVXItemRef button)> drop;  // they were
    std::function<void(NativeQuad color)> edit;   // a double click
  };

  ColorTablePane(KVXItemRef item, Actions actions);

  // The selection stays with its colours, wherever they go and whatever they are shifted to.
  void SetColors(const ShownPalette& palette);
  const ShownPalette& GetPalette() const { return palette_; }

  void SetNote(const KVXText& note);  // stands where there are no colours

  std::vector<NativeQuad> GetSelectedColors() const;
  void SelectColor(NativeQuad color);  // alone; or what is most like it
  void SelectWebSafe();
  void SelectNonWebSafe();  // but none that is transparent

 private:
  void Draw(KVXDrawer& drawer) override;
  void DrawCell(KVXDrawer& drawer, TableCell cell, const GRect& rect) override;
  bool Track(const KVXTracker& tracker) override;
  void SelectionChanged() override;
  void PropertyChanged() override;

  void FitRows();
  void SelectOnly(const std::vector<int>& indexes);
  void SelectWhere(bool (*test)(NativeQuad));
  std::optional<NativeQuad> GetCellColor(TableCell cell) const;  // none behind the last colour
  std::optional<NativeQuad> GetColorAt(GPoint point) const;

  void TrackMouseDown(const KVXTracker& tracker);
  void TrackDrag(GPoint point);
  void TrackMouseUp(const KVXTracker& tracker);
  void TrackHover(std::optional<NativeQuad> color);
  void SetDropButton(KVXItemRef button);

  const Actions actions_;
  const SwatchIconHolder mapped_mark_;
  ShownPalette palette_;
  std::string note_;
  KVXItemRef drop_button_;
};
