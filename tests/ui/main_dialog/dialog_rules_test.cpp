/*
 * Checks three helpers of the main dialog without opening it: the choice of a window place, the
 * decision to show progress, and the queue that gives previews their turns. For the queue, Pane
 * records its turns and whether it was dropped.
 */
#include <gtest/gtest.h>

#include "foundation/exceptions.h"
#include "framework/core/properties/property_scope.h"
#include "ui/context/preview_queue.h"
#include "ui/context/progress_line.h"
#include "ui/main_dialog/window_place.h"

namespace {

TEST(WindowPlace, IsTheLastOneWhileTheScreenHoldsIt) {
  // Left, top, right, bottom. kFilling is the screen less 20 on each side. A place that starts at
  // 29 is one pixel above the screen's top, and one with its right edge left of its left edge is
  // no place at all.
  constexpr GRect kScreen{0, 30, 1920, 1080}, kFilling{20, 50, 1900, 1060};
  const std::pair<GRect, bool> cases[] = {{{100, 100, 1200, 800}, true},
                                          {kScreen, true},
                                          {{0, 29, 1200, 800}, false},
                                          {{2000, 100, 3100, 800}, false},
                                          {{500, 500, 100, 100}, false}};
  PropertyScope preferences("test");
  for (const auto& [saved, holds] : cases) {
    StoreWindowPlace(preferences, saved);
    EXPECT_EQ(ChooseWindowPlace(preferences, kScreen), holds ? saved : kFilling);
  }
  // A text that isn't a rectangle is treated like a place that doesn't fit.
  preferences.SetString("LastMainDialogRect", "short");
  EXPECT_EQ(ChooseWindowPlace(preferences, kScreen), kFilling);
}

TEST(ProgressLine, ShowsOnlyWorkThatTakesItsTime) {
  // The further the work has come, the longer it must have run: 16 is enough at 0.1, but 0.9 takes
  // 61. Finished work isn't shown even at 99, while a negative fraction is shown at once.
  const std::tuple<double, uint64_t, bool> cases[] = {{0.1, 15, false}, {0.1, 16, true}, {0.7, 16, false},
                                                      {0.9, 60, false}, {0.9, 61, true}, {1, 99, false},
                                                      {-1, 0, true}};
  for (auto [fraction, age, shown] : cases)
    EXPECT_EQ(IsWorthShowingProgress(fraction, age), shown) << fraction << " " << age;
}

struct Pane : PreviewClient {
  virtual ~Pane() = default;
  void GenerateTarget(LProgressScope&) override {
    // Counted before the work, which may throw.
    ++turns;
    work();
  }

  void TargetDropped() override { is_dropped = true; }

  int turns = 0;
  bool is_dropped = false;
  std::function<void()> work = [] {};
};

TEST(PreviewQueue, GivesEachLivingPaneOneTurn) {
  PreviewQueue queue;
  Pane first, last;
  auto dying = std::make_unique<Pane>();
  // Destroys a pane that is still queued; the queue must skip it instead of calling into freed
  // memory.
  first.work = [&] { dying.reset(); };
  dying->work = [] { ADD_FAILURE(); };
  // The first pane is added twice but must get one turn.
  for (Pane* pane : {&first, dying.get(), &last, &first}) queue.Add(*pane);
  LProgressScope progress;
  queue.GenerateAll(progress);
  EXPECT_EQ(std::pair(first.turns, last.turns), std::pair(1, 1));
  EXPECT_TRUE(queue.IsEmpty());
}

TEST(PreviewQueue, DropsOneForAFailureAndAllForACancel) {
  PreviewQueue queue;
  Pane failing, cancelled, waiting;
  failing.work = NanoTrellis::ThrowBadAlloc;
  cancelled.work = [] { throw CancelException(); };
  for (Pane* pane : {&failing, &cancelled, &waiting}) queue.Add(*pane);
  LProgressScope progress;
  // The failure reaches the caller, but the other panes stay queued for the next call.
  EXPECT_THROW(queue.GenerateNext(progress), std::bad_alloc);
  EXPECT_TRUE(failing.is_dropped && !cancelled.is_dropped);
  EXPECT_THROW(queue.GenerateNext(progress), CancelException);
  // A cancel also drops the pane that hadn't had its turn.
  EXPECT_TRUE(cancelled.is_dropped && waiting.is_dropped);
  EXPECT_TRUE(queue.IsEmpty());
}

}  // namespace
