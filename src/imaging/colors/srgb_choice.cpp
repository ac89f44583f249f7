#include "imaging/colors/srgb_choice.h"

#include "framework/core/properties/property_scope.h"

namespace {

constexpr char kIsChosen[] = "shouldConvertTosRGB/isChosen";  // whether the user has ever chosen the preference
constexpr char kDecided[] = "convertTosRGB/decided", kUsual[] = "convertTosRGB/usual";  // these aren't stored

// Older preferences were on by themselves, and only users switched them off.
bool HasChosen() {
  const bool is_chosen =
      GetGlobalProperties().GetBoolean(kIsChosen, !GetGlobalProperties().GetBoolean(kConvertToSRGBKey, true));
  return GetTransientProperties().GetBoolean(kIsChosen, is_chosen);
}

void SetForRun(const char* key, const Value& on) {
  const bool before = IsConvertToSRGBOn();
  GetTransientProperties().SetValue(key, on);
  if (IsConvertToSRGBOn() != before) GetGlobalProperties().BroadcastPropertyChanged(kConvertToSRGBKey);
}

}  // namespace

bool IsConvertToSRGBOn() {
  const PropertyScope& run = GetTransientProperties();
  const bool preference = run.GetBoolean(kConvertToSRGBKey, GetGlobalProperties().GetBoolean(kConvertToSRGBKey, false));
  return run.GetBoolean(kDecided, HasChosen() ? preference : run.GetBoolean(kUsual, preference));
}

void DecideConvertToSRGB(std::optional<bool> on) {
  for (const char* key : {kIsChosen, kConvertToSRGBKey, kUsual}) SetForRun(key, Value());  // of an earlier document
  SetForRun(kDecided, on ? Value(*on) : Value());
}

// Switching it back to what is usual is no choice: other settings would be stuck with it.
void ChooseConvertToSRGB(bool on) {
  GetTransientProperties().SetValue(kIsChosen, on != GetTransientProperties().GetBoolean(kUsual, !on));
  GetTransientProperties().SetValue(kConvertToSRGBKey, on);
  GetTransientProperties().RemoveValue(kDecided);
  GetGlobalProperties().BroadcastPropertyChanged(kConvertToSRGBKey);
}

void KeepConvertToSRGB() {
  for (const char* key : {kIsChosen, kConvertToSRGBKey})
    if (const Value chosen = GetTransientProperties().GetValue(key); !chosen.IsVoid())
      GetGlobalProperties().SetValue(key, chosen);
}

void SetUsualConvertToSRGB(bool on) { SetForRun(kUsual, on); }
