#pragma once

#include <cstdint>
#include <span>

// The channel that a stored number means, or ZonedInfo::kNoChannel when it is gone. Editors that know channels by their
// names give them high numbers; a low one was stored before that, and means a place.
int32_t FindStoredChannel(std::span<const int32_t> channels, int32_t stored);
