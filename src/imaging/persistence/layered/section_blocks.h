// The tagged blocks behind the layers of a layered file, which belong to the whole image: its patterns, what its
// extensions keep, and its annotations. Unlike those of a layer, their lengths don't count their padding.
#pragma once

#include <cstdint>

class CImage;
class SReadStream;
class SWriteStream;

namespace Tamarind {

// Reads up to the position `limit`. In version 3 the blocks end where no signature follows.
void ReadSectionBlocks(SReadStream& stream, uint64_t limit, bool is_version3, CImage& image);
void WriteSectionBlocks(CImage& image, SWriteStream& stream);

}  // namespace Tamarind
