#include "host/window/wayland.h"

#include <QApplication>
#include <QDialog>
#include <QEnterEvent>
#include <QPainter>
#include <QTimer>
#include <QWindow>
#include <cmath>

#include "host/window/dialog.h"
#include "host/window/look/shapes.h"

namespace window {
namespace {

// The frame that Qt draws where the desktop draws none has the colour of the window below, and no shadow.
void OutlineOverOthers(QWidget& dialog) {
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

// A maximised window must take the very size that the desktop gives it, or the connection ends and the program with it.
// Qt would keep it within its limits.
void LiftLimits(QWindow& window) {
  window.setMinimumSize({0, 0});
  window.setMaximumSize({QWIDGETSIZE_MAX, QWIDGETSIZE_MAX});
}

// As the desktop doesn't know the limits, it lets people drag a window beyond them, and its controls would be cut.
void ReturnWithinLimits(QWindow& window) {
  const QWidget* widget = QWidget::find(window.winId());
  if (!widget || !window.isVisible() || window.windowStates() != Qt::WindowNoState) return;
  window.resize(window.size().expandedTo(widget->minimumSize()).boundedTo(widget->maximumSize()));
}

// Nothing on the desktop leads back to a dialog that is minimised, and the window below waits for it.
void BringBackIfMinimised(QWindow& window, Qt::WindowState state) {
  if (state != Qt::WindowMinimized || !window.transientParent()) return;
  QTimer::singleShot(0, &window, [&window] {
    window.hide();
    window.show();
  });
}

void Accompany(QWindow& window) {
  const auto lift = [&window] { LiftLimits(window); };
  for (const auto changed : {&QWindow::minimumWidthChanged, &QWindow::minimumHeightChanged,
                             &QWindow::maximumWidthChanged, &QWindow::maximumHeightChanged})
    QObject::connect(&window, changed, &window, lift);
  QObject::connect(&window, &QWindow::windowStateChanged, &window,
                   [&window](Qt::WindowState state) { BringBackIfMinimised(window, state); });
  for (const auto changed : {&QWindow::widthChanged, &QWindow::heightChanged})
    QObject::connect(
        &window, changed, &window, [&window] { ReturnWithinLimits(window); }, Qt::QueuedConnection);
  lift();
}

// At a scale between whole numbers, Qt would leave stray lines around the parts that it paints anew.
void PaintAll(QWidget& window) {
  if (window.devicePixelRatio() != std::floor(window.devicePixelRatio())) window.update();
}

// An editor that is made with Qt has windows of its own.
bool IsOurs(const QWidget& window) {
  const QWindow* below = window.windowHandle() ? window.windowHandle()->transientParent() : nullptr;
  return Dialog::Of(&window) || Dialog::Of(below ? QWidget::find(below->winId()) : TopWindow());
}

class WaylandWatcher : public QObject {
 public:
  WaylandWatcher() : QObject(qApp) { qApp->installEventFilter(this); }

 private:
  bool eventFilter(QObject* receiver, QEvent* event) override {
    if (receiver->isWindowType() && event->type() == QEvent::MouseMove)
      EnterAgain(*static_cast<QWindow*>(receiver), *static_cast<QMouseEvent*>(event));
    if (receiver->isWidgetType() && static_cast<QWidget*>(receiver)->isWindow())
      Watch(*static_cast<QWidget*>(receiver), event->type());
    return false;
  }

  static void Watch(QWidget& window, QEvent::Type type) {
    const bool is_made = type == QEvent::WinIdChange && window.windowHandle();
    if ((!is_made && type != QEvent::UpdateRequest && type != QEvent::Paint) || !IsOurs(window)) return;
    if (is_made && window.windowType() != Qt::Popup && window.windowType() != Qt::ToolTip)
      Accompany(*window.windowHandle());
    if (type == QEvent::UpdateRequest) PaintAll(window);
    if (type == QEvent::Paint) OutlineOverOthers(window);
  }
};

}  // namespace

bool IsWayland() { return QApplication::platformName().startsWith("wayland"); }

void FitToWayland() {
  if (IsWayland()) new WaylandWatcher;
}

int Execute(QDialog& dialog) {
  QEventLoop loop;
  QObject::connect(&dialog, &QDialog::finished, &loop, &QEventLoop::exit);
  dialog.setModal(true);
  dialog.show();
  return loop.exec(QEventLoop::DialogExec);
}

}  // namespace window
