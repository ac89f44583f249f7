#include "ui/panes/color_swatch.h"

#include "foundation/regions/rect_fitting.h"
#include "framework/core/properties/property_values.h"
#include "framework/dialogs/color_picker.h"
#include "ui/panes/tools/eyedropper_color.h"

ForegroundColorSwatch::ForegroundColorSwatch(KVXItemRef item)
    : BaseKVXItem(item), LPropertyListener(kEyedropperColorKey, GetGlobalProperties()) {
  StartListening();
}

void ForegroundColorSwatch::Draw(KVXDrawer& drawer) {
  drawer.SetStandardColor(kKVXColorBlack);
  drawer.FrameRect(InsetRect(GetLocalRect(), 1));
  drawer.SetStandardColor(kKVXColorWhite);
  drawer.FrameRect(InsetRect(GetLocalRect(), 2));
  drawer.SetColor(GetEyedropperColor());
  drawer.FillRect(InsetRect(GetLocalRect(), 3));
}

bool ForegroundColorSwatch::Track(const KVXTracker& tracker) {
  if (tracker.action != kKVXActionPress) return false;
  RGBColor color(GetEyedropperColor());
  if (PickColour(
          NanoTrellis::LocalizeStringKey("$$$/Trimwell/SetEyedropperColor/Prompt=Choose a new eyedropper color:"),
          color, color))
    PickEyedropperColor(color.ToPixel(), true);
  return false;
}
