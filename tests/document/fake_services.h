#pragma once

#include "document/host_services.h"

// An editor without presets, for as long as the object lives.
class FakeServices : public HostServices {
 public:
  NanoTrellis::UnicodeString GetHostName() const override { return u"Editor"; }
  DirectoryPath GetOptimizedSettingsFolder(bool) const override { return {}; }
  DirectoryPath GetOptimizedColorsFolder(bool) const override { return {}; }
  void ShowMessage(const NanoTrellis::UnicodeString&) const override {}
};
