/*
 * Keeps moments as a signed count of 1/256 seconds and converts them from and to calendar fields,
 * stored number pairs, file times and text. Calendar fields and text are taken from the count by
 * rounding down, so that moments before the epoch land in the right second and day. File times
 * divide toward zero instead and may come back one unit off.
 */
#include "foundation/values/date_value.h"

#include <chrono>

#include "platform/clock.h"
#include "platform/locale.h"

namespace {

using std::chrono::days;
using std::chrono::seconds;
using std::chrono::sys_days;

constexpr sys_days kEpoch = std::chrono::year(1904) / 1 / 1;

constexpr int64_t kUnitsADay = 86'400 * DateValue::kUnitsASecond;

// One unit is 39,062.5 steps of 100 nanoseconds, so only a pair of units is a whole number of
// them.
constexpr int64_t kFileStepsInTwoUnits = 78'125;
constexpr int64_t kFileTimeOfEpoch = seconds(kEpoch - sys_days(std::chrono::year(1601) / 1 / 1)).count() * 10'000'000;

// Whole steps, also before the epoch.
int64_t FloorDivide(int64_t value, int64_t step) { return value / step - (value % step < 0); }

}  // namespace

DateValue DateValue::Now() {
  constexpr int64_t kNanosecondsAUnit = 1'000'000'000 / kUnitsASecond;
  int64_t now = platform::UnixNanoseconds();
  int64_t offset = platform::LocalTimeOffset(now / 1'000'000'000);
  // The epoch lies before 1970, so its count is negative and subtracting it adds the years
  // between.
  return {now / kNanosecondsAUnit + (offset - seconds(kEpoch.time_since_epoch()).count()) * kUnitsASecond};
}

DateValue DateValue::FromParts(int16_t high, uint32_t low) {
  // The low part is signed here, so days before 1904 work too; 675 steps of 128 seconds make a
  // day.
  if (high == kDayFormMarker) return {int64_t(int32_t(low)) << kDayFormShift, true};
  // The high part carries the sign: -1 and 0xFFFFFF00 give -256, a second before the epoch.
  return {(int64_t(high) << 32) + low};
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
  // Second -1 gives day -1 and second 86,399 in it, which is 23:59:59 on 31 December 1903.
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

int32_t DateValue::TruncateToDays() {
  const int64_t day_count = units / kUnitsADay;
  if (!is_day_form) *this = {day_count * kUnitsADay, true};
  return int32_t(day_count);
}

DateValue GetCurrentDay() {
  DateValue today = DateValue::Now();
  today.TruncateToDays();
  return today;
}

int64_t DateValueToFileTime(DateValue value) {
  // 3 units give 78,125 + 39,062 steps; the half step lost makes them come back as 2 units.
  return kFileTimeOfEpoch + value.units / 2 * kFileStepsInTwoUnits + value.units % 2 * kFileStepsInTwoUnits / 2;
}

DateValue FileTimeToDateValue(int64_t file_time, bool cut_to_minute) {
  const int64_t steps = file_time - kFileTimeOfEpoch;
  const DateValue value{steps / kFileStepsInTwoUnits * 2 + steps % kFileStepsInTwoUnits * 2 / kFileStepsInTwoUnits};
  return cut_to_minute ? value.CutToMinute() : value;
}

std::string FormatDateValue(DateValue value, TimeStyle time, DateStyle date) {
  const int64_t wall = FloorDivide(value.units, DateValue::kUnitsASecond) + seconds(kEpoch.time_since_epoch()).count();
  std::string text;
  if (time != TimeStyle::kNone) text = platform::FormatWallTime(wall, time == TimeStyle::kSeconds);
  if (date != DateStyle::kNone)
    text += (text.empty() ? "" : "  ") + platform::FormatWallDate(wall, date == DateStyle::kLong);
  return text;
}
