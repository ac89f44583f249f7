#pragma once

#include <cstdint>

namespace platform {

// Time since some fixed moment; never goes back and takes no notice of changes to the clock.
int64_t SteadyNanoseconds();

// Time since 1970-01-01 00:00 UTC.
int64_t UnixNanoseconds();

// What the user's clock is ahead of UTC at a moment, in seconds.
int32_t LocalTimeOffset(int64_t unix_seconds);

}  // namespace platform
