#include "optimise/size_search.h"

#include <gtest/gtest.h>

#include <cstdlib>

namespace {

using Picture = CPhotoAnalyzer::Result;
using Curve = int64_t (*)(int32_t number);

constexpr Curve kRising = [](int32_t number) { return int64_t{100} * number + 50; };
constexpr Curve kFlat = [](int32_t) { return int64_t{500}; };
constexpr Curve kDip = [](int32_t number) { return int64_t{500} + std::abs(number - 32); };  // as with loss

TEST(SizeSearch, FindsTheHighestNumberThatFits) {
  struct Case {
    const char* name;
    FileFormat from;
    std::optional<Picture> picture;
    Curve curve;
    int64_t budget;
    FileFormat to;
    int32_t number;
  };
  using enum FileFormat;
  const Case cases[] = {
      {"down", kJPEG, {}, kRising, 1700, kJPEG, 16},
      {"up", kJPEG, {}, kRising, 9000, kJPEG, 89},
      {"all fit", kJPEG, {}, kFlat, 501, kJPEG, 100},
      {"none fits", kJPEG, {}, kFlat, 499, kJPEG, 0},
      {"an exact hit ends it", kJPEG, {}, kFlat, 500, kJPEG, 30},
      {"colours", kPNG8, {}, kRising, 13000, kPNG8, 129},
      {"all colours", kGIF, {}, kFlat, 501, kGIF, 256},
      {"none fits, and few colours don't help", kGIF, {}, kDip, 499, kGIF, 34},
      {"one more for transparency", kGIF, {}, kRising, 0, kGIF, 3},
      {"a photograph", kPNG24, Picture{true, false}, kRising, 9000, kJPEG, 89},
      {"with transparency", kJPEG, Picture{true, true}, kRising, 0, kGIF, 3},
      {"a graphic", kWBMP, Picture{false, false}, kRising, 0, kGIF, 2},
      {"nothing to search", kWBMP, {}, nullptr, 0, kWBMP, 2},
  };
  const auto number_of = [](const TargetSettings& settings) {
    return settings.file_format == kJPEG ? settings.quality : settings.num_colors;
  };
  for (const Case& row : cases) {
    int measures = 0;
    const TargetSettings found =
        SearchFileSize(MakeDefaultSettings(row.from), row.picture, row.budget, [&](const TargetSettings& settings) {
          ++measures;
          EXPECT_LE(number_of(settings), row.to == kJPEG ? 100 : 256) << row.name;
          return row.curve(number_of(settings));
        });
    EXPECT_EQ(found.file_format, row.to) << row.name;
    EXPECT_EQ(number_of(found), row.number) << row.name;
    EXPECT_LE(measures, kMostSizeMeasures) << row.name;
  }
}

TEST(SizeSearch, AFixedPaletteStopsReducingItself) {
  TargetSettings settings = MakeDefaultSettings(FileFormat::kGIF);
  settings.reduction_algorithm = ReductionAlgorithm::kWeb;
  settings.auto_reduce = true;
  const auto measure = [](const TargetSettings& tried) { return kRising(tried.auto_reduce ? 216 : tried.num_colors); };
  EXPECT_EQ(SearchFileSize(settings, {}, 5000, measure).num_colors, 49);
}

TEST(SizeSearch, AFailedMeasureEndsIt) {
  const auto measure = [](const TargetSettings&) -> int64_t { throw std::bad_alloc(); };
  EXPECT_THROW(SearchFileSize(MakeDefaultSettings(FileFormat::kJPEG), {}, 5000, measure), std::bad_alloc);
}

}  // namespace
