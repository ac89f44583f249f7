#include "ui/panels/optimize/ratio_link.h"

#include <algorithm>

#include "foundation/rounding.h"

RatioPropertyAdapter::RatioPropertyAdapter(PropertyScope& scope, Keys keys, bool reversed, int32_t maximum,
                                           bool (*is_held_back)())
    : scope_(scope), keys_(keys), reversed_(reversed), maximum_(maximum), is_held_back_(is_held_back) {
  ComputeAdjusted();
  for (Atom key : {keys_.ratio, keys_.adjusted, keys_.setting}) scope_.AddPropertyListener(key, this);
}

void RatioPropertyAdapter::ListenToMessage(MessageId message, void* parameter) {
  if (message != PropertyChangedMessage()) return;
  const StChangeListening deaf(*this, false);
  const Atom key = ChangedProperty(parameter);
  key == keys_.adjusted || (key == keys_.setting && is_held_back_()) ? ComputeRatio() : ComputeAdjusted();
}

void RatioPropertyAdapter::ComputeAdjusted() {
  const int32_t share = RoundToLong(double(Turned(Get(keys_.setting))) * Get(keys_.ratio) / 100);
  scope_.SetInteger(keys_.adjusted, Turned(std::clamp(share, 0, maximum_)));
}

void RatioPropertyAdapter::ComputeRatio() {
  const int32_t whole = Turned(Get(keys_.setting));
  if (Turned(Get(keys_.adjusted)) > whole) scope_.SetInteger(keys_.adjusted, Get(keys_.setting));
  if (whole != 0) scope_.SetInteger(keys_.ratio, RoundToLong(100.0 * Turned(Get(keys_.adjusted)) / whole));
}
