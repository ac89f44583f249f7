#include "host/command_line/frame_series.h"

#include <gtest/gtest.h>

namespace {

using Names = std::vector<std::filesystem::path>;

TEST(FrameSeries, IsSortedByNumberWhereAShellHasListedIt) {
  const struct {
    Names typed;
    Names sorted;
  } kCases[] = {
      {{"f-1.png", "f-10.png", "f-11.png", "f-2.png"}, {"f-1.png", "f-2.png", "f-10.png", "f-11.png"}},
      {{"f3", "f1", "f10", "f2"}, {"f3", "f1", "f10", "f2"}},
      {{"title", "f1", "f10", "f2", "end", "b10a", "b9a"}, {"title", "f1", "f2", "f10", "end", "b9a", "b10a"}},
      {{"a10b1", "a1b1", "a1b10", "a1b2", "a2b1"}, {"a1b1", "a1b2", "a1b10", "a2b1", "a10b1"}},
      {{"a2b1", "a2b10", "a2b2", "a1b1", "a1b10", "a1b2"}, {"a2b1", "a2b2", "a2b10", "a1b1", "a1b2", "a1b10"}},
      {{"a2b1", "a1b1", "a1b10", "a1b2"}, {"a2b1", "a1b1", "a1b2", "a1b10"}},
      {{"f9", "f10", "f9"}, {"f9", "f10", "f9"}},
      {{"f9", "f9", "f1"}, {"f9", "f9", "f1"}},
      {{"f99999999999999999999", "f9999999999999999999a"}, {"f99999999999999999999", "f9999999999999999999a"}},
  };
  for (const auto& [typed, sorted] : kCases) {
    Names names = typed;
    SortFrameSeries(names);
    EXPECT_EQ(names, sorted);
  }
}

}  // namespace
