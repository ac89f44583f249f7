#pragma once

#include <cstdint>
#include <string_view>
#include <vector>

#include "foundation/text/string_key.h"

class CImageDocData;

// All metadata of a document, between its records and its XMP. A part that fails adds a message and doesn't stop the
// others; only a lack of memory reaches the caller.
using MetadataMessages = std::vector<NanoTrellis::StringKey>;

// Reading takes the records away, also damaged ones. It must come before the first AddTargetMetadata or WriteMetadata,
// which replace them.
void ReadIPTC(CImageDocData& document, MetadataMessages& messages);
void ReadXMP(CImageDocData& document, MetadataMessages& messages);  // takes the place of all that was read before
// EXIF, IPTC, then XMP. IPTC that was changed since its digest was made comes last, and so wins.
void ReadMetadata(CImageDocData& document, MetadataMessages& messages);

enum MetadataPart : uint8_t { kEXIFPart = 1, kIPTCPart = 2, kXMPPart = 4 };
// Writes the records of the parts in the mask for a file of that type, and removes those of the others.
MetadataMessages WriteMetadata(CImageDocData& document, uint8_t parts, std::string_view mime_type);
