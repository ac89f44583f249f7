#include "imaging/colors/srgb_choice.h"

#include "api/property_procedures.h"
#include "framework/core/properties/property_scope.h"

namespace {

constexpr char kIsChosen[] = "shouldConvertTosRGB/isChosen";  // else the preference says nothing
// These aren't stored.
constexpr char kAnswer[] = "convertTosRGB/answer", kEditors[] = "convertTosRGB/editors",
               kUsual[] = "convertTosRGB/usual";

void SetForRun(const char* key, const Value& value) {
  const bool before = IsConvertToSRGBOn();
  GetTransientProperties().SetValue(key, value);
  if (IsConvertToSRGBOn() != before) GetTransientProperties().BroadcastPropertyChanged(kConvertToSRGBKey);
}

}  // namespace

int32_t GetConversionToSRGB() {
  const PropertyScope& user = GetGlobalProperties();
  const bool on = user.GetBoolean(kConvertToSRGBKey, true);
  // Older preferences were on by themselves, and only users switched them off.
  const int32_t preference = user.GetBoolean(kIsChosen, !on) ? on : kVDConvertUnlessEmbedded;
  return GetTransientProperties().GetInteger(kAnswer, preference);
}

bool IsConvertToSRGBOn() {
  const int32_t answer = GetConversionToSRGB();
  return answer == kVDConvertUnlessEmbedded ? GetTransientProperties().GetBoolean(kUsual, false) : answer != 0;
}

void DecideConvertToSRGB(std::optional<intptr_t> answer) {
  for (const char* key : {kAnswer, kEditors}) SetForRun(key, answer ? Value(int32_t(*answer)) : Value());
}

// Switching it back to the editor's answer or to what is usual is no choice: other settings would be stuck with it.
void ChooseConvertToSRGB(bool on) {
  const PropertyScope& run = GetTransientProperties();
  const bool is_usual = run.GetInteger(kEditors, kVDConvertUnlessEmbedded) != on && run.GetBoolean(kUsual, !on) == on;
  SetForRun(kAnswer, is_usual ? kVDConvertUnlessEmbedded : int32_t{on});
}

void KeepConvertToSRGB() {
  const PropertyScope& run = GetTransientProperties();
  if (run.GetValue(kAnswer) == run.GetValue(kEditors)) return;
  GetGlobalProperties().SetValue(kIsChosen, GetConversionToSRGB() != kVDConvertUnlessEmbedded);
  GetGlobalProperties().SetValue(kConvertToSRGBKey, IsConvertToSRGBOn());
}

void SetUsualConvertToSRGB(bool on) { SetForRun(kUsual, on); }
