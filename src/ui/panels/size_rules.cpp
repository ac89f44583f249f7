#include "ui/panels/size_rules.h"

#include <algorithm>

#include "foundation/rounding.h"

namespace {

constexpr int64_t kLargestSide = 8192;

int32_t ToSide(double pixels) { return std::max(1, RoundToLong(pixels)); }

}  // namespace

SizeLimits GetSizeLimits(ImageSize original) {
  const int64_t longer = std::max(original.width, original.height), largest = std::max(kLargestSide, longer);
  return {{int32_t(largest * original.width / longer), int32_t(largest * original.height / longer)},
          100.0 * double(largest) / double(longer)};
}

ImageSize SizeForWidth(ImageSize original, int32_t width) {
  return {width, ToSide(double(width) * original.height / original.width)};
}

ImageSize SizeForHeight(ImageSize original, int32_t height) {
  return {ToSide(double(height) * original.width / original.height), height};
}

ImageSize SizeForPercent(ImageSize original, double percent) { return ScaleSize(original, {percent, percent}); }

double PercentOfWidth(ImageSize original, int32_t width) { return 100.0 * width / original.width; }

bool IsWorthApplying(ImageSize original, ImageSize current, ImageSize wanted, bool has_other_method) {
  return wanted != current || (has_other_method && wanted != original);
}
