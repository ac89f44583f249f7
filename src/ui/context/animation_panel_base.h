#pragma once

#include <memory>

#include "framework/widgets/custom_item.h"

class DialogContext;

// The controls of an animation, as the main dialog knows them. How they work is the business of a subclass, which the
// application brings in with its factory; without one they are hidden. The panel lies on their frame and sets them up
// in Init().
class AnimationPanel : public Trellis::BaseKVXItem {
 public:
  AnimationPanel(DialogContext& context, KVXItemRef item) : BaseKVXItem(item), context_(context) {}

  // Called after every load of the picture, and whenever the settings show another format.
  virtual void SetNonGIFFormat(bool /*is_not_gif*/) {}

 protected:
  DialogContext& GetContext() const { return context_; }

 private:
  DialogContext& context_;
};

using AnimationPanelFactory = std::unique_ptr<AnimationPanel> (*)(DialogContext& context, KVXItemRef item);
void SetAnimationPanelFactory(AnimationPanelFactory factory);
std::unique_ptr<AnimationPanel> CreateAnimationPanel(DialogContext& context,
                                                     KVXItemRef item);  // null without a factory
