#pragma once

#include <memory>

#include "framework/dialogs/item_ref.h"
#include "ui/panes/tools/tool_manager.h"

class DialogContext;

// Each tool switches its button on while it is current.

// Scrolls. A double click on its button fits the picture into the active pane.
std::unique_ptr<Tool> MakeHandTool(KVXItemRef button, const DialogContext& context);
// Zooms in on a point or a dragged rectangle, and with Alt out. A double click on its button goes to 100 %.
std::unique_ptr<Tool> MakeZoomTool(KVXItemRef button, const DialogContext& context);
// Selects slices by click or marquee, with Shift in addition. A double click opens the options of the slice there, and
// with Shift of all that are selected.
std::unique_ptr<Tool> MakeSliceSelectionTool(KVXItemRef button);
// Picks the eyedropper colour from the last point of a drag that isn't transparent.
std::unique_ptr<Tool> MakeEyeDropperTool(KVXItemRef button);
