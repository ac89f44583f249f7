#include "imaging/colors/srgb_choice.h"

#include "framework/core/properties/property_scope.h"

namespace {

constexpr char kDecided[] = "convertTosRGB/decided", kUsual[] = "convertTosRGB/usual";  // these aren't stored

// Older preferences were on by themselves, and only users switched them off.
bool HasChosen() {
  return GetGlobalProperties().GetBoolean(kConvertToSRGBIsChosenKey,
                                          !GetGlobalProperties().GetBoolean(kConvertToSRGBKey, true));
}

void SetForRun(const char* key, const Value& on) {
  const bool before = IsConvertToSRGBOn();
  GetTransientProperties().SetValue(key, on);
  if (IsConvertToSRGBOn() != before) GetGlobalProperties().BroadcastPropertyChanged(kConvertToSRGBKey);
}

}  // namespace

bool IsConvertToSRGBOn() {
  const PropertyScope& run = GetTransientProperties();
  const bool preference = GetGlobalProperties().GetBoolean(kConvertToSRGBKey, false);
  return run.GetBoolean(kDecided, HasChosen() ? preference : run.GetBoolean(kUsual, preference));
}

void DecideConvertToSRGB(std::optional<bool> on) {
  SetForRun(kUsual, Value());  // was so for the settings of an earlier document
  SetForRun(kDecided, on ? Value(*on) : Value());
}

// Switching it back to what is usual is no choice: other settings would be stuck with it.
void ChooseConvertToSRGB(bool on) {
  GetTransientProperties().RemoveValue(kDecided);
  GetGlobalProperties().SetValue(kConvertToSRGBIsChosenKey, on != GetTransientProperties().GetBoolean(kUsual, !on));
  GetGlobalProperties().SetValue(kConvertToSRGBKey, on);
}

void SetUsualConvertToSRGB(bool on) { SetForRun(kUsual, on); }
