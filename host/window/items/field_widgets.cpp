#include "host/window/items/field_widgets.h"

#include <QApplication>
#include <QEventLoop>
#include <QFrame>
#include <QMouseEvent>
#include <QPainter>
#include <QPointer>
#include <QScreen>
#include <QSlider>

#include "host/window/dialog.h"
#include "host/window/held_input.h"
#include "host/window/look/metrics.h"
#include "host/window/look/shapes.h"

namespace window {
namespace {

constexpr int kFirstRepeatMilliseconds = 400;
constexpr int kRepeatMilliseconds = 60;

class SliderPanel : public QFrame {
 public:
  SliderPanel() : QFrame(nullptr, Qt::Popup) {
    setAttribute(Qt::WA_NoMouseReplay);  // a click on the field's arrow closes it and doesn't open it again
    setFrameShape(StyledPanel);
    resize(176, 32);
    slider.setGeometry(rect().adjusted(10, 4, -10, -4));
    slider.setFocus();
    connect(&slider, &QSlider::sliderReleased, this, &QWidget::close);
  }

  bool Run(QWidget& field) {
    const QRect anchor(field.mapToGlobal(QPoint()), field.size());
    const QRect screen = field.screen()->availableGeometry();
    const bool fits_below = anchor.bottom() + 2 + height() <= screen.bottom();
    move(std::max(field.window()->geometry().left(), anchor.right() + 1 - width()),
         fits_below ? anchor.bottom() + 2 : anchor.top() - 1 - height());
    StandOver(*this, field.window());
    show();
    if (isVisible()) loop_.exec();
    return !escaped_;
  }

  QSlider slider{Qt::Horizontal, this};

 private:
  void hideEvent(QHideEvent*) override { loop_.exit(); }

  void keyPressEvent(QKeyEvent* event) override {
    const int key = event->key();
    escaped_ = key == Qt::Key_Escape;
    if (key == Qt::Key_Return || key == Qt::Key_Enter || escaped_ || key == Qt::Key_Space) close();
  }

  QEventLoop loop_;
  bool escaped_ = false;
};

}  // namespace

bool Writes(const QKeyEvent& key) {
  const QString text = key.text().trimmed();
  return !text.isEmpty() && text[0].isPrint() && !(key.modifiers() & (Qt::ControlModifier | Qt::AltModifier));
}

SelectingClick::SelectingClick(QLineEdit& field, QObject* owner) : QObject(owner), field_(field) {
  field.installEventFilter(this);
  if (field.focusProxy())
    field.focusProxy()->installEventFilter(this);  // a spin box has the focus in its field's place
  connect(&field, &QLineEdit::selectionChanged, this, [this] { was_clicked_ = false; });
}

bool SelectingClick::eventFilter(QObject* watched, QEvent* event) {
  if (event->type() == QEvent::FocusIn && is_on && static_cast<QFocusEvent*>(event)->reason() == Qt::MouseFocusReason)
    field_.selectAll();  // for a right click, too, whose menu copies or replaces it
  if (watched != &field_) return false;
  if (event->type() == QEvent::MouseButtonPress)
    selects_ = is_on && !was_clicked_ && field_.hasSelectedText() && field_.selectedText() == field_.text();
  if (event->type() != QEvent::MouseButtonRelease || !std::exchange(selects_, false)) return false;
  field_.event(event);
  if (field_.hasSelectedText()) return true;
  field_.selectAll();
  was_clicked_ = true;
  return true;
}

ArrowEdit::ArrowEdit(QWidget* parent, Arrows arrows) : QLineEdit(parent), arrows_(arrows) {
  if (arrows != Arrows::kNone) setTextMargins(0, 0, kArrowWidth, 0);
  connect(&repeat_, &QTimer::timeout, this, [this] {
    repeat_.setInterval(kRepeatMilliseconds);
    if (!hasFocus()) return repeat_.stop();  // a dialog has opened, and has got the release
    if (!IsPolling()) step(direction_);
  });
}

// All of the field is selected then, and what is typed replaces it as if the popup weren't there.
void ArrowEdit::Open() {
  const QPointer self(this);
  qApp->installEventFilter(this);
  open();
  if (!self) return;
  qApp->removeEventFilter(this);
  for (const auto& key : std::exchange(typed_, {}))
    if (self) QCoreApplication::sendEvent(this, key.get());
}

bool ArrowEdit::eventFilter(QObject* watched, QEvent* event) {
  if (event->type() != QEvent::KeyPress || !watched->isWidgetType()) return false;
  if (typed_.empty() || watched != this) {
    QWidget* popup = QApplication::activePopupWidget();
    if (!popup || !Writes(static_cast<const QKeyEvent&>(*event))) return false;
    popup->close();
  }
  typed_.emplace_back(event->clone());
  return true;
}

bool ArrowEdit::IsOnArrows(QPoint point) const {
  return arrows_ != Arrows::kNone && point.x() >= width() - kArrowWidth - (kFieldPadding - kFieldIndent);
}

void ArrowEdit::paintEvent(QPaintEvent* event) {
  QLineEdit::paintEvent(event);
  QPainter painter(this);
  const QPointF centre(width() - kArrowWidth / 2 - 4, height() / 2.0);
  if (arrows_ == Arrows::kOpen) PaintChevron(painter, centre, Qt::DownArrow, palette().text().color());
  if (arrows_ == Arrows::kSpin) PaintSpinArrows(painter, centre, palette().text().color());
}

void ArrowEdit::mousePressEvent(QMouseEvent* event) {
  if (event->button() != Qt::LeftButton || !IsOnArrows(event->pos())) return QLineEdit::mousePressEvent(event);
  if (arrows_ == Arrows::kOpen) return Open();
  direction_ = event->pos().y() < height() / 2 ? 1 : -1;
  repeat_.start(kFirstRepeatMilliseconds);
  step(direction_);
}

void ArrowEdit::mouseDoubleClickEvent(QMouseEvent* event) {
  if (IsOnArrows(event->pos())) return mousePressEvent(event);
  QLineEdit::mouseDoubleClickEvent(event);
  if (selecting_click.is_on) selectAll();
}

void ArrowEdit::mouseMoveEvent(QMouseEvent* event) {
  const bool on_arrows = IsOnArrows(event->pos());
  if (std::exchange(shows_arrow_cursor_, on_arrows) != on_arrows)
    setCursor(on_arrows ? Qt::ArrowCursor : Qt::IBeamCursor);
  if (!repeat_.isActive()) QLineEdit::mouseMoveEvent(event);
}

void ArrowEdit::mouseReleaseEvent(QMouseEvent* event) {
  repeat_.stop();
  QLineEdit::mouseReleaseEvent(event);
}

void ArrowEdit::keyPressEvent(QKeyEvent* event) {
  const bool opens = arrows_ == Arrows::kOpen && event->key() == Qt::Key_Down && (event->modifiers() & Qt::AltModifier);
  opens ? Open() : QLineEdit::keyPressEvent(event);
}

bool RunSlider(QWidget& field, int position, int steps, const std::function<bool(int)>& moved) {
  SliderPanel panel;
  panel.slider.setAccessibleName(field.accessibleName());
  panel.slider.setRange(0, steps);
  panel.slider.setPageStep(std::max(1, steps / 10));
  panel.slider.setValue(position);
  QObject::connect(&panel.slider, &QSlider::valueChanged, &panel, [&](int value) {
    if (!moved(value)) panel.close();
  });
  return panel.Run(field);
}

}  // namespace window
