#include <QApplication>
#include <QCursor>
#include <QScreen>

#include "host/window/alerts.h"
#include "host/window/color_dialog.h"
#include "host/window/conversions.h"
#include "host/window/dialog.h"
#include "host/window/file_dialog.h"
#include "host/window/held_input.h"
#include "host/window/items/item.h"
#include "host/window/look/fonts.h"
#include "host/window/look/metrics.h"
#include "host/window/look/theme.h"
#include "host/window/programs.h"
#include "host/window/suites/suites.h"
#include "host/window/tracking.h"
#include "platform/lookup.h"

namespace window {
namespace {

int32_t GetMetric(int32_t metric) {
  constexpr std::pair<int32_t, int32_t> kMetrics[] = {
      {kKVXMetricCheckBoxGlyph, kGlyphSize},     {kKVXMetricRadioGlyph, kGlyphSize},
      {kKVXMetricGlyphGap, kGlyphGap},           {kKVXMetricFieldHeight, kFieldHeight},
      {kKVXMetricFieldPadding, kFieldPadding},   {kKVXMetricArrowWidth, kArrowWidth},
      {kKVXMetricButtonHeight, kButtonHeight},   {kKVXMetricButtonPadding, kButtonPadding},
      {kKVXMetricHeadingHeight, kHeadingHeight}, {kKVXMetricScrollBarWidth, kScrollBarWidth},
      {kKVXMetricMenuBarHeight, kMenuRowHeight},
  };
  return platform::LookUp(kMetrics, metric);
}

int32_t GetScreens(KVXScreen* screens, int32_t capacity) {
  const QList<QScreen*> all = QApplication::screens();  // the primary one first
  for (int32_t i = 0; screens && i < capacity && i < all.size(); ++i) {
    screens[i] = {ToKVX(GetWorkArea(*all[i])), all[i]->depth(), qRound(all[i]->logicalDotsPerInchX()),
                  qRound(all[i]->logicalDotsPerInchY())};
  }
  return int32_t(all.size());
}

KVXInput GetInput() {
  const Qt::MouseButtons held = QApplication::mouseButtons();
  const uint32_t buttons = (held & Qt::LeftButton ? kKVXButtonPrimary : 0) |
                           (held & Qt::MiddleButton ? kKVXButtonMiddle : 0) |
                           (held & Qt::RightButton ? kKVXButtonSecondary : 0);
  const uint32_t modifiers = GetHeldModifiers() | (IsCapsLockOn() ? kKVXModifierCapsLock : 0);
  return {modifiers, buttons, ToKVX(QCursor::pos()), QApplication::doubleClickInterval(), GetHeldCharacter()};
}

int32_t Ask(int32_t kind, const char* title, const char* text, const char* const* buttons, int32_t count) {
  QStringList titles;
  for (int32_t i = 0; buttons && i < count; ++i) titles << ToQt(buttons[i]);
  return titles.isEmpty() ? 0 : RunAlert(kind, ToQt(text), titles, ToQt(title));
}

}  // namespace

const KVXBasicSuite kBasicSuite = {
    .size = sizeof(KVXBasicSuite),
    .version = kKVXBasicSuiteVersion,
    .TextWidth = [](int32_t font, const char* text) { return TextWidth(FontOf(font), ToQt(text)); },
    .LineHeight = LineHeight,
    .GetMetric = GetMetric,
    .GetSystemColor = [](int32_t role) { return ToKVX(SystemColor(role)); },
    .GetScreens = GetScreens,
    .GetInput = GetInput,
    .PollCancel = PollCancel,
    .SetBusyCursor = SetBusyCursor,
    .SetToolTips = SetToolTipsShown,
    .Beep = QApplication::beep,
    .Alert = [](int32_t kind, const char* text) { RunAlert(kind, ToQt(text), {"OK"}); },
    .Ask = Ask,
    .OpenURL = OpenURL,
    .ChooseColor = ChooseColor,
    .ChooseFile = ChooseFile,
    .IsUserWaiting = IsUserWaiting,
};

}  // namespace window
