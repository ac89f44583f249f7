// What editor and plug-in show for each other, beside the main dialog.
#include <gmock/gmock.h>

#include "host/export/plugin_library.h"
#include "tests/window/driver/dialog_check.h"
#include "tests/window/driver/without_theme.h"
#include "tests/window/program_driver.h"

namespace {

int16_t CallAbout(const VDBasicSuite& suites) {
  VDAboutRecord record{sizeof record, 1, &suites, nullptr};
  intptr_t data = 0;
  int16_t result = 99;
  LoadPlugin(GetPluginPath())(kVDSelectorAbout, &record, &data, &result);
  return result;
}

TEST(EditorCalls, TheAboutBoxNeedsNoDocumentButADialogManager) {
  const TemporaryHome home;
  Drive([] { EXPECT_EQ(CallAbout(StartWindowModule()), kVDResultDone); },
        [](Driver& user) {
          EXPECT_TRUE(user.Find("Trimwell 1.0"));
          user.Click("OK");
        });
  VDBasicSuite none = StartWindowModule();
  none.AcquireSuite = [](const char*, int32_t, const void**) -> VDError { return kVDErrorSuiteNotFound; };
  testing::internal::CaptureStderr();
  EXPECT_EQ(CallAbout(none), kVDResultFailed);
  EXPECT_THAT(testing::internal::GetCapturedStderr(), testing::HasSubstr("lacks \"KVX Dialog Suite\""));
}

TEST(EditorCalls, MessagesBecomeAlertsInTheWindow) {
  TemporaryHome home;
  home.plugin = [](int16_t selector, void* record, intptr_t*, int16_t* result) {
    if (selector == kVDSelectorStart) static_cast<VDExportRecord*>(record)->message(kVDMessageError, "", "It broke.");
    *result = selector == kVDSelectorStart ? kVDResultFailed : kVDResultDone;
  };
  const ProgramResult result = home.RunWindow({home.CopySample("badge.png")}, [](Driver& user) {
    user.WaitForDialog("It broke.");
    user.Click("OK");
  });
  EXPECT_EQ(result.status, 1);
}

TEST(EditorCalls, WithoutAThemePagesAreFramedAndOpenBelowTheirTab) {
  TemporaryHome home;
  home.plugin = [](int16_t selector, void* record, intptr_t* data, int16_t* result) {
    VDExportRecord& run = *static_cast<VDExportRecord*>(record);
    if (selector == kVDSelectorStart) run.basic_suite = &WithoutTheme(*run.basic_suite);
    LoadPlugin(GetPluginPath())(selector, record, data, result);
  };
  home.RunWindow({home.CopySample("badge.png"), "--format", "gif"}, [](Driver& user) {
    const auto find_gap = [&](const char* tab) {
      constexpr int32_t kPreviewArea = 11;
      constexpr uint32_t kFrame = 0x888888;
      user.Click(tab);
      user.WaitForIdle();
      const Snapshot page = user.Grab(kPreviewArea);
      EXPECT_EQ(page.At(0, page.height - 1), kFrame);
      int32_t x = 0;
      while (x < page.width && page.At(x, 0) == kFrame) ++x;
      EXPECT_LT(x, page.width);
      return x;
    };
    EXPECT_LT(find_gap("Original"), find_gap("2-Up"));
    EXPECT_THAT(CheckDialog(user), testing::IsEmpty());
  });
}

}  // namespace
