#include "messaging/message_clock.h"

#include <atomic>

#include "messaging/plain_text.h"
#include "platform/clock.h"

namespace Tanager {
namespace {

constinit std::atomic<int64_t (*)()> unix_clock = platform::UnixNanoseconds;
constinit std::atomic<int64_t (*)()> steady_clock = platform::SteadyNanoseconds;

}  // namespace

int64_t NowSeconds() { return unix_clock.load()() / 1'000'000'000; }
double NowMilliseconds() { return double(steady_clock.load()() / 1'000'000); }
double MillisecondsIn(int64_t seconds) { return NowMilliseconds() + 1000.0 * double(seconds); }

void SetMessageClock(int64_t (*unix_nanoseconds)(), int64_t (*steady_nanoseconds)()) {
  unix_clock = unix_nanoseconds;
  steady_clock = steady_nanoseconds;
}

std::string FormatTime(int64_t unix_seconds) {
  constexpr int64_t kDay = 24 * 60 * 60;
  const auto seconds = size_t((unix_seconds % kDay + platform::LocalTimeOffset(unix_seconds) + 2 * kDay) % kDay);
  return PadWithZeros(seconds / 3600, 2) + ':' + PadWithZeros(seconds / 60 % 60, 2) + ':' +
         PadWithZeros(seconds % 60, 2);
}

}  // namespace Tanager
