// How a layer looks in the frames and in the comps of its image, as two descriptors in the layer's record. Each lists
// the settings one after the other, by their difference to those before.
//
// A file holds pixels and masks where the layer shows them, so the places in these records count from there.
#pragma once

#include <optional>

#include "imaging/core/image_ids.h"
#include "imaging/persistence/frames/layer_settings_descriptor.h"
#include "imaging/pixels/patterns/pattern.h"

class CImage;
class CLayer;
class SReadStream;
class SWriteStream;

namespace Tamarind {

// The layer must belong to an image. Layer states that still wait for their frames are written in place of the frames.
void WriteFrameLayerSettings(SWriteStream& stream, const CLayer& layer);
void WriteCompLayerSettings(SWriteStream& stream, const CLayer& layer);

// Reads into the pending layer states of the image's animation. Answers the ID that the record names, if any.
LayerID ReadFrameLayerSettings(SReadStream& stream, CImage& image, FrameDataFormat format);
// Reads into the comps. Answers where the reference point of the layer's effects lay when the record was written.
std::optional<EffectsPoint> ReadCompLayerSettings(SReadStream& stream, CImage& image);

// Effects are stored without the pixels of their patterns, which a file holds once, as the image's list.
VDPatternList CollectLayerPatterns(const CLayer& layer);  // those that its two records refer to
void SaveFramePatterns(CImage& image);                    // adds those of the other frames and the comps to the list
void LoadPatternsInSettings(const CImage& image, CLayerSettings& settings);
void LoadCompPatterns(CImage& image);
void LoadFramePatterns(CImage& image);  // in the other frames and the pending layer states, and in the comps too

// Moves a layer and its layer mask in all of these records. The reference point of its effects stays.
void OffsetStoredPlaces(const CLayer& layer, GPoint origin_offset, GPoint mask_offset);

}  // namespace Tamarind
