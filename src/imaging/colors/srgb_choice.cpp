#include "imaging/colors/srgb_choice.h"

#include "framework/core/properties/property_scope.h"

namespace {

constexpr char kIsChosen[] = "shouldConvertTosRGB/isChosen";  // else the preference says nothing
constexpr char kDecided[] = "convertTosRGB/decided", kUsual[] = "convertTosRGB/usual";  // these aren't stored

void SetForRun(const char* key, const Value& on) {
  const bool before = IsConvertToSRGBOn();
  GetTransientProperties().SetValue(key, on);
  if (IsConvertToSRGBOn() != before) GetTransientProperties().BroadcastPropertyChanged(kConvertToSRGBKey);
}

}  // namespace

bool IsConvertToSRGBOn() {
  const PropertyScope& run = GetTransientProperties();
  const bool chooses_now = run.HasProperty(kIsChosen);
  if (!chooses_now && run.HasProperty(kDecided)) return run.GetBoolean(kDecided);
  const PropertyScope& user = chooses_now ? run : GetGlobalProperties();
  const bool preference = user.GetBoolean(kConvertToSRGBKey, false);
  // Older preferences were on by themselves, and only users switched them off.
  const bool is_chosen = user.GetBoolean(kIsChosen, !user.GetBoolean(kConvertToSRGBKey, true));
  return is_chosen ? preference : run.GetBoolean(kUsual, preference);
}

void DecideConvertToSRGB(std::optional<bool> on) {
  for (const char* key : {kIsChosen, kConvertToSRGBKey, kUsual}) SetForRun(key, Value());  // of an earlier document
  SetForRun(kDecided, on ? Value(*on) : Value());
}

// Switching it back to what is usual is no choice: other settings would be stuck with it.
void ChooseConvertToSRGB(bool on) {
  GetTransientProperties().SetValue(kIsChosen, on != GetTransientProperties().GetBoolean(kUsual, !on));
  GetTransientProperties().SetValue(kConvertToSRGBKey, on);
}

void KeepConvertToSRGB() {
  const PropertyScope& run = GetTransientProperties();
  if (!run.HasProperty(kIsChosen) || run.GetValue(kConvertToSRGBKey) == run.GetValue(kDecided)) return;
  for (const char* key : {kIsChosen, kConvertToSRGBKey}) GetGlobalProperties().SetValue(key, run.GetValue(key));
}

void SetUsualConvertToSRGB(bool on) { SetForRun(kUsual, on); }
