#include "foundation/values/date_value.h"

#include <chrono>

#include "platform/clock.h"

namespace {

using std::chrono::days;
using std::chrono::seconds;
using std::chrono::sys_days;

constexpr sys_days kEpoch = std::chrono::year(1904) / 1 / 1;

// Whole steps, also before the epoch.
int64_t FloorDivide(int64_t value, int64_t step) { return value / step - (value % step < 0); }

}  // namespace

DateValue DateValue::Now() {
  constexpr int64_t kNanosecondsAUnit = 1'000'000'000 / kUnitsASecond;
  int64_t now = platform::UnixNanoseconds();
  int64_t offset = platform::LocalTimeOffset(now / 1'000'000'000);
  return {now / kNanosecondsAUnit + (offset - seconds(kEpoch.time_since_epoch()).count()) * kUnitsASecond};
}

DateValue DateValue::FromRecord(const DateRec& record) {
  sys_days date = std::chrono::year(record.year) / record.month / record.day;
  return {(seconds(date - kEpoch).count() + record.hour * 3600 + record.minute * 60 + record.second) * kUnitsASecond};
}

std::optional<uint32_t> DateValue::ToSeconds() const {
  int64_t seconds = FloorDivide(units, kUnitsASecond);
  return seconds >= 0 && seconds <= UINT32_MAX ? std::optional(uint32_t(seconds)) : std::nullopt;
}

DateRec DateValue::ToRecord() const {
  int64_t total = FloorDivide(units, kUnitsASecond);
  int64_t day_count = FloorDivide(total, 86'400);
  int in_day = int(total - day_count * 86'400);
  sys_days day = kEpoch + days(day_count);
  std::chrono::year_month_day date(day);
  return {int(date.year()),
          int(unsigned(date.month())),
          int(unsigned(date.day())),
          in_day / 3600,
          in_day / 60 % 60,
          in_day % 60,
          int(std::chrono::weekday(day).c_encoding()) + 1};
}

DateValue DateValue::CutToMinute() const {
  constexpr int64_t kUnitsAMinute = 60 * kUnitsASecond;
  return {FloorDivide(units, kUnitsAMinute) * kUnitsAMinute};
}
