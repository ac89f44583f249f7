#pragma once

#include "framework/core/properties/property_scope.h"

class ImageController;

// While a property of the default scope is on, a window that shows only the original shows the result in its place. It
// goes back at the end of the block at the latest.
class StSetupImageWindowForOptimizedPreview : private SListener {
 public:
  StSetupImageWindowForOptimizedPreview(ImageController& previews, Atom key);
  ~StSetupImageWindowForOptimizedPreview() override;

 private:
  void ListenToMessage(MessageId message, void* parameter) override;
  void ShowResult(bool wanted);

  PropertyScope& scope_ = GetDefaultProperties();
  const Atom key_;
  ImageController& previews_;
  bool has_switched_ = false;
};
