/*
 * Each request moves the firing time; the first SpendTime at or past it fires.
 */
#include "framework/core/delayed_preview.h"

void DelayedPreview::Schedule(int32_t milliseconds) {
  fire_time_ = clock_() + int64_t(milliseconds) * 1'000'000;
  StartRepeating();
}

void DelayedPreview::SpendTime() {
  if (clock_() < fire_time_) return;
  // Stopped first, because Fire may schedule again.
  StopRepeating();
  Fire();
}
