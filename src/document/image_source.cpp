#include "document/image_source.h"

#include "framework/core/progress_scope.h"
#include "imaging/core/image/image.h"

void ImageSource::SetScaled(const Scaled& scaled) {
  previous_scaled_ = scaled_;
  scaled_ = scaled;
}

int64_t ImageSource::GetImageMemorySize() const {
  return int64_t{scaled_.size.width} * scaled_.size.height * (HasTransparency() ? 4 : 3);
}

std::unique_ptr<CImage> ImageSource::MakeImage(ResampleMethod method, LProgressScope& progress) {
  try {
    std::unique_ptr<CImage> image = BuildImage(method, progress);
    progress.SetProgress(1);
    return image;
  } catch (...) {
    scaled_ = previous_scaled_;
    throw;
  }
}
