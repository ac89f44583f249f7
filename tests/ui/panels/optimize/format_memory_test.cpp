/*
 * Checks what is remembered when slices switch formats: a group gets back its own settings,
 * another group the latest ones of that format, and a format nobody has used its defaults.
 */
#include "ui/panels/optimize/format_memory.h"

#include <gtest/gtest.h>

namespace {

TEST(FormatMemory, HasOfEachGroupWhatItLeftAndOfOthersNoEdits) {
  using enum FileFormat;
  const SliceGroupID first{1}, second{2};
  TargetSettings gif = MakeDefaultSettings(kGIF);
  gif.num_colors = 12;
  gif.lossy = 30;
  gif.color_table_control.Lock(NativeQuad::FromNumber(0xFF112233));
  FormatMemory memory;
  memory.Note(CMixedOptimizationSettings({{first, gif}}));
  memory.Note(CMixedOptimizationSettings({{first, MakeDefaultSettings(kJPEG)}}));
  EXPECT_EQ(memory.Find(first, kGIF), gif);
  EXPECT_EQ(memory.Find(first, kPNG8).color_table_control, gif.color_table_control);  // also after a look at JPEG
  // A locked colour belongs to the first group's palette and must not spread.
  EXPECT_EQ(memory.Find(second, kGIF), gif.WithoutPaletteEdits());
  EXPECT_EQ(memory.Find(second, kPNG8), MakeDefaultSettings(kPNG8));
}

}  // namespace
