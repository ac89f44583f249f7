#pragma once

#include <cstdint>

#include "framework/core/periodical.h"
#include "platform/clock.h"

// Acts once, some time after the last request, so that a burst of edits costs one preview.
class DelayedPreview : public LPeriodical {
 public:
  using Clock = int64_t (*)();  // nanoseconds

  explicit DelayedPreview(Clock clock = platform::SteadyNanoseconds) : clock_(clock) {}

  void Schedule(int32_t milliseconds);  // in place of an earlier request
  void Cancel() { StopRepeating(); }
  void SpendTime() override;

 protected:
  virtual void Fire() = 0;  // may schedule again

 private:
  const Clock clock_;
  int64_t fire_time_ = 0;
};
