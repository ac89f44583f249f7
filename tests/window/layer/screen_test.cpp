#include <gtest/gtest.h>

#include <QGuiApplication>
#include <QScreen>
#include <QTemporaryFile>
#include <cstdlib>

#include "host/window/module.h"
#include "tests/window/layer/stage.h"

namespace {

void Open(const char* screens) {
  QTemporaryFile file;
  if (!file.open()) std::_Exit(2);
  file.write(screens);
  file.flush();
  qputenv("QT_QPA_PLATFORM", "offscreen:configfile=" + file.fileName().toUtf8());
  OpenWindowModule([] { return false; });
}

// Both end the process: Qt starts only once in it.
[[noreturn]] void TellWhetherTheMainDialogFits(const char* scale) {
  qputenv("QT_SCALE_FACTOR", scale);
  Open(R"({"screens": [{"name": "small", "width": 1440, "height": 900}]})");
  const QSize room = QGuiApplication::primaryScreen()->availableSize();
  const bool is_kept = qgetenv("QT_SCALE_FACTOR") == scale;
  std::_Exit(room.width() >= 1068 && room.height() >= 652 && is_kept ? 0 : 1);
}

[[noreturn]] void TellWhetherAMonitorKeepsItsScaleBesideALaptop() {
  qunsetenv("QT_SCALE_FACTOR");
  Open(R"({"screens": [{"name": "laptop", "width": 1920, "height": 1080, "logicalDpi": 192},
                       {"name": "monitor", "x": 1920, "width": 1920, "height": 1080, "logicalDpi": 96}]})");
  std::_Exit(QGuiApplication::screens().back()->devicePixelRatio() == 1 ? 0 : 1);
}

TEST(Screen, HasRoomForTheMainDialogAtEveryScale) {
  GTEST_FLAG_SET(death_test_style, "threadsafe");
  for (const char* scale : {"1", "1.3", "1.5", "2"})
    EXPECT_EXIT(TellWhetherTheMainDialogFits(scale), testing::ExitedWithCode(0), "") << scale;
}

TEST(Screen, NeverGoesBelowAScaleOf1) {
  GTEST_FLAG_SET(death_test_style, "threadsafe");
  EXPECT_EXIT(TellWhetherAMonitorKeepsItsScaleBesideALaptop(), testing::ExitedWithCode(0), "");
}

TEST(Screen, ScrollsADialogThatIsTallerToTheFieldThatTabReaches) {
  Stage stage(400, 3000);
  window::kItemSuite.SetActive(stage.Add(kKVXTextEditType), true);
  stage.Add(kKVXTextStaticType, "", 2000);
  stage.Add(kKVXTextEditType);
  stage.Run([](Driver& user) {
    user.Key("Tab");
    EXPECT_TRUE(user.Read(3).focused);
    const KVXRect bounds = user.Read(3).bounds;
    EXPECT_TRUE(bounds.top >= 0 && bounds.bottom <= 1200) << bounds.top;
  });
}

TEST(Screen, TheWheelScrollsATallerDialogAlsoOverAPopup) {
  Stage stage(400, 3000);
  window::kItemSuite.SetInt(stage.Add(kKVXPopupListType), 10);
  stage.Run([](Driver& user) {
    user.Key("Tab");  // where choosing an entry leaves the focus, too
    const int32_t top = user.Read(1).bounds.top;
    user.Turn(1, -1);
    EXPECT_LT(user.Read(1).bounds.top, top);
    EXPECT_EQ(user.Read(1).text, "10");
  });
}

}  // namespace
