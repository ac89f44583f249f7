// The last section of a layered file: one compression word, the row sizes of all channels, and then their rows. First
// come the colours of the composite, then perhaps its transparency, then the image's alpha channels.
#pragma once

#include "imaging/persistence/image_resources.h"
#include "imaging/persistence/layered/layered_file.h"

namespace Tamarind {

// Adds the alpha channels to the image. The colours become its background if the file had no layers, and are skipped
// otherwise.
void ReadMergedImage(SReadStream& stream, const LayeredFileInfo& file, const ImageResources& resources,
                     bool has_transparency, CImage& image, LProgressScope& progress);

// Which channels the merged image is written with.
struct MergedChannels {
  int32_t colors = 0;
  bool transparency = false;
  int32_t alphas = 0;  // as many as fit

  int32_t Count() const { return colors + (transparency ? 1 : 0) + alphas; }
};
MergedChannels PlanMergedChannels(const CImage& image, const VandelFormatSettings& settings);

void WriteImageData(const CImage& image, const VandelFormatSettings& settings, SWriteStream& stream,
                    LProgressScope& progress);

}  // namespace Tamarind
