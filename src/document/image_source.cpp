#include "document/image_source.h"

#include "framework/core/progress_scope.h"
#include "imaging/core/image/image.h"

int64_t ImageSource::GetImageMemorySize() const {
  return int64_t{scaled_.size.width} * scaled_.size.height * (HasTransparency() ? 4 : 3);
}

std::unique_ptr<CImage> ImageSource::MakeImage(ResampleMethod method, LProgressScope& progress) {
  try {
    std::unique_ptr<CImage> image = BuildImage(method, progress);
    progress.SetProgress(1);
    last_made_ = scaled_;
    return image;
  } catch (...) {
    scaled_ = last_made_;
    throw;
  }
}
