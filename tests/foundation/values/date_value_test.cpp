#include "foundation/values/date_value.h"

#include <gtest/gtest.h>

TEST(DateValue, CountsFrom1904) {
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
  EXPECT_GE(DateValue::Now().ToRecord().year, 2024);
}
