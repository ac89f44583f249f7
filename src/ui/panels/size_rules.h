#pragma once

#include "document/image_scale.h"

// The arithmetic of the Image Size page. A side that follows from another number is rounded, and has at least one
// pixel.

// With its proportions kept a picture grows to 8192 pixels a side. One that is larger may keep its size.
struct SizeLimits {
  ImageSize largest;
  double largest_percent;
};
SizeLimits GetSizeLimits(ImageSize original);

ImageSize SizeForWidth(ImageSize original, int32_t width);
ImageSize SizeForHeight(ImageSize original, int32_t height);
ImageSize SizeForPercent(ImageSize original, double percent);
double PercentOfWidth(ImageSize original, int32_t width);

// Whether making the picture anew would change it. The method of resampling doesn't at the original size.
bool IsWorthApplying(ImageSize original, ImageSize current, ImageSize wanted, bool has_other_method);
