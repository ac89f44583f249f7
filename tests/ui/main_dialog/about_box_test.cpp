/*
 * Opens the about box with a host but no suites, which it has to acquire by itself.
 */
#include "ui/main_dialog/about_box.h"

#include <gtest/gtest.h>

#include "framework/core/editor/plugin_framework_host.h"
#include "tests/window/driver/dialog_check.h"
#include "tests/window/driver/driver.h"

TEST(AboutBox, HoldsTheSuitesForItself) {
  const TMWTrellisHost host(nullptr, &StartWindowModule());
  Drive([] { StAboutBox().Run(); },
        [](Driver& user) {
          EXPECT_TRUE(user.Find("Trimwell 1.0"));
          EXPECT_EQ(CheckDialog(user), std::vector<std::string>());
          user.Click("OK");
        });
  // The box was a temporary, so it is gone by now and must have released them.
  EXPECT_FALSE(AreKVXSuitesAcquired());
}
