#pragma once

#include "foundation/values/value.h"
#include "framework/core/listener.h"
#include "target_settings/last_used_settings.h"
#include "target_settings/optimization_settings.h"
#include "webdoc/output/output_settings.h"

class CImageDocument;

// The user's settings for the pictures to come: how each format is optimised, the output settings of new documents, how
// pictures are resampled and frames cut down, whether colours are converted to sRGB, and what a save begins with. A run
// may write there what the editor, a document or a recording brings. At the end of the block all is as it was before,
// but for what the user has changed in the window and kept.
class StUserSettings : private SListener {
 public:
  StUserSettings();
  ~StUserSettings() override;

  void WindowOpens(CImageDocument& document);        // from here on it is the user who changes them
  void KeepChanges(const CImageDocument& document);  // also whenever he has the document remember its settings

 private:
  struct Settings {
    ValueDictionary choices;
    OutputSettings output;
    LastUsedSettings last_used;
  };
  struct Seen {
    ValueDictionary choices;
    OutputSettings output;
    COptimizationSettings targets;
  };
  static Seen LookAt(const CImageDocument& document);

  void ListenToMessage(MessageId message, void* document) override;

  const Settings before_;
  Settings after_ = before_;
  Seen at_opening_;
};
