#include "host/window/wayland.h"

#include <QApplication>
#include <QDialog>
#include <QEnterEvent>
#include <QPainter>
#include <QWindow>

#include "host/window/look/shapes.h"

namespace window {
namespace {

// The frame that Qt draws where the desktop draws none has the colour of the window below, and no shadow.
void OutlineOverOthers(QDialog& dialog) {
  const QWindow* window = dialog.windowHandle();
  if (!window || !window->transientParent() || window->frameMargins().isNull()) return;
  QPainter painter(&dialog);
  PaintBox(painter, dialog.rect(), {}, CurrentTheme().dim, 0);
}

// A modal dialog makes Qt take the pointer for gone. If it has stayed, nobody says that it is back, and no widget's
// cursor shows.
void EnterAgain(QWindow& window, const QMouseEvent& move) {
  const QWidget* widget = QWidget::find(window.winId());
  if (!widget || widget->underMouse() || move.buttons() || QApplication::activePopupWidget()) return;
  QEnterEvent enter(move.position(), move.scenePosition(), move.globalPosition());
  QApplication::sendEvent(&window, &enter);
}

class WaylandWatcher : public QObject {
 public:
  WaylandWatcher() : QObject(qApp) { qApp->installEventFilter(this); }

 private:
  bool eventFilter(QObject* receiver, QEvent* event) override {
    if (event->type() == QEvent::MouseMove && receiver->isWindowType())
      EnterAgain(*static_cast<QWindow*>(receiver), *static_cast<QMouseEvent*>(event));
    if (event->type() == QEvent::Paint)
      if (auto* dialog = qobject_cast<QDialog*>(receiver)) OutlineOverOthers(*dialog);
    return false;
  }
};

}  // namespace

bool IsWayland() { return QApplication::platformName().startsWith("wayland"); }

void FitToWayland() {
  if (IsWayland()) new WaylandWatcher;
}

}  // namespace window
