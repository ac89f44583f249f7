#pragma once

#include <cstdint>
#include <string>

// The time that messages are stamped with and expire by, since 1970-01-01 00:00 UTC. Waiting doesn't go by it.
namespace Tanager {

int64_t NowSeconds();
double NowMilliseconds();

// Replaces platform::UnixNanoseconds, for all threads.
void SetMessageClock(int64_t (*unix_nanoseconds)());

std::string FormatTime(int64_t unix_seconds = NowSeconds());  // "09:05:00" by the user's clock

}  // namespace Tanager
