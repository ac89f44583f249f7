#pragma once

#include <span>

#include "metadata/exif/exif_field.h"
#include "metadata/xmp/xmp_object.h"

// Sets the properties that say the same as the fields, in UTF-8 and with XMP's own forms of dates, places and the
// flash. Of two fields with the same tag the later one counts. An empty field, or one that makes no sense, changes
// nothing.
void ExifFieldsToXMP(std::span<const ExifField> fields, XmpObject& xmp);
