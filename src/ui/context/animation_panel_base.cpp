#include "ui/context/animation_panel_base.h"

namespace {
AnimationPanelFactory installed_factory = nullptr;
}

void SetAnimationPanelFactory(AnimationPanelFactory factory) { installed_factory = factory; }

std::unique_ptr<AnimationPanel> CreateAnimationPanel(DialogContext& context, KVXItemRef item) {
  return installed_factory ? installed_factory(context, item) : nullptr;
}
