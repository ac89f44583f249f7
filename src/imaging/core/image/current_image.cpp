#include "imaging/core/image/current_image.h"

#include <atomic>

#include "imaging/core/image/image.h"

namespace {

std::atomic<CImage*> current_image = nullptr;

SBroadcaster& GetBroadcaster() {
  static SBroadcaster broadcaster;
  return broadcaster;
}

void SwitchTo(CImage* image) noexcept {
  current_image = image;
  GetBroadcaster().BroadcastMessageNoThrow(kCurrentImageChangedMessage);
}

}  // namespace

CImage* GetCurrentImage() { return current_image; }

void SetCurrentImage(CImage* image) {
  CImage* const old_image = current_image;
  if (image == old_image) return;
  try {
    if (old_image) old_image->CommitExtensionEdits();
  } catch (...) {
    SwitchTo(image);
    throw;
  }
  SwitchTo(image);
}

void ForgetCurrentImage(const CImage& image) noexcept {
  if (current_image == &image) SwitchTo(nullptr);
}

void AddCurrentImageListener(SListener* listener) { GetBroadcaster().AddListener(listener); }
