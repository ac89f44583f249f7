/*
 * Drives the dialog that saves swatches: cancelling gives false, and choosing a file gives true
 * and a table that loads with the same colors in the same order. The host and the suites have to
 * exist before the dialog opens.
 */
#include "ui/color_table/color_table_dialogs.h"

#include "formats/color_table_file.h"
#include "framework/core/editor/plugin_framework_host.h"
#include "framework/dialogs/kvx_suites.h"
#include "tests/document/fake_services.h"
#include "tests/foundation/files/test_folder.h"
#include "tests/window/driver/driver.h"

namespace {

using ColorTableDialogs = TestFolder;

TEST_F(ColorTableDialogs, SwatchesAreSavedWhereTheUserSays) {
  const TMWTrellisHost host(nullptr, &StartWindowModule());
  const StKVXSuites suites;
  const FakeServices editor;
  const NativeQuad colors[] = {NativeQuad::FromNumber(0xFF102030), NativeQuad::FromNumber(0xFFFF8000)};
  Drive([&] { EXPECT_FALSE(SaveSwatches(colors)); }, [](Driver& user) { user.Click("Cancel"); });
  Drive([&] { EXPECT_TRUE(SaveSwatches(colors)); },
        [&](Driver& user) {
          EXPECT_EQ(user.GetTitle(), "Save Swatches");
          // The name is given without an extension; the file must turn up as brand.aco.
          user.ChooseFile(folder_.GetText() + "brand");
        });
  EXPECT_TRUE(std::ranges::equal(LoadColorTableFile(FilePath(folder_, "brand.aco")).GetColors(), colors));
}

}  // namespace
