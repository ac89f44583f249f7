#include "host/window/alerts.h"

#include <QPainter>
#include <QPainterPath>
#include <algorithm>

#include "api/kvx_basic.h"
#include "host/window/dialog.h"
#include "host/window/image.h"
#include "host/window/items/item_kinds.h"
#include "host/window/look/fonts.h"
#include "host/window/look/metrics.h"
#include "host/window/look/shapes.h"

namespace window {
namespace {

constexpr int kTextID = 100;
constexpr int kSignID = 101;
constexpr int kMargin = 24;
constexpr int kSignSize = 32;
constexpr int kTextLeft = 72;
constexpr int kTextWidth = 364;
constexpr int kTallestText = 400;
constexpr int kButtonWidth = 88;
constexpr int kButtonGap = 8;

KVXIconBody DrawSign(int32_t kind) {
  constexpr int kScale = 2;
  QImage image(kSignSize * kScale, kSignSize * kScale, QImage::Format_ARGB32);
  image.fill(Qt::transparent);
  QPainter painter(&image);
  painter.scale(kScale, kScale);
  painter.setRenderHint(QPainter::Antialiasing);
  const bool warning = kind == kKVXAlertWarning;
  const QColor ground = warning ? QColor(0xf2a922) : kind == kKVXAlertError ? QColor(0xdc3f45) : CurrentTheme().accent;
  if (warning) {
    painter.setPen(QPen(ground, 4, Qt::SolidLine, Qt::RoundCap, Qt::RoundJoin));
    painter.setBrush(ground);
    painter.drawPolygon(QPolygonF({{16, 4}, {29.5, 27}, {2.5, 27}}));
  } else {
    PaintDot(painter, {16, 16}, 15, ground);
  }
  // An exclamation mark, which upside down is the sign for a note.
  const QColor ink = warning ? QColor(0x1f2126) : QColor(Qt::white);
  if (kind == kKVXAlertNote) painter.setTransform(QTransform(1, 0, 0, -1, 0, kSignSize), true);
  if (warning) painter.translate(0, 2);
  PaintBox(painter, {14.6, 8, 2.8, 10.5}, ink, {}, 1.4);
  PaintDot(painter, {16, 22.4}, 1.7, ink);
  painter.end();
  return {image, kScale};
}

int ButtonWidth(const QString& title) {
  return std::max(kButtonWidth, TextWidth(FontOf(kKVXDialogFont), WithoutMnemonic(title)) + 2 * kButtonPadding);
}

}  // namespace

int32_t RunAlert(int32_t kind, const QString& text, const QStringList& buttons, const QString& title) {
  int row_width = -kButtonGap;
  for (const QString& button : buttons) row_width += ButtonWidth(button) + kButtonGap;
  const int text_width = std::max(kTextWidth, row_width);
  const int needed = WrappedHeight(FontOf(kKVXDialogFont), text, text_width);
  const QRect text_bounds(kTextLeft, kMargin + std::max(0, (kSignSize - needed) / 2), text_width,
                          std::min(needed, kTallestText));
  const int row_top = kMargin + std::max(kSignSize, text_bounds.height()) + kMargin;
  const QSize size(kTextLeft + text_width + kMargin, row_top + kButtonHeight + kMargin - 4);

  auto* dialog = new Dialog(title.isEmpty() ? "Trimwell" : title, size, false);
  KVXIconBody sign = DrawSign(kind);
  MakeItem(*dialog, kSignID, kKVXPictureStaticType, {kMargin, kMargin, kSignSize, kSignSize}, 0)
      ->SetIcon(kKVXIconNormal, &sign);
  const char* text_type = needed > kTallestText ? kKVXTextEditMultiLineReadOnlyType : kKVXTextStaticMultiLineType;
  Item* label = MakeItem(*dialog, kTextID, text_type, text_bounds, 0);
  label->SetFont(kKVXDialogFont);
  label->SetText(text);
  dialog->window()->setAccessibleDescription(text);

  // From left to right, so that Tab follows the eye; the default button is the last.
  int left = size.width() - kMargin - row_width;
  for (auto id = int32_t(buttons.size()); id > 0; --id) {
    const int width = ButtonWidth(buttons[id - 1]);
    Item* button = MakeItem(*dialog, id, kKVXTextPushButtonType, {left, row_top, width, kButtonHeight}, 0);
    button->SetText(buttons[id - 1]);
    left += width + kButtonGap;
  }
  dialog->SetDefaultItem(1);
  dialog->cancel_item = int32_t(buttons.size());
  dialog->procs.notify = [](KVXDialogHandle handle, const KVXNotifier* notifier) {
    const Item* item = Item::From(notifier->item);
    if (item && notifier->kind == kKVXNotifyUserChanged) Dialog::From(handle)->EndModal(item->id());
  };

  const int32_t pressed = dialog->RunModal();
  dialog->Destroy();
  return pressed == kKVXDialogClosed ? int32_t(buttons.size()) - 1 : pressed - 1;
}

}  // namespace window
