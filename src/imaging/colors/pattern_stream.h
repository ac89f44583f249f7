// The stored forms of patterns. What is damaged throws an OperationFailedException or a FileException; the patterns
// that were read before it stay in the list.
#pragma once

#include <cstdint>
#include <optional>

#include "imaging/pixels/patterns/pattern.h"
#include "imaging/pixels/tiles/image_tile_array.h"

namespace Tamarind {

// One record. A pattern that the list has already is taken from there, a new one is added to it; one of an image mode
// that patterns don't have is passed over. Indexed patterns become RGB.
std::optional<VDPattern> MakeFullPatternFromStream(SReadStream& stream, VDPatternList& list);
void WritePatternRecord(const VDPattern& pattern, SWriteStream& stream);

// The section of a layered file, which ends at the position `section_end`.
void ReadPatterns(SReadStream& stream, uint64_t section_end, VDPatternList& list);
void WritePatterns(SWriteStream& stream, const VDPatternList& list);

// A file of patterns.
void ReadPatternSet(SReadStream& stream, VDPatternList& list);

// The pixels of a pattern in older records of layer effects: RGB, with alpha unless they are opaque.
ImageTileArray ReadPatternPixels(SReadStream& stream);

// The pattern's brightness in the grey colour space, with its alpha.
ImageTileArray MakeGrayPattern(const VDPattern& pattern);

}  // namespace Tamarind
