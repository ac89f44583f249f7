// What clicks and drags of the tools come to. Points are those of a pane's view.
#pragma once

#include <optional>
#include <vector>

#include "target_settings/slice_id.h"
#include "ui/panes/pane_view.h"

namespace Vireo {
class SliceList;
}

// A change of zoom, and the frame that shows it by moving from one rectangle to another.
struct ZoomMove {
  double zoom;
  GPoint anchor;
  GRect from;
  GRect to;

  int32_t CountSteps() const;  // in which no edge moves by much more than a pixel
  GRect GetFrame(int32_t step) const;
};

bool IsClick(GPoint press, GPoint release);  // no hand keeps quite still

// The dragged rectangle fills the view; a drag too thin for that is a click, and goes one step in. Nothing for a
// rectangle outside the view.
std::optional<ZoomMove> PlanZoomIn(const PaneView& view, GPoint press, GPoint release);
ZoomMove PlanZoomOut(const PaneView& view, GPoint point);

// The anchor of a change of zoom that leaves what lies at the point where it is.
GPoint FindAnchorToStayAt(const PaneView& view, GPoint point, double zoom);

// The selection after a click, which takes the front-most slice, or a drag, which takes all that it touches. With
// `add` they are toggled in the present selection.
std::vector<SliceID> SelectSlices(const Vireo::SliceList& slices, std::vector<SliceID> selection, const PaneView& view,
                                  GPoint press, GPoint release, bool add);
