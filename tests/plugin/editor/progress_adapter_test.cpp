#include "plugin/editor/progress_adapter.h"

#include <gmock/gmock.h>

#include <vector>

#include "foundation/exceptions.h"

namespace {

std::vector<int64_t> shown;
bool canceled = false;

TEST(ProgressAdapter, ShowsStepsAndHearsTheCancel) {
  LProgressScope scope;
  const VandelProgressAdapter adapter(
      scope, [](int64_t done, int64_t total) { shown.push_back(total == 1000 ? done : -1); },
      []() -> int32_t { return canceled; });
  for (double progress : {0.9995, LProgressScope::kIndeterminate, 1.0}) scope.SetProgress(progress);
  EXPECT_THAT(shown, testing::ElementsAre(999, 1000));
  canceled = true;
  EXPECT_THROW(scope.SetProgress(LProgressScope::kIndeterminate), CancelException);
}

}  // namespace
