#include "metadata/xmp/xmp_dates.h"

#include <chrono>
#include <cstdio>
#include <cstdlib>

#include "platform/clock.h"

std::string MakeXmpDate(int64_t unix_seconds, int32_t offset_seconds) {
  const std::chrono::sys_seconds local{std::chrono::seconds(unix_seconds + offset_seconds)};
  const auto day = std::chrono::floor<std::chrono::days>(local);
  const std::chrono::year_month_day date(day);
  const std::chrono::hh_mm_ss time(local - day);
  const int offset_minutes = std::abs(offset_seconds) / 60;
  char text[64];
  std::snprintf(text, sizeof text, "%04d-%02u-%02uT%02d:%02d:%02d%c%02d:%02d", int(date.year()), unsigned(date.month()),
                unsigned(date.day()), int(time.hours().count()), int(time.minutes().count()),
                int(time.seconds().count()), offset_seconds < 0 ? '-' : '+', offset_minutes / 60, offset_minutes % 60);
  return text;
}

std::string MakeLocalXmpDate(int64_t unix_seconds) {
  return MakeXmpDate(unix_seconds, platform::LocalTimeOffset(unix_seconds));
}

std::string GetCurrentXmpDate() { return MakeLocalXmpDate(platform::UnixNanoseconds() / 1'000'000'000); }
