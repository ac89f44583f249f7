/*
 * Checks how nested progress steps divide the range of a scope, and that an exception thrown by a
 * listener unwinds open steps without spoiling the scope. The steps reach their scope through
 * static calls, so a scope has to be alive for them to have an effect.
 */
#include "imaging/suites/progress_steps.h"

#include <gtest/gtest.h>

#include "foundation/exceptions.h"

namespace {

using Scope = VDProgressScope;

TEST(ProgressSteps, TakeTheirShareOfWhatRemains) {
  LProgressScope parent;
  int32_t done = 0;
  {
    Scope scope(&parent);
    const auto close = [&] { return Scope::PopSubRange(), scope.GetProgress(); };
    // The second step takes half of the first one's half, so closing them reports 0.25 and then
    // 0.5. A third close finds nothing open and changes nothing.
    Scope::StepCurrent(0.5);
    Scope::StepCurrent(0.5);
    EXPECT_EQ(close(), 0.25);
    EXPECT_EQ(close(), 0.5);
    EXPECT_EQ(close(), 0.5);
    // One of 100,000 is raised to a share of 1/10,000 of what remains: 0.5 + 0.5 / 10,000.
    Scope::StepCurrentByCount(1, done, 100000);
    EXPECT_DOUBLE_EQ(close(), 0.50005);

    for (int depth = 0; depth < 20; ++depth) Scope::StepCurrent(7);
    EXPECT_DOUBLE_EQ(close(), 0.50005);
    EXPECT_EQ(close(), 1);
  }
  EXPECT_EQ(parent.GetProgress(), 1);
  EXPECT_FALSE(Scope::HasCurrent());
  // Without a scope the count still advances, from 1 to 3.
  Scope::StepCurrentByCount(2, done, 3);
  EXPECT_EQ(done, 3);
}

TEST(ProgressSteps, ACancelUnwindsThemAndTheScopeGoesOn) {
  struct CancelsOnce : SListener {
    void ListenToMessage(MessageId, void*) override {
      Scope::UpdateCurrent();  // doesn't come back here
      if (calls++ == 0) throw CancelException();
    }
    int calls = 0;
  } listener;
  Scope scope(nullptr);
  scope.AddListener(&listener);
  const auto work = [] {
    StVDProgressStep outer(0.5), inner(0.5);
    inner.Close();
  };
  EXPECT_THROW(work(), CancelException);
  EXPECT_EQ(listener.calls, 1);
  StVDProgressStep().Close();
  EXPECT_EQ(scope.GetProgress(), 1);
}

}  // namespace
