// Cameras store what the sensor saw, and beside it how the camera was held.
#pragma once

#include <cstdint>
#include <span>

#include "host/documents/picture.h"

inline constexpr int kUprightOrientation = 1;

// The orientation, 1 to 8, in the data of an EXIF marker; 0 when it doesn't say.
int ReadExifOrientation(std::span<const uint8_t> marker);

// The picture as it was seen.
Picture Reorient(Picture picture, int orientation);
