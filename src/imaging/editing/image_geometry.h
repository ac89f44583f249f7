// Changes the size of an image together with all of its layers, masks, extra channels and frames. Each call is one step
// for the image's listeners; a failure leaves the image as it was.
#pragma once

#include <cstdint>

#include "imaging/core/image/image.h"
#include "imaging/core/scaling/resample_channel.h"

enum class CropMode {
  kKeepPixels,  // layers go on beyond the image
  kCutPixels,
};

// Makes the rectangle the whole image.
void CropImage(CImage& image, const GRect& rect, CropMode mode = CropMode::kCutPixels,
               LProgressScope* progress = nullptr);

// Gives the image another size and moves everything by `offset`. New parts of the background get the colour.
void ResizeCanvas(CImage& image, int32_t width, int32_t height, GPoint offset, const Tamarind::Color& background,
                  LProgressScope* progress = nullptr);

// Scales everything to a new size.
void ResizeImage(CImage& image, int32_t width, int32_t height, ResampleMethod method,
                 LProgressScope* progress = nullptr);
