#include "host/window/module.h"

#include <QApplication>
#include <clocale>

namespace window {
namespace {

const void* FindSuite(const char*, int32_t) { return nullptr; }

// The application is never destroyed: widgets and the module itself last until the program ends.
void StartQt() {
  static char name[] = "trimwell";
  static char* arguments[] = {name, nullptr};
  static int count = 1;
  // With whole factors a pixel of a picture is a square of device pixels.
  QGuiApplication::setHighDpiScaleFactorRoundingPolicy(Qt::HighDpiScaleFactorRoundingPolicy::RoundPreferFloor);
  new QApplication(count, arguments);
  std::setlocale(LC_ALL, "C");  // Qt has taken the user's
  QGuiApplication::setQuitOnLastWindowClosed(false);
}

}  // namespace
}  // namespace window

FindWindowSuite OpenWindowModule(bool (*)()) {
  if (qApp == nullptr) window::StartQt();
  return window::FindSuite;
}
