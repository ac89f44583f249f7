#pragma once

#include <bit>
#include <cstdint>
#include <span>
#include <vector>

#include "metadata/exif/exif_field.h"

// The EXIF block of an image file, which is a small TIFF file without a picture. Fields come in any order; of two with
// the same tag the first one counts. Numbers that a field can't hold become the nearest one that it can.
std::vector<uint8_t> WriteExifBlock(std::span<const ExifField> fields, std::endian order);
