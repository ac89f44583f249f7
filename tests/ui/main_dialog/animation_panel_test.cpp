/*
 * Checks which animation controls can be used, given the number of frames, the current one and
 * whether it plays. Frames count from 0, so 4 is the last of 5.
 */
#include "ui/main_dialog/animation_panel.h"

#include <gtest/gtest.h>

TEST(AnimationPanel, WhichControlsCanBeUsed) {
  const struct {
    int32_t count, frame;
    bool playing;
    AnimationControls usable;  // first, step, play, last, looping
  } cases[] = {
      {1, 0, false, {}},
      {5, 0, false, {false, true, true, true, true}},
      {5, 4, false, {true, true, true, false, true}},
      {5, 2, true, {false, false, true, false, false}},
  };
  for (const auto& row : cases) EXPECT_EQ(GetUsableAnimationControls(row.count, row.frame, row.playing), row.usable);
}
