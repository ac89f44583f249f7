/*
 * Checks the table of export settings against the C interface and against itself: the C and C++
 * ways to make a four-character code agree, keys and names are unique, defaults lie within their
 * limits, and lookups fall back on the given default.
 */
#include "api/export_terms.h"

#include <gtest/gtest.h>

#include <set>
#include <string_view>

extern "C" uint32_t CodeOfCInterface();

TEST(ExportTerms, CodesAgreeWithTheCInterface) { EXPECT_EQ(CodeOfCInterface(), export_terms::Code("Fmt ")); }

TEST(ExportTerms, DefaultsLieWithinTheirLimitsAndNamesAreUnique) {
  std::set<uint32_t> keys;
  std::set<std::string_view> names;
  for (const export_terms::Term& term : export_terms::kSettings) {
    EXPECT_TRUE(keys.insert(term.key).second) << term.name;
    EXPECT_TRUE(names.insert(term.name).second) << term.name;
    for (double value : term.defaults) {
      // A largest of 0 means that the term has no limits to compare with.
      if (value == export_terms::kUnused || term.largest == 0) continue;
      EXPECT_GE(value, term.smallest) << term.name;
      EXPECT_LE(value, term.largest) << term.name;
    }
  }
}

TEST(ExportTerms, UnknownEnumValuesGiveTheDefault) {
  using namespace export_terms;
  // The answer 2 differs from the default 1, so this entry is found; the next line looks for a
  // dither among the formats and gets its default.
  EXPECT_EQ(LookupEnumCode(kDithers, kVDDitherPattern, 1), 2);
  EXPECT_EQ(LookupEnumCode(kFormats, kVDDitherDiffusion, 0), 0);
  EXPECT_EQ(LookupEnumID(kReductions, 11, kVDReductionSelective), kVDReductionSelective);
}
