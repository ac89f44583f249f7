#include "plugin/editor/host_color_picker.h"

#include "foundation/text/native_text.h"

namespace {

VDColorRequest MakeRequest(int32_t selector, NativeQuad color) {
  return {sizeof(VDColorRequest), 1, selector, 0, "", {color.red, color.green, color.blue, 0}};
}

NativeQuad GetColor(const VDColorRequest& request) {
  return {uint8_t(request.components[2]), uint8_t(request.components[1]), uint8_t(request.components[0]), 255};
}

}  // namespace

bool VandelColorPickerHandler::ChooseColor(const ZString& prompt, const RGBColor& initial, RGBColor& chosen) {
  constexpr size_t kLongestPrompt = 254;
  const std::string text(TruncateNativeText(prompt.ToNativeString(), kLongestPrompt));
  VDColorRequest request = MakeRequest(kVDColorPick, initial.ToPixel());
  request.prompt = text.c_str();
  if (services_(&request) != 0) return false;
  chosen = RGBColor(GetColor(request));
  return true;
}

NativeQuad GetEditorColor(VDColorServicesProc services, int32_t which) {
  VDColorRequest request = MakeRequest(kVDColorSpecial, NativeQuad::FromNumber(0xFFFFFFFF));
  request.special_color = which;
  if (services) services(&request);
  return GetColor(request);
}
