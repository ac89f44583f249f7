// Gradients as plain records: that of gradient maps, the older one of effects, and files of presets. A stream that ends
// early fails as streams do; a version that we don't know raises an OperationFailedException.
#pragma once

#include <cstdint>
#include <string>
#include <vector>

#include "imaging/pixels/gradients/gradient.h"

namespace Tamarind {

// The whole gradient. A record without stops reads as opaque, from black to white.
uint64_t GetRecordLength(const Gradient& gradient);
void WriteRecord(SWriteStream& stream, const Gradient& gradient);
void ReadRecord(SReadStream& stream, Gradient& gradient);

// These records hold only the colour stops, their places as doubles. Reading drops the name and keeps the transparency
// stops. Midpoints pass unchanged, although those who wrote this record kept each in the stop that begins its segment.
void WriteLegacyRecord(SWriteStream& stream, const Gradient& gradient);
void ReadLegacyRecord(SReadStream& stream, Gradient& gradient);

struct NamedGradient {
  std::string name;
  Gradient gradient;
};

// Appends to `presets`; after a failure they hold those that were whole.
void ReadGradientFile(SReadStream& stream, std::vector<NamedGradient>& presets);

}  // namespace Tamarind
