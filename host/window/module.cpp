#include "host/window/module.h"

#include <QApplication>
#include <QScreen>
#include <algorithm>
#include <clocale>
#include <cstdio>
#include <cstdlib>
#include <string>
#include <string_view>

#include "host/window/dialog.h"
#include "host/window/held_input.h"
#include "host/window/items/popup_keys.h"
#include "host/window/items/user_item.h"
#include "host/window/look/fonts.h"
#include "host/window/look/theme.h"
#include "host/window/suites/suites.h"
#include "host/window/tracking.h"
#include "host/window/wayland.h"

namespace window {
namespace {

const void* FindSuite(const char* name, int32_t version) {
  static constexpr struct {
    std::string_view name;
    int32_t version;
    const void* table;
  } kSuites[] = {
      {kKVXDialogSuiteName, kKVXDialogSuiteVersion, &kDialogSuite},
      {kKVXItemSuiteName, kKVXItemSuiteVersion, &kItemSuite},
      {kKVXListSuiteName, kKVXListSuiteVersion, &kListSuite},
      {kKVXDrawerSuiteName, kKVXDrawerSuiteVersion, &kDrawerSuite},
      {kKVXImageSuiteName, kKVXImageSuiteVersion, &kImageSuite},
      {kKVXBasicSuiteName, kKVXBasicSuiteVersion, &kBasicSuite},
  };
  for (const auto& suite : kSuites)
    if (suite.name == name && suite.version == version) return suite.table;
  return nullptr;
}

// Qt gives up with an abort and a page of advice when the display that is named doesn't answer. It can't be turned
// back.
void ReportFailedStart(QtMsgType type, const QMessageLogContext&, const QString& text) {
  static bool lacks_wayland = false;
  lacks_wayland |= text.startsWith("Could not find the Qt platform plugin \"wayland\"");
  if (type != QtFatalMsg) return;
  std::fputs(lacks_wayland ? "trimwell: to open a window on this display, install the package qt6-wayland\n"
                           : "trimwell: no window can be opened on this display\n",
             stderr);
  std::_Exit(EXIT_FAILURE);
}

void MakeApplication(Qt::HighDpiScaleFactorRoundingPolicy scaling) {
  static char name[] = "trimwell";
  static char* arguments[] = {name, nullptr};
  static int count = 1;
  QGuiApplication::setHighDpiScaleFactorRoundingPolicy(scaling);
  const QtMessageHandler usual = qInstallMessageHandler(ReportFailedStart);
  new QApplication(count, arguments);
  qInstallMessageHandler(usual);
}

// The least size of the plug-in's main dialog.
constexpr QSize kMainDialog(1068, 652);

// A screen that is too small even at a scale of 1 has to do.
bool HasRoomAtItsScale(const QScreen* screen) {
  return !screen || screen->devicePixelRatio() <= 1 ||
         screen->availableSize().expandedTo(kMainDialog) == screen->availableSize();
}

// The scale of a running application can't be changed.
void MakeApplicationAnew(Qt::HighDpiScaleFactorRoundingPolicy scaling) {
  delete qApp;
  MakeApplication(scaling);
}

// A factor that users ask for themselves, and whole ones of the desktop, are no matter of rounding. It holds for all
// screens, and below a scale of 1 Qt cuts off the wrong parts: beside a screen at 1 the window scrolls instead.
void ShrinkToScreen(const QScreen& screen) {
  constexpr const char* kVariable = "QT_SCALE_FACTOR";
  const QSizeF room = GetRoom(screen).size();
  const double fitting = std::min(room.width() / kMainDialog.width(), room.height() / kMainDialog.height());
  double least_scale = screen.devicePixelRatio();
  for (const QScreen* other : QGuiApplication::screens())
    least_scale = std::min(least_scale, other->devicePixelRatio());
  if (least_scale <= 1) return;
  const QByteArray asked = qgetenv(kVariable);
  const double factor = asked.toDouble() > 0 ? asked.toDouble() : 1;
  qputenv(kVariable, QByteArray::number(factor * std::max(fitting, 1 / least_scale)));
  MakeApplicationAnew(Qt::HighDpiScaleFactorRoundingPolicy::RoundPreferFloor);
  asked.isNull() ? qunsetenv(kVariable) : qputenv(kVariable, asked);  // for the programs that we start
}

// The application is never destroyed: widgets and the module itself last until the program ends. What is still to be
// deleted then must stay as well: newer versions of Qt would delete it when parts that it needs are gone.
void StartQt() {
  using enum Qt::HighDpiScaleFactorRoundingPolicy;
  const std::string locale = std::setlocale(LC_ALL, nullptr);
  MakeApplication(PassThrough);
  if (!HasRoomAtItsScale(QGuiApplication::primaryScreen())) MakeApplicationAnew(RoundPreferFloor);
  if (!HasRoomAtItsScale(QGuiApplication::primaryScreen())) ShrinkToScreen(*QGuiApplication::primaryScreen());
  std::setlocale(LC_ALL, locale.c_str());  // Qt has taken the user's
  QGuiApplication::setQuitOnLastWindowClosed(false);
  std::atexit([] { QCoreApplication::removePostedEvents(nullptr, QEvent::DeferredDelete); });
}

// An editor that is made with Qt has its application, whose look is the editor's own. False: it can't show widgets.
bool Start() {
  const bool is_ours = qApp == nullptr;
  if (is_ours) StartQt();
  if (!qobject_cast<QApplication*>(qApp)) return false;
  StartFonts();
  if (is_ours) {
    QApplication::setFont(FontOf(kKVXDialogFont));
    StartTheme();
  }
  StartTracking();
  UserItem::StartAccessibility();
  FitToWayland();
  KeepReturnInPopups();
  return true;
}

}  // namespace
}  // namespace window

FindWindowSuite OpenWindowModule(bool (*is_interrupted)()) {
  static bool started = false;
  if (is_interrupted == nullptr || !(started = started || window::Start())) return nullptr;
  window::StartHoldingInput(is_interrupted);
  return window::FindSuite;
}
