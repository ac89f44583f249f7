#pragma once

#include <vector>

#include "framework/core/listener.h"
#include "imaging/pixels/scaling/resample_channel.h"
#include "target_settings/target_settings.h"
#include "webdoc/output/output_settings.h"

class CImageDocument;

// Puts into the user's settings for the pictures to come what he has changed in a window: how each format is optimised,
// the output settings of new documents, how pictures are resampled, and whether colours are converted to sRGB. Nothing
// else changes them, so there is nothing to put back after Cancel.
class UserSettingsKeeper : private SListener {
 public:
  explicit UserSettingsKeeper(CImageDocument& document);  // from here on it is the user who changes it

  void Keep();  // also whenever he has the document remember its settings

 private:
  void ListenToMessage(MessageId message, void*) override;

  CImageDocument& document_;
  // As they were at first, or when they were last kept.
  std::vector<TargetSettings> targets_;  // of each slice
  OutputSettings output_;
  ResampleMethod interpolation_;
};
