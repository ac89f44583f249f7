#pragma once

#include <compare>
#include <cstdint>
#include <optional>
#include <string>

// A date as people read it.
struct DateRec {
  int year = 1904;
  int month = 1;  // 1 to 12
  int day = 1;
  int hour = 0;
  int minute = 0;
  int second = 0;
  int day_of_week = 6;  // 1 is Sunday; follows from the rest

  friend bool operator==(const DateRec&, const DateRec&) = default;
};

// A moment by the clock on the wall, without a time zone: 48 bits that count 1/256 seconds from 1904-01-01 00:00.
// A whole day may be stored in the day form, with a marker as its high part and steps of 128 seconds as its low part;
// reckoning with it is the same.
struct DateValue {
  static constexpr int64_t kUnitsASecond = 256;

  static constexpr int16_t kDayFormMarker = INT16_MIN;

  int64_t units = 0;
  bool is_day_form = false;

  static DateValue Now();
  static DateValue FromSeconds(uint32_t seconds) { return {seconds * kUnitsASecond}; }
  static DateValue FromParts(int16_t high, uint32_t low);
  static DateValue FromRecord(const DateRec& record);

  int16_t High() const { return is_day_form ? kDayFormMarker : int16_t(units >> 32); }
  uint32_t Low() const { return uint32_t(is_day_form ? units >> kDayFormShift : units); }
  std::optional<uint32_t> ToSeconds() const;  // none before 1904 and after 2040
  DateRec ToRecord() const;
  DateValue CutToMinute() const;

  void Negate() { units = -units; }
  void Normalize() { is_day_form = false; }
  int32_t TruncateToDays();  // toward 1904, into the day form; answers the days from there
  void AddSeconds(int64_t seconds) { *this = {units + seconds * kUnitsASecond}; }

  // Two days give a day.
  static DateValue Add(DateValue a, DateValue b) { return {a.units + b.units, a.is_day_form && b.is_day_form}; }
  static DateValue Subtract(DateValue a, DateValue b) { return Add(a, {-b.units, b.is_day_form}); }
  // -1, 0 or 1. One unit apart is equal, since converting a time may lose one.
  static int Compare(DateValue a, DateValue b) { return (a.units - b.units > 1) - (b.units - a.units > 1); }

  friend bool operator==(const DateValue& a, const DateValue& b) { return a.units == b.units; }
  friend auto operator<=>(const DateValue& a, const DateValue& b) { return a.units <=> b.units; }

  static constexpr int kDayFormShift = 15;
};

DateValue GetCurrentDay();

// File times count steps of 100 nanoseconds from 1601-01-01 00:00.
int64_t DateValueToFileTime(DateValue value);
DateValue FileTimeToDateValue(int64_t file_time, bool cut_to_minute);

// A moment as the user's country writes it: the time, two blanks, the date.
enum class TimeStyle { kNone, kMinutes, kSeconds };
enum class DateStyle { kNone, kShort, kLong };
std::string FormatDateValue(DateValue value, TimeStyle time, DateStyle date);
