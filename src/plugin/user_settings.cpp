#include "plugin/user_settings.h"

#include <algorithm>

#include "document/image_document.h"
#include "document/interpolation_method.h"
#include "document/settings/default_output_settings.h"
#include "foundation/values/value_changes.h"
#include "framework/core/properties/property_scope.h"
#include "imaging/colors/srgb_choice.h"
#include "ui/output/saving/save_dialog.h"
#include "webdoc/output/output_settings_io.h"

namespace {

constexpr const char* kChoices[] = {"UseBoundingBoxOptimization", "UseRedundantPixelRemovalOptimization",
                                    kInterpolationPreference,     kConvertToSRGBKey,
                                    kConvertToSRGBIsChosenKey,    kTypeOfPagesPreference,
                                    kTypeOfPicturesPreference,    kSlicesPreference};

ValueDictionary ReadChoices() {
  ValueDictionary choices;
  for (const char* key : kChoices)
    if (const Value choice = GetGlobalProperties().GetValue(key); !choice.IsVoid()) choices.Set(key, choice);
  return choices;
}

// Few colours for the logo of a page would spoil the photographs of the next one.
bool HasOneSettingForAll(const CImageDocument& document) {
  const auto get_settings = [&](const Vireo::Slice& slice) {
    return WithoutPicture(document.GetTargetSettings(slice.GetGroupID()));
  };
  const std::vector<Vireo::Slice> slices = document.GetAllSlices();
  return std::ranges::all_of(slices, [&](const auto& slice) { return get_settings(slice) == get_settings(slices[0]); });
}

}  // namespace

StUserSettings::StUserSettings() : before_{ReadChoices(), GetDefaultOutputSettings(), GetLastUsedSettings()} {}

StUserSettings::~StUserSettings() {
  SetLastUsedSettings(std::move(after_.last_used));
  try {
    SetDefaultOutputSettings(after_.output);
    const ValueDictionary now = ReadChoices();
    for (const char* key : kChoices)
      if (now.Get(key) != after_.choices.Get(key)) GetGlobalProperties().SetValue(key, after_.choices.Get(key));
  } catch (...) {  // what held last is then stored as the choice
  }
}

StUserSettings::Seen StUserSettings::LookAt(const CImageDocument& document) {
  ValueDictionary choices = ReadChoices();
  choices.Set(kInterpolationPreference, int32_t(document.GetInterpolationMethod()));
  return {choices, document.GetOutputSettings(), document.GetOptimizationSettings()};
}

void StUserSettings::WindowOpens(CImageDocument& document) {
  at_opening_ = LookAt(document);
  document.AddListener(this);
}

void StUserSettings::ListenToMessage(MessageId message, void* document) {
  if (message == CImageDocument::kSettingsRememberedMessage) KeepChanges(*static_cast<CImageDocument*>(document));
}

void StUserSettings::KeepChanges(const CImageDocument& document) {
  const Seen now = LookAt(document);
  after_.choices = WithChanges(before_.choices, at_opening_.choices, now.choices);
  after_.output = WithChanges(before_.output, at_opening_.output, now.output);
  if (!HasOneSettingForAll(document)) return;
  const SliceGroupID group = document.GetAllSlices()[0].GetGroupID();
  SetLastUsedSettings(before_.last_used);
  KeepTargetChanges(at_opening_.targets.GetTargetSettings(group), now.targets.GetTargetSettings(group));
  after_.last_used = GetLastUsedSettings();
}
