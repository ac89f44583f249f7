#pragma once

#include <functional>
#include <vector>

#include "framework/core/progress_scope.h"

// The effects that one call has to draw. Each gets an equal share of the progress, so they are counted first.
class EffectSteps {
 public:
  using Step = std::function<void(LProgressScope* progress)>;

  void Add(Step step) { steps_.push_back(std::move(step)); }

  void Run(LProgressScope* progress) const {
    for (size_t i = 0; i < steps_.size(); ++i) {
      LProgressScope share(progress, double(i + 1) / double(steps_.size()));
      steps_[i](&share);
      share.SetProgress(1);  // also of a step that found nothing to draw
    }
  }

 private:
  std::vector<Step> steps_;
};
