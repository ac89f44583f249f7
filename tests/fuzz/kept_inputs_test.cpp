// What broke a reader once doesn't break it again. The inputs of each target lie in a folder of its name.
#include <gtest/gtest.h>
#include <sys/resource.h>

#include <filesystem>
#include <random>

#include "host/file_bytes.h"
#include "tests/fuzz/settings_target.h"
#include "tests/fuzz/targets.h"
#include "tests/source_folder.h"

namespace {

long GetPeakKilobytes() {
  rusage usage;
  getrusage(RUSAGE_SELF, &usage);
  return usage.ru_maxrss;
}

class KeptInputs : public testing::TestWithParam<FuzzTarget> {};

TEST_P(KeptInputs, AreReadOrRefused) {
  const std::filesystem::path folder = SourceFolder() / "tests/fuzz/inputs" / GetParam().name;
  if (!std::filesystem::exists(folder)) return;
  for (const auto& file : std::filesystem::directory_iterator(folder)) {
    SCOPED_TRACE(file.path());
    const long before = GetPeakKilobytes();  // a sanitiser holds on to what earlier inputs have freed
    EXPECT_NO_THROW(Feed(GetParam(), ReadFile(file.path())));
    EXPECT_LT(GetPeakKilobytes() - before, 300'000);  // nobody takes memory for what a few bytes promise
  }
}

INSTANTIATE_TEST_SUITE_P(, KeptInputs, testing::ValuesIn(GetFuzzTargets().begin(), GetFuzzTargets().end()),
                         [](const auto& info) { return std::string(info.param.name); });

// With --gtest_shuffle --gtest_repeat=N this is a search of its own.
TEST(Settings, AnyMixOfThemExports) {
  const int seed = GTEST_FLAG_GET(shuffle) ? testing::UnitTest::GetInstance()->random_seed() : 0;
  std::mt19937 random(seed);
  for (int round = 0; round < 100; ++round) {
    Bytes choices(128);
    for (uint8_t& choice : choices) choice = uint8_t(random());
    ASSERT_NO_THROW(ExportWithSettings(choices)) << "seed " << seed << ", round " << round;
  }
}

}  // namespace
