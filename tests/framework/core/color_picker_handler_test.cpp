/*
 * Checks that a registered factory yields one lasting default picker, which gives way to a picker
 * that is set explicitly.
 */
#include "framework/core/color_picker_handler.h"

#include <gtest/gtest.h>

namespace {

struct Picker : SColorPickerHandler {
  Picker() { ++alive; }
  ~Picker() override { --alive; }
  bool ChooseColor(const ZString&, const RGBColor&, RGBColor&) override { return false; }
  static inline int alive = 0;
};

TEST(ColorPickerHandler, TheDefaultIsMadeOnceAndGivesWay) {
  RegisterDefaultColorPicker([]() -> std::unique_ptr<SColorPickerHandler> { return std::make_unique<Picker>(); });
  const SColorPickerHandler* first = GetColorPickerHandler();
  EXPECT_EQ(GetColorPickerHandler(), first);
  SetColorPickerHandler(std::make_unique<Picker>());
  EXPECT_NE(GetColorPickerHandler(), first);
  // Two pickers were built, so one left alive means that the default was destroyed when it was
  // replaced.
  EXPECT_EQ(Picker::alive, 1);
}

}  // namespace
