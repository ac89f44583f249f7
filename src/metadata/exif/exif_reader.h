#pragma once

#include <cstdint>
#include <span>
#include <vector>

#include "foundation/text/string_key.h"
#include "metadata/exif/exif_field.h"

// The fields of an EXIF block, in its order; unknown ones are left out, and the contents of maker notes. What is
// damaged is left out, too, and a warning added. Throws an OperationFailedException when the bytes are no EXIF block.
std::vector<ExifField> ReadExifBlock(std::span<const uint8_t> block, std::vector<NanoTrellis::StringKey>& warnings);
