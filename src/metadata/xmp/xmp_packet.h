#pragma once

#include <optional>
#include <string>
#include <string_view>

#include "metadata/xmp/xmp_object.h"

// XMP as files carry it: RDF in an XML packet.

// The packet has no space for later changes, which would only make files for the web larger. Bytes that are no text in
// UTF-8, and characters that XML forbids, become U+FFFD.
std::string WriteXmpPacket(const XmpObject& xmp);

std::optional<XmpObject> ReadXmpPacket(std::string_view packet);  // none for what isn't a whole packet
