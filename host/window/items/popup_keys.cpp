#include "host/window/items/popup_keys.h"

#include <QApplication>
#include <QComboBox>
#include <QKeyEvent>
#include <QScopedValueRollback>

namespace window {
namespace {

bool IsInComboList(const QObject& receiver) {
  const QWidget* popup = QApplication::activePopupWidget();
  return popup && qobject_cast<const QComboBox*>(popup->parent()) && receiver.parent() == popup;
}

class ReturnKeeper : public QObject {
 public:
  ReturnKeeper() : QObject(qApp) { qApp->installEventFilter(this); }

 private:
  bool eventFilter(QObject* receiver, QEvent* event) override {
    if (event->type() != QEvent::ShortcutOverride && event->type() != QEvent::KeyPress) return false;
    const int key = static_cast<QKeyEvent*>(event)->key();
    if (event == question_ || (key != Qt::Key_Return && key != Qt::Key_Enter) || !IsInComboList(*receiver))
      return false;
    event->accept();
    if (event->type() == QEvent::ShortcutOverride) return true;
    QKeyEvent question(QEvent::ShortcutOverride, key, Qt::NoModifier);
    const QScopedValueRollback<const QEvent*> asking(question_, &question);
    QApplication::sendEvent(receiver, &question);
    return true;
  }

  const QEvent* question_ = nullptr;  // our own, which passes
};

}  // namespace

void KeepReturnInPopups() { new ReturnKeeper; }

}  // namespace window
