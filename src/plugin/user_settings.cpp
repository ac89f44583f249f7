#include "plugin/user_settings.h"

#include <algorithm>

#include "document/image_document.h"
#include "document/interpolation_method.h"
#include "document/settings/default_output_settings.h"
#include "framework/core/properties/property_scope.h"
#include "imaging/colors/srgb_choice.h"
#include "target_settings/last_used_settings.h"
#include "webdoc/output/output_settings_io.h"

namespace {

// Those of each slice. Its group may be another one later.
std::vector<TargetSettings> GetTargets(const CImageDocument& document) {
  std::vector<TargetSettings> targets;
  for (const Vireo::Slice& slice : document.GetAllSlices())
    targets.push_back(WithoutPicture(document.GetTargetSettings(slice.GetGroupID())));
  return targets;
}

}  // namespace

UserSettingsKeeper::UserSettingsKeeper(CImageDocument& document)
    : document_(document),
      targets_(GetTargets(document)),
      output_(document.GetOutputSettings()),
      interpolation_(document.GetInterpolationMethod()) {
  document.AddListener(this);
}

void UserSettingsKeeper::ListenToMessage(MessageId message, void*) {
  if (message == CImageDocument::kSettingsRememberedMessage) Keep();
}

void UserSettingsKeeper::Keep() {
  KeepConvertToSRGB();
  const ResampleMethod method = document_.GetInterpolationMethod();
  if (std::exchange(interpolation_, method) != method)
    GetGlobalProperties().SetInteger(kInterpolationPreference, int32_t(method));
  const OutputSettings& output = document_.GetOutputSettings();
  SetDefaultOutputSettings(WithChanges(GetDefaultOutputSettings(), std::exchange(output_, output), output));
  // Few colours for the logo of a page would spoil the photographs of the next one.
  const std::vector<TargetSettings> targets = GetTargets(document_);
  if (std::ranges::count(targets, targets[0]) == std::ssize(targets))
    KeepTargetSettings(std::exchange(targets_, targets), targets[0]);
}
