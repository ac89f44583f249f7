/*
 * Feeds printf-like patterns to the formatter and compares the text. The constructor reads the
 * pattern and throws for one it can't take; FormatInteger and FormatDouble then apply it to a
 * value.
 */
#include "foundation/text/number_format.h"

#include <gtest/gtest.h>

#include <cmath>
#include <limits>

#include "foundation/exceptions.h"

TEST(NumberFormatter, WritesWholeNumbers) {
  // A width counts the sign but pads with zeros only, so "%5d" leaves 42 as it is. Without "l" the
  // value is cut to 32 bits, which makes -1 eight f's.
  struct {
    const char* pattern;
    int64_t value;
    const char* expected;
  } cases[] = {
      {"%02u", 7, "07"},      {"%d", -5, "-5"},
      {"%+d", 5, "+5"},       {"% d", 5, " 5"},
      {"%5d", 42, "42"},      {"%-05d", 42, "42"},
      {"%05d", -42, "-0042"}, {"%x", 255, "ff"},
      {"%#X", 255, "0XFF"},   {"%#06x", 255, "0x00ff"},
      {"%b", 5, "101"},       {"%#o", 8, "010"},
      {"%.0d", 0, ""},        {"%.3d", 7, "007"},
      {"%x", -1, "ffffffff"}, {"%ld", INT64_MIN, "-9223372036854775808"},
  };
  for (const auto& c : cases) EXPECT_EQ(NumberFormatter(c.pattern).FormatInteger(c.value), c.expected) << c.pattern;
}

TEST(NumberFormatter, WritesFractions) {
  const double infinity = std::numeric_limits<double>::infinity();
  // Halves round up on the decimal digits: 1.005, stored slightly below that, still gives 1.01.
  // "!" drops trailing zeros.
  struct {
    const char* pattern;
    double value;
    const char* expected;
  } cases[] = {
      {"%f", 1.5, "1.50000000"},
      {"%.1f", 2.25, "2.3"},
      {"%.2f", 1.005, "1.01"},
      {"%!.3f", 2.5, "2.5"},
      {"%!.2f", 3.0, "3"},
      {"%.0f", 0.5, "1"},
      {"%.0f", 0.04, "0"},
      {"%.2f", 9.999, "10.00"},
      {"%.2f", 0.0049, "0.00"},
      {"%#.0f", 3, "3."},
      {"%@.0f", 1234567, "1,234,567"},
      {"%06.1f", -2.5, "-002.5"},
      {"%g", 0.0001, "0.0001"},
      {"%g", 0.00001, "1e-05"},
      {"%G", 1.5e10, "1.5E+10"},
      {"%!G", 1.5e10, "1.5E+10"},
      {"%!G", 100, "100"},
      {"%!.2G", 33.33, "33"},
      {"%g", 0.1 + 0.2, "0.3"},
      {"%.3e", 12345, "1.235e+04"},
      {"%f", infinity, "Inf"},
      {"%f", -infinity, "-Inf"},
      {"%f", std::nan(""), "NaN"},
      {"%.1f", 1e20, "100000000000000000000.0"},
  };
  for (const auto& c : cases) EXPECT_EQ(NumberFormatter(c.pattern).FormatDouble(c.value), c.expected) << c.pattern;
  // The first separator is the decimal one, the second groups thousands.
  EXPECT_EQ(NumberFormatter("%@.1f", {",", ".", "+", "-"}).FormatDouble(-1234.5), "-1.234,5");
}

TEST(NumberFormatter, RefusesOtherPatterns) {
  for (const char* pattern : {"", "d", "%", "%510d", "%99999999999d", "%s", "%Ld", "%lf", "%d%%"}) {
    // Braces are needed: NumberFormatter(pattern); would declare a variable called pattern.
    EXPECT_THROW(NumberFormatter{pattern}, NanoTrellis::AssertionFailedException) << pattern;
  }
}
