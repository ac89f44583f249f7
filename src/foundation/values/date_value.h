#pragma once

#include <compare>
#include <cstdint>
#include <optional>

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
struct DateValue {
  static constexpr int64_t kUnitsASecond = 256;

  int64_t units = 0;

  static DateValue Now();
  static DateValue FromSeconds(uint32_t seconds) { return {seconds * kUnitsASecond}; }
  static DateValue FromParts(int16_t high, uint32_t low) { return {int64_t(high) * (int64_t(1) << 32) + low}; }
  static DateValue FromRecord(const DateRec& record);

  int16_t High() const { return int16_t(units >> 32); }
  uint32_t Low() const { return uint32_t(units); }
  std::optional<uint32_t> ToSeconds() const;  // none before 1904 and after 2040
  DateRec ToRecord() const;
  DateValue CutToMinute() const;

  friend auto operator<=>(const DateValue&, const DateValue&) = default;
};
