#include "host/window/look/theme.h"

#include <QApplication>
#include <QDBusConnection>
#include <QDBusMessage>
#include <QDBusVariant>
#include <QPalette>
#include <QToolTip>
#include <optional>
#include <utility>

#include "api/kvx_basic.h"
#include "api/kvx_drawer.h"
#include "host/window/look/style.h"
#include "platform/lookup.h"

namespace window {
namespace {

const Theme kLight = {false, 0xf6f6f7, 0xffffff, 0x1f2126, 0xd3d5da, 0x666a73, 0x2f6fde, 0xffffff, 0xe3e5e9};
const Theme kDark = {true, 0x26272b, 0x33353a, 0xe8e9ec, 0x484b52, 0xa0a4ad, 0x4f8cf0, 0x10131a, 0x3d4046};

const Theme* current = &kLight;

QPalette MakePalette(const Theme& theme) {
  QPalette palette(theme.field, theme.window);
  const std::pair<QPalette::ColorRole, QColor> roles[] = {
      {QPalette::Base, theme.field},         {QPalette::AlternateBase, theme.window},
      {QPalette::Light, theme.field},        {QPalette::Mid, theme.line},
      {QPalette::Dark, theme.line},          {QPalette::Highlight, theme.accent},
      {QPalette::Link, theme.accent},        {QPalette::HighlightedText, theme.accent_text},
      {QPalette::ToolTipBase, theme.field},  {QPalette::ToolTipText, theme.text},
      {QPalette::PlaceholderText, theme.dim}};
  for (const auto& [role, color] : roles) palette.setColor(role, color);
  for (const auto role : {QPalette::WindowText, QPalette::Text, QPalette::ButtonText}) {
    palette.setColor(role, theme.text);
    palette.setColor(QPalette::Disabled, role, DisabledTextColor());
  }
  palette.setColor(QPalette::Disabled, QPalette::Base, theme.window);
  palette.setColor(QPalette::Disabled, QPalette::Highlight, theme.line);
  return palette;
}

// Qt 6.4 doesn't tell the desktop's colour scheme, so its portal is asked. Not every desktop has one, and a busy one
// may not answer in time.
std::optional<bool> DoesPortalPreferDark() {
  constexpr int kPatienceMilliseconds = 200;
  constexpr uint kPreferDark = 1;
  QDBusMessage call = QDBusMessage::createMethodCall(
      "org.freedesktop.portal.Desktop", "/org/freedesktop/portal/desktop", "org.freedesktop.portal.Settings", "Read");
  call << QString("org.freedesktop.appearance") << QString("color-scheme");
  const QDBusMessage reply = QDBusConnection::sessionBus().call(call, QDBus::Block, kPatienceMilliseconds);
  if (reply.type() != QDBusMessage::ReplyMessage) return std::nullopt;
  QVariant value = reply.arguments().value(0);
  while (value.userType() == qMetaTypeId<QDBusVariant>()) value = value.value<QDBusVariant>().variant();
  return value.toUInt() == kPreferDark;
}

bool IsDark(const QPalette& palette) {
  return palette.window().color().lightness() < palette.windowText().color().lightness();
}

}  // namespace

const Theme& CurrentTheme() { return *current; }

void FollowPalette(const QPalette& palette) { current = IsDark(palette) ? &kDark : &kLight; }

void StartTheme() {
  const bool dark_palette = IsDark(QApplication::palette());
  const bool has_desktop = QApplication::platformName() != "offscreen";
  QApplication::setStyle(MakeStyle());
  const bool preferred = has_desktop && DoesPortalPreferDark().value_or(false);
  SetDarkTheme(dark_palette || preferred);
  if (!has_desktop) return;

  // The scheme is changed in another program, so coming back from one is the time to look again. Only a change counts:
  // the desktop's palette, which ours has replaced, may be dark without any preference.
  QObject::connect(qApp, &QApplication::applicationStateChanged,
                   [last = preferred](Qt::ApplicationState state) mutable {
                     if (state != Qt::ApplicationActive) return;
                     const bool now = DoesPortalPreferDark().value_or(last);
                     if (std::exchange(last, now) != now) SetDarkTheme(now);
                   });
}

void SetDarkTheme(bool dark) {
  current = dark ? &kDark : &kLight;
  const QPalette palette = MakePalette(*current);
  QApplication::setPalette(palette);
  QToolTip::setPalette(palette);
}

QColor DisabledTextColor() { return Mix(current->dim, current->window, 0.3); }

QColor OutlineColor(bool hovered) { return Mix(current->line, current->dim, hovered ? 1 : 0.7); }

QColor StandardColor(int32_t number) {
  constexpr std::pair<int32_t, QColor Theme::*> kColors[] = {
      {kKVXColorAccent, &Theme::accent}, {kKVXColorAccentText, &Theme::accent_text}, {kKVXColorField, &Theme::field},
      {kKVXColorWindow, &Theme::window}, {kKVXColorButtonFace, &Theme::window},      {kKVXColorLine, &Theme::line},
      {kKVXColorDim, &Theme::dim},       {kKVXColorButtonText, &Theme::text},        {kKVXColorText, &Theme::text},
  };
  if (const auto color = platform::LookUp(kColors, number)) return current->*color;
  return number == kKVXColorWhite ? Qt::white : number == kKVXColorRed ? Qt::red : Qt::black;
}

QColor SystemColor(int32_t role) {
  constexpr std::pair<int32_t, QColor Theme::*> kColors[] = {
      {kKVXSystemHighlight, &Theme::accent},
      {kKVXSystemActiveCaption, &Theme::accent},
      {kKVXSystemHighlightText, &Theme::accent_text},
      {kKVXSystemLight, &Theme::field},
      {kKVXSystemTipGround, &Theme::field},
      {kKVXSystemField, &Theme::field},
      {kKVXSystemFace, &Theme::window},
      {kKVXSystemShadow, &Theme::line},
      {kKVXSystemGrayText, &Theme::dim},
      {kKVXSystemTipText, &Theme::text},
      {kKVXSystemButtonText, &Theme::text},
      {kKVXSystemText, &Theme::text},
  };
  const auto color = platform::LookUp(kColors, role);
  return color ? current->*color : Qt::black;
}

QColor Mix(const QColor& from, const QColor& to, qreal share) {
  const auto mix = [share](int a, int b) { return qRound(a + (b - a) * share); };
  return {mix(from.red(), to.red()), mix(from.green(), to.green()), mix(from.blue(), to.blue())};
}

}  // namespace window
