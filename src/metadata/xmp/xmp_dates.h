#pragma once

#include <cstdint>
#include <string>

// A moment as the clock on the user's wall shows it, with what that is ahead of UTC: "2026-12-26T04:31:56+01:00".
std::string MakeXmpDate(int64_t unix_seconds, int32_t offset_seconds);
std::string MakeLocalXmpDate(int64_t unix_seconds);
std::string GetCurrentXmpDate();
