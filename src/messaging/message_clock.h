#pragma once

#include <cstdint>
#include <string>

namespace Tanager {

// The time since 1970-01-01 00:00 UTC, with which messages are stamped.
int64_t NowSeconds();

// The time since some fixed moment, by which messages expire. It goes on evenly when somebody sets the clock.
double NowMilliseconds();
double MillisecondsIn(int64_t seconds);  // what NowMilliseconds answers in so many seconds

// Replaces the two clocks of platform/clock.h, for all threads.
void SetMessageClock(int64_t (*unix_nanoseconds)(), int64_t (*steady_nanoseconds)());

std::string FormatTime(int64_t unix_seconds = NowSeconds());  // "09:05:00" by the user's clock

}  // namespace Tanager
