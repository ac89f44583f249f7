#pragma once

#include <cstdint>
#include <string_view>

#include "webdoc/output/output_settings.h"

class CImageDocData;

// An image file that is about to be written.
struct SavedImage {
  std::string_view mime_type;
  int32_t width = 0;
  int32_t height = 0;
};

// Puts the EXIF and XMP that the settings ask for into the document's records, from where the image's writer embeds
// them; those of the image before it go. So each image needs a call of its own, right before it is written.
// `source_path` is where the document itself is stored; what isn't the absolute path of a file counts as nowhere.
void AddTargetMetadata(CImageDocData& document, const SavedImage& image, const MetadataOutputSettings& settings,
                       std::string_view source_path);
