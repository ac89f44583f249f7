#include <gtest/gtest.h>

#include <QGuiApplication>
#include <QScreen>
#include <QTemporaryFile>
#include <cstdlib>

#include "host/window/module.h"

namespace {

// Ends the process: Qt starts only once in it.
[[noreturn]] void TellWhetherTheMainDialogFits(const char* scale) {
  QTemporaryFile screens;
  if (!screens.open()) std::_Exit(2);
  screens.write(R"({"screens": [{"name": "small", "width": 1440, "height": 900}]})");
  screens.flush();
  qputenv("QT_QPA_PLATFORM", "offscreen:configfile=" + screens.fileName().toUtf8());
  qputenv("QT_SCALE_FACTOR", scale);
  OpenWindowModule([] { return false; });
  screens.remove();  // which nobody does once the process ends
  const QSize room = QGuiApplication::primaryScreen()->availableSize();
  const bool is_kept = qgetenv("QT_SCALE_FACTOR") == scale;
  std::_Exit(room.width() >= 1068 && room.height() >= 652 && is_kept ? 0 : 1);
}

TEST(Screen, HasRoomForTheMainDialogAtEveryScale) {
  GTEST_FLAG_SET(death_test_style, "threadsafe");
  for (const char* scale : {"1", "1.3", "1.5", "2"})
    EXPECT_EXIT(TellWhetherTheMainDialogFits(scale), testing::ExitedWithCode(0), "") << scale;
}

}  // namespace
