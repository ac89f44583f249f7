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

constexpr const char* kChoices[] = {"UseBoundingBoxOptimization",
                                    "UseRedundantPixelRemovalOptimization",
                                    kConvertToSRGBKey,
                                    kConvertToSRGBIsChosenKey,
                                    kTypeOfPagesPreference,
                                    kTypeOfPicturesPreference,
                                    kSlicesPreference};

ValueDictionary ReadChoices() {
  ValueDictionary choices;
  for (const char* key : kChoices)
    if (const Value choice = GetGlobalProperties().GetValue(key); !choice.IsVoid()) choices.Set(key, choice);
  return choices;
}

// Few colours for the logo of a page would spoil the photographs of the next one.
bool HasOneSettingForAll(const CImageDocument& document) {
  return std::ranges::all_of(document.GetAllSlices(), [&](const Vireo::Slice& slice) {
    return document.GetTargetSettings(slice.GetGroupID()) == document.GetFirstSelectedSettings();
  });
}

}  // namespace

StUserSettings::StUserSettings() : choices_(ReadChoices()), last_used_(GetLastUsedSettings()) {}

StUserSettings::~StUserSettings() {
  SetLastUsedSettings(std::move(last_used_));
  try {
    const ValueDictionary now = ReadChoices();
    for (const char* key : kChoices)
      if (now.Get(key) != choices_.Get(key)) GetGlobalProperties().SetValue(key, choices_.Get(key));
  } catch (...) {  // what held last is then stored as the choice
  }
}

void StUserSettings::WindowOpens(const CImageDocument& document) {
  at_opening_ = {ReadChoices(), document.GetOptimizationSettings(), document.GetOutputSettings(),
                 document.GetInterpolationMethod()};
}

void StUserSettings::KeepChanges(const CImageDocument& document) {
  choices_ = WithChanges(choices_, at_opening_.choices, ReadChoices());
  SetDefaultOutputSettings(WithChanges(GetDefaultOutputSettings(), at_opening_.output, document.GetOutputSettings()));
  if (document.GetInterpolationMethod() != at_opening_.interpolation)
    StoreInterpolationMethod(document.GetInterpolationMethod());
  if (!HasOneSettingForAll(document)) return;
  const std::set<SliceGroupID> selected = document.GetSelectedTargetKeys();
  const SliceGroupID group = selected.empty() ? kDefaultSliceGroup : *selected.begin();
  KeepTargetChanges(at_opening_.targets.GetTargetSettings(group), document.GetTargetSettings(group));
  last_used_ = GetLastUsedSettings();
}
