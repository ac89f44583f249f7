#include "platform/clock.h"

#include <time.h>

namespace platform {
namespace {

int64_t ReadClock(clockid_t clock) {
  timespec now{};
  clock_gettime(clock, &now);
  return int64_t(now.tv_sec) * 1'000'000'000 + now.tv_nsec;
}

}  // namespace

int64_t SteadyNanoseconds() { return ReadClock(CLOCK_MONOTONIC); }
int64_t UnixNanoseconds() { return ReadClock(CLOCK_REALTIME); }

int32_t LocalTimeOffset(int64_t unix_seconds) {
  time_t moment = unix_seconds;
  tm local{};
  return localtime_r(&moment, &local) ? int32_t(local.tm_gmtoff) : 0;
}

}  // namespace platform
