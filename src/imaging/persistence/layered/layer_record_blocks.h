// The tagged blocks at the end of a layer record: each a signature, a key, a length and so many bytes.
#pragma once

#include "imaging/persistence/layered/layer_record.h"

namespace Tamarind {

void WriteLayerBlocks(const LayerRecord& record, SWriteStream& stream);

// Reads up to the position `end`, and gives the settings that a record is too old for the values that they had then.
void ReadLayerBlocks(LayerRecord& record, SReadStream& stream, uint64_t end, CImage* image);

}  // namespace Tamarind
