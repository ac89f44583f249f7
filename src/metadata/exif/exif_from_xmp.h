#pragma once

#include <vector>

#include "metadata/exif/exif_field.h"
#include "metadata/xmp/xmp_object.h"

// The EXIF fields that say the same as the XMP. What EXIF has no field for, or can't express, is left out.
std::vector<ExifField> MakeExifFields(const XmpObject& xmp);
