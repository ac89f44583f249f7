/*
 * Checks dates counted from the start of 1904 in two forms, fine units and whole days, and their
 * conversion to records, seconds and file times.
 */
#include "foundation/values/date_value.h"

#include <gtest/gtest.h>

TEST(DateValue, CountsFrom1904) {
  // The last field is the weekday, with Sunday as 1: the first day of 1904 was a Friday, 6.
  const DateRec moments[] = {{1904, 1, 1, 0, 0, 0, 6}, {1970, 1, 1, 12, 34, 56, 5}, {1903, 12, 31, 23, 59, 59, 5}};
  for (const DateRec& moment : moments) {
    DateValue value = DateValue::FromRecord(moment);
    EXPECT_EQ(value.ToRecord(), moment);
    EXPECT_EQ(DateValue::FromParts(value.High(), value.Low()), value);
  }
  EXPECT_EQ(DateValue::FromRecord(moments[0]).units, 0);
  EXPECT_EQ(DateValue::FromRecord(moments[1]).ToSeconds(), 2082844800u + 45296u);
  EXPECT_EQ(DateValue::FromRecord(moments[1]).CutToMinute().ToRecord().second, 0);
  EXPECT_EQ(DateValue::FromRecord(moments[2]).ToSeconds(), std::nullopt);
  EXPECT_EQ(GetCurrentDay().ToRecord().hour, 0);
  EXPECT_GE(DateValue::Now().ToRecord().year, 2024);
}

TEST(DateValue, ReckonsAcrossBothForms) {
  const DateValue noon =
      DateValue::FromRecord({.year = 1903, .month = 12, .day = 29, .hour = 12, .minute = 34, .second = 56});
  DateValue day = noon;
  // The moment lies almost two and a half days before 1904; cutting goes towards zero, to -2 and
  // not -3.
  EXPECT_EQ(day.TruncateToDays(), -2);
  EXPECT_EQ(day.High(), DateValue::kDayFormMarker);
  EXPECT_EQ(DateValue::FromParts(day.High(), day.Low()), day);
  EXPECT_EQ(DateValue::Subtract(DateValue::Add(noon, day), day).High(), noon.High());
  EXPECT_TRUE(DateValue::Add(day, day).is_day_form);
  EXPECT_EQ(std::pair(DateValue::Compare(noon, day), DateValue::Compare(day, noon)), std::pair(-1, 1));
  EXPECT_EQ(DateValue::Compare({5}, {6}), 0);
  DateValue span = DateValue::FromSeconds(UINT32_MAX);
  EXPECT_EQ(span.ToRecord().year, 2040);
  // Leaves 90 seconds; negated, they take 12:34:56 back to 12:33:26.
  span.AddSeconds(-int64_t{UINT32_MAX} + 90);
  span.Negate();
  EXPECT_EQ(DateValue::Add(noon, span).ToRecord().minute, 33);

  // 256 units make one second, added to the 9,561,628,800 seconds from 1601 to 1904 and counted in
  // steps of 100 ns.
  EXPECT_EQ(DateValueToFileTime({256}), 95'616'288'010'000'000);
  EXPECT_EQ(FileTimeToDateValue(DateValueToFileTime(noon), true), noon.CutToMinute());
  EXPECT_TRUE(FormatDateValue(noon, TimeStyle::kMinutes, DateStyle::kShort).starts_with("12:34  "));
}
