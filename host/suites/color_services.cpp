#include "api/color_services.h"

#include <algorithm>

#include "api/kvx_basic.h"
#include "host/suites/procedures.h"

namespace {

void Answer(VDColorRequest& request, KVXColor color) {
  std::ranges::copy(std::initializer_list<uint16_t>{color.red, color.green, color.blue, 0}, request.components);
}

VDError Pick(VDColorRequest& request) {
  Session& session = CurrentSession();
  const auto component = [&](int i) { return uint8_t(std::min<uint16_t>(request.components[i], 255)); };
  KVXColor color = {component(0), component(1), component(2)};
  if (!session.window->desktop.ChooseColor(request.prompt, &color, nullptr)) return kVDErrorUserCanceled;
  Answer(request, color);
  return kVDNoError;
}

}  // namespace

// Our editor has no tools, so its colours stay black on white.
VDError AnswerColorRequest(VDColorRequest* request) {
  if (request == nullptr || request->size < sizeof(VDColorRequest)) return kVDErrorBadParameter;
  if (request->selector == kVDColorPick) return Pick(*request);
  if (request->selector != kVDColorSpecial) return kVDErrorBadParameter;
  Answer(*request, request->special_color == kVDColorForeground ? KVXColor{0, 0, 0} : KVXColor{255, 255, 255});
  return kVDNoError;
}
