#pragma once

#include <cstdint>
#include <string_view>
#include <vector>

#include "foundation/text/string_key.h"
#include "webdoc/output_settings.h"

class CImageDocData;

// An image file that is about to be written.
struct SavedImage {
  std::string_view mime_type;
  int32_t width = 0;
  int32_t height = 0;
};

// Puts the EXIF and XMP that the settings ask for into the document's records, from where the image's writer embeds
// them. Each image needs a call of its own, right before it is written. `source_path` is where the document itself is
// stored; what isn't the absolute path of a file counts as nowhere.
//
// Metadata that can't be made are left out of the image. The messages say so.
std::vector<NanoTrellis::StringKey> AddTargetMetadata(CImageDocData& document, const SavedImage& image,
                                                      const MetadataOutputSettings& settings,
                                                      std::string_view source_path);
