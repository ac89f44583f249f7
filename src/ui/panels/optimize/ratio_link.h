#pragma once

#include "framework/core/properties/property_scope.h"

// Keeps three whole-number properties in step: a setting, the adjusted value at the other end of its range, and the
// ratio of the two in percent. Reversed, both count down from the maximum. The adjusted value never passes the setting;
// it follows it at the same ratio, unless the user holds it back.
class RatioPropertyAdapter : private SListener {
 public:
  struct Keys {
    Atom ratio, adjusted, setting;
  };

  RatioPropertyAdapter(PropertyScope& scope, Keys keys, bool reversed, int32_t maximum, bool (*is_held_back)());

 private:
  void ListenToMessage(MessageId message, void* parameter) override;
  void ComputeAdjusted();
  void ComputeRatio();

  int32_t Get(Atom key) const { return scope_.GetInteger(key, 0); }
  int32_t Turned(int32_t value) const { return reversed_ ? maximum_ - value : value; }

  PropertyScope& scope_;
  const Keys keys_;
  const bool reversed_;
  const int32_t maximum_;
  bool (*const is_held_back_)();
};
