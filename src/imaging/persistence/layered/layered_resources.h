// The image resources that a layered file needs for its own pixels. All others only pass through the table.
#pragma once

#include "imaging/core/image/image.h"
#include "imaging/persistence/image_resources.h"
#include "imaging/persistence/layered/layered_file.h"

namespace Tamarind {

// Reads the section, with its length, into the table, and takes the resolution and the palette's size and transparent
// entry from there. Answers a warning when the file is of a newer make, else the empty key.
NanoTrellis::StringKey ReadImageResources(SReadStream& stream, ImageResources& table, LayeredFileInfo& file);

// Alpha channels are described in lists. Each begins with an entry for the merged image's transparency, if it has one.
// What a list lacks gets its default, and a missing ID is kNoChannelID.
inline constexpr int32_t kNoChannelID = -1;
CImageChannelInfo GetAlphaChannelInfo(const ImageResources& table, int32_t index);
bool IsAlphaChannelListed(const ImageResources& table, int32_t index);

// Puts the resources of the format into the table, and writes the section.
void WriteImageResources(SWriteStream& stream, const CImage& image, bool merged_transparency, ImageResources& table,
                         LProgressScope& progress);

}  // namespace Tamarind
