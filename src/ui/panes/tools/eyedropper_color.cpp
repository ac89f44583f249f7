#include "ui/panes/tools/eyedropper_color.h"

#include "document/composite_color.h"
#include "document/host_services.h"
#include "framework/core/properties/property_values.h"

namespace {
constexpr char kOutsideSelectionKey[] = "ForegroundColorOutsideSelection";
}

NativeQuad GetEyedropperColor() {
  NativeQuad color{.alpha = 255};
  GetPixelProperty(GetGlobalProperties(), kEyedropperColorKey, color);
  return color;
}

void PickEyedropperColor(NativeQuad color, bool in_selection) {
  GetGlobalProperties().SetInteger(kOutsideSelectionKey, !in_selection);  // first: the colour's listeners ask for it
  SetPixelProperty(GetGlobalProperties(), kEyedropperColorKey, color);
}

bool IsEyedropperColorOfSelection() { return !GetGlobalProperties().GetBoolean(kOutsideSelectionKey, false); }

void PublishColor(std::optional<NativeQuad> color) {
  CompositeColorSample{color.has_value(), color.value_or(NativeQuad{})}.Store();
}
