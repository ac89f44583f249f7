#include "ui/panes/tools/eyedropper_color.h"

#include "document/composite_color.h"
#include "document/host_services.h"
#include "framework/core/properties/property_values.h"

NativeQuad GetEyedropperColor() {
  NativeQuad color{.alpha = 255};
  GetPixelProperty(GetGlobalProperties(), kEyedropperColorKey, color);
  return color;
}

void PublishColor(std::optional<NativeQuad> color) {
  CompositeColorSample{color.has_value(), color.value_or(NativeQuad{})}.Store();
}
