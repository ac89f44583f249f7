#pragma once

#include "foundation/values/value.h"
#include "imaging/pixels/scaling/resample_channel.h"
#include "target_settings/last_used_settings.h"
#include "target_settings/optimization_settings.h"
#include "webdoc/output/output_settings.h"

class CImageDocument;

// The user's settings for the pictures to come: how each format is optimised, the output settings of new documents, how
// pictures are resampled and frames cut down, and whether colours are converted to sRGB. A run may write there what the
// editor, a document or a recording brings. At the end of the block all is as it was before, but for what the user has
// changed in the window and kept.
class StUserSettings {
 public:
  StUserSettings();
  ~StUserSettings();
  StUserSettings(const StUserSettings&) = delete;
  StUserSettings& operator=(const StUserSettings&) = delete;

  void WindowOpens(const CImageDocument& document);  // from here on it is the user who changes them
  void KeepChanges(const CImageDocument& document);

 private:
  struct Seen {
    ValueDictionary choices;
    COptimizationSettings targets;
    OutputSettings output;
    ResampleMethod interpolation;
  };

  ValueDictionary choices_;
  LastUsedSettings last_used_;
  Seen at_opening_;
};
