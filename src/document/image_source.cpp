#include "document/image_source.h"

#include "framework/core/progress_scope.h"
#include "imaging/core/image/image.h"

void ImageSource::SetScaledSize(ImageSize size) {
  previous_scaled_size_ = scaled_size_;
  scaled_size_ = size;
}

int64_t ImageSource::GetImageMemorySize() const {
  return int64_t{scaled_size_.width} * scaled_size_.height * (HasTransparency() ? 4 : 3);
}

std::unique_ptr<CImage> ImageSource::MakeImage(ResampleMethod method, LProgressScope& progress) {
  try {
    std::unique_ptr<CImage> image = BuildImage(method, progress);
    progress.SetProgress(1);
    return image;
  } catch (...) {
    scaled_size_ = previous_scaled_size_;
    throw;
  }
}
