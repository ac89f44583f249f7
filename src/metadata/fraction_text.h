#pragma once

#include <cstdint>
#include <string>

// A number as XMP and EXIF want it, "145/2" for 72.5. It is rounded to the next of `steps` steps between whole numbers,
// and no larger than 32 bits allow.
std::string MakeFractionText(double number, uint32_t steps);
