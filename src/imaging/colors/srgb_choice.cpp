#include "imaging/colors/srgb_choice.h"

#include "api/property_procedures.h"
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
  const PropertyScope& newest = run.HasProperty(kIsChosen) ? run : GetGlobalProperties();
  const bool answer = newest.GetBoolean(kConvertToSRGBKey, false);
  // Older preferences were on by themselves, and only users switched them off.
  const bool is_chosen = newest.GetBoolean(kIsChosen, !newest.GetBoolean(kConvertToSRGBKey, true));
  return is_chosen ? answer : run.GetBoolean(kUsual, answer);
}

void DecideConvertToSRGB(std::optional<intptr_t> answer) {
  const bool is_usual = answer == kVDConvertUnlessEmbedded;
  const Value on = answer && !is_usual ? Value(*answer != 0) : Value();
  for (const char* key : {kConvertToSRGBKey, kDecided}) SetForRun(key, on);
  SetForRun(kIsChosen, answer ? Value(!is_usual) : Value());
}

// Switching it back to what is usual is no choice: other settings would be stuck with it.
void ChooseConvertToSRGB(bool on) {
  GetTransientProperties().SetValue(kIsChosen, on != GetTransientProperties().GetBoolean(kUsual, !on));
  GetTransientProperties().SetValue(kConvertToSRGBKey, on);
}

void KeepConvertToSRGB() {
  const PropertyScope& run = GetTransientProperties();
  if (run.GetValue(kConvertToSRGBKey) == run.GetValue(kDecided)) return;
  for (const char* key : {kIsChosen, kConvertToSRGBKey}) GetGlobalProperties().SetValue(key, run.GetValue(key));
}

void SetUsualConvertToSRGB(bool on) { SetForRun(kUsual, on); }
