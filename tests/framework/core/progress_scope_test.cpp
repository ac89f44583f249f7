/*
 * Tests how nested progress scopes pass fractions, captions and cancelling up to a root, where a
 * listening display records them. A child maps its own 0 to 1 onto a share of its parent's range,
 * so the tests set a step below and read the result at the top.
 */
#include "framework/core/progress_scope.h"

#include <gtest/gtest.h>

#include <vector>

#include "foundation/exceptions.h"

namespace {

class Display : public SListener {
 public:
  void ListenToMessage(MessageId message, void* parameter) override {
    const auto* scope = static_cast<LProgressScope*>(parameter);
    if (message == LProgressScope::kProgressMessage) shown.push_back(scope->GetProgress());
    if (message == LProgressScope::kCaptionMessage) ++captions;
    if (cancel) throw CancelException();
  }

  std::vector<double> shown;
  int captions = 0;
  bool cancel = false;
};

class ProgressScopeTest : public testing::Test {
 protected:
  ProgressScopeTest() { root.AddListener(&display); }

  Display display;
  LProgressScope root;
};

TEST_F(ProgressScopeTest, StepsCoverTheRestOfTheirParentsRange) {
  root.SetProgress(0.2);
  LProgressScope child(&root, 0.5);
  LProgressScope grandchild(&child);
  grandchild.SetProgress(0.5);
  // child takes root from 0.2 to 0.5, a span of 0.3, and grandchild stands at half of it: 0.2 +
  // 0.15 = 0.35.
  EXPECT_DOUBLE_EQ(root.GetProgress(), 0.35);
  child.SetProgress(1);
  EXPECT_DOUBLE_EQ(root.GetProgress(), 0.5);
}

TEST_F(ProgressScopeTest, OnlyVisibleStepsAreTold) {
  for (int i = 1; i <= 1000; ++i) root.SetProgress(i / 1000.0);
  EXPECT_EQ(display.shown.front(), 0.001);
  EXPECT_EQ(display.shown.back(), 1);
  EXPECT_LE(display.shown.size(), 15u);  // eleven, and some on a machine that is held up
  EXPECT_GE(display.shown.size(), 10u);
}

TEST_F(ProgressScopeTest, AnUnknownEndReachesTheParentAndStays) {
  LProgressScope child(&root);
  child.SetProgress(LProgressScope::kIndeterminate);
  EXPECT_EQ(root.GetProgress(), LProgressScope::kIndeterminate);
  LProgressScope step(&root, 0.5);
  step.SetProgress(0.7);
  // The later step would have moved root to a number, but an unknown end isn't overwritten from
  // below.
  EXPECT_EQ(root.GetProgress(), LProgressScope::kIndeterminate);
}

TEST_F(ProgressScopeTest, CancellingEndsTheStepThatReports) {
  LProgressScope child(&root);
  display.cancel = true;
  // The display listens to root alone, so its exception starts there and comes out through the
  // child's call.
  EXPECT_THROW(child.SetProgress(0.5), CancelException);
}

TEST_F(ProgressScopeTest, ATextIsToldOnce) {
  root.SetMessage("$$$/Progress/Saving=Saving");
  root.SetMessage("$$$/Progress/Saving=Saving");
  EXPECT_EQ(display.captions, 1);
  for (const bool pass_up : {false, true}) {
    root.SetPassUp(pass_up);
    LProgressScope step(&root, 1, "$$$/Progress/Writing=Writing");
    // Without passing up, root keeps its own text while the step has another; with it, both agree.
    EXPECT_EQ(root.GetMessage() == step.GetMessage(), pass_up);
  }
}

}  // namespace
