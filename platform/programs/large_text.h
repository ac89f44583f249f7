#pragma once

#include <optional>
#include <string>
#include <string_view>

#include "platform/descriptor.h"

// The system limits what one packet of a local socket can hold. A longer text travels as a file in memory that is
// attached to a packet, up to a gigabyte.
namespace platform {

bool SendLargeText(const Descriptor& connection, std::string_view text);
// Takes the next packet, whose size is known: its bytes, or the text that is attached to it.
std::optional<std::string> ReceiveText(const Descriptor& connection, size_t packet_size);

}  // namespace platform
