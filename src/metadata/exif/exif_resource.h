#pragma once

#include <string_view>
#include <vector>

#include "foundation/text/string_key.h"
#include "metadata/xmp/xmp_object.h"

class CImageDocData;
class ImageResources;

// EXIF blocks among a document's records.

// Gives the records the EXIF that says the same as the XMP, as a file of that type holds it: a JPEG file and the
// editor's own a whole block, a TIFF file the camera's directory alone. For any other type they have none afterwards.
void WriteExifResource(const XmpObject& xmp, std::string_view mime_type, ImageResources& records);
void ExportExifResource(CImageDocData& document, std::string_view mime_type);  // of its own XMP

// Takes both blocks that the records may have into the document's XMP. Damaged fields add warnings; what is no block
// fails.
void ImportExifResources(CImageDocData& document, std::vector<NanoTrellis::StringKey>& warnings);
