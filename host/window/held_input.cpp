#include "host/window/held_input.h"

#include <QAbstractEventDispatcher>
#include <QApplication>
#include <QBasicTimer>
#include <QKeyEvent>
#include <QPointer>
#include <QScopedValueRollback>
#include <QTimer>
#include <QWidget>
#include <QWindow>
#include <algorithm>
#include <chrono>
#include <deque>
#include <memory>
#include <optional>
#include <utility>

#include "host/window/timers.h"

namespace window {
namespace {

using Clock = std::chrono::steady_clock;

constexpr std::chrono::milliseconds kReactionTime{500};
constexpr int kInterruptMilliseconds = 250;  // between two looks of a window that has nothing to do

bool IsInput(QEvent::Type type) {
  switch (type) {
    case QEvent::MouseButtonPress:
    case QEvent::MouseButtonRelease:
    case QEvent::MouseButtonDblClick:
    case QEvent::MouseMove:
    case QEvent::Wheel:
    case QEvent::Enter:
    case QEvent::Leave:
    case QEvent::ContextMenu:
    case QEvent::KeyPress:
    case QEvent::KeyRelease:
    case QEvent::Close:
      return true;
    default:
      return false;
  }
}

// Moving the pointer about asks for nothing.
bool AsksForSomething(const QEvent& event) {
  const auto* mouse = dynamic_cast<const QMouseEvent*>(&event);
  return mouse ? event.type() != QEvent::MouseMove || mouse->buttons() != Qt::NoButton
               : event.type() == QEvent::KeyPress || event.type() == QEvent::Wheel || event.type() == QEvent::Close;
}

bool EndsSomething(const QKeyEvent& key) {
  return key.key() == Qt::Key_Escape || key.key() == Qt::Key_Return || key.key() == Qt::Key_Enter;
}

// Before a double click Qt tells a window, and none of its widgets, of a press. Without it the release is ignored.
struct PressOfDoubleClick : QMouseEvent {
  explicit PressOfDoubleClick(const QMouseEvent& click)
      : QMouseEvent(MouseButtonPress, click.position(), click.position(), click.globalPosition(), click.button(),
                    click.buttons(), click.modifiers()) {
    m_doubleClick = true;
  }
};

using Sender = std::function<void(QWindow&)>;

// Every event of a pointer shares its point with the device, and moves on with it: only plain values can be kept.
Sender KeepPointerEvent(const QSinglePointEvent& event) {
  const auto* wheel = dynamic_cast<const QWheelEvent*>(&event);
  return [type = event.type(), local = event.position(), global = event.globalPosition(), button = event.button(),
          buttons = event.buttons(), modifiers = event.modifiers(), turn = wheel ? wheel->angleDelta() : QPoint(),
          time = event.timestamp()](QWindow& window) {
    const auto send = [&](QEvent&& again) { QCoreApplication::sendEvent(&window, &again); };
    if (type == QEvent::Enter) return send(QEnterEvent(local, local, global));
    if (type == QEvent::Wheel)
      return send(QWheelEvent(local, global, {}, turn, buttons, modifiers, Qt::NoScrollPhase, false));
    QMouseEvent again(type, local, local, global, button, buttons, modifiers);
    again.setTimestamp(time);  // Qt counts from here when the next press may be the second of a double click
    if (type == QEvent::MouseButtonDblClick) send(PressOfDoubleClick(again));
    send(std::move(again));
  };
}

Sender Keep(const QEvent& event) {
  if (const auto* pointer = dynamic_cast<const QSinglePointEvent*>(&event)) return KeepPointerEvent(*pointer);
  return [copy = std::shared_ptr<QEvent>(event.clone())](QWindow& window) {
    QCoreApplication::sendEvent(&window, copy.get());
  };
}

// Work may end by opening a dialog. What was meant for the window below it is void then.
bool IsBlocked(const QWindow& window) {
  const QWindow* modal = QGuiApplication::modalWindow();
  return modal && modal != &window && !modal->isAncestorOf(&window);
}

class InputHolder : public QObject {
 public:
  InputHolder() : QObject(qApp) {
    qApp->installEventFilter(this);
    connect(&interrupt_clock_, &QTimer::timeout, this, [this] { CloseIfInterrupted(); });
    interrupt_clock_.start(kInterruptMilliseconds);
    connect(QAbstractEventDispatcher::instance(), &QAbstractEventDispatcher::aboutToBlock, this, [this] {
      if (!rests_since_) rests_since_ = Clock::now();
    });
  }

  bool Poll() {
    if (polling_) return false;
    {
      const QScopedValueRollback polling(polling_, true);
      QCoreApplication::processEvents();
    }
    rests_since_.reset();
    if (!held_.empty()) release_clock_.start(0, this);
    // What a click has asked for, such as a save, goes first.
    const bool closed = IsTimerOnTop() && std::ranges::count(held_, QEvent::Close, &Held::type) != 0;
    return std::exchange(escaped_, false) || closed || is_interrupted();
  }

  void Hold(QEvent::Type type, std::function<void()> call, bool is_awaited = false) {
    held_.push_back({type, std::move(call), is_awaited});
    if (!polling_) release_clock_.start(0, this);
  }

  bool IsPolling() const { return polling_; }
  bool HadRested() const { return had_rested_; }
  bool IsHolding() const { return !held_.empty(); }
  bool IsUserWaiting() const { return std::ranges::any_of(held_, &Held::is_awaited); }

  bool (*is_interrupted)() = nullptr;

 private:
  struct Held {
    QEvent::Type type;  // None for a call
    std::function<void()> release;
    bool is_awaited;  // by the user
  };

  bool eventFilter(QObject* receiver, QEvent* event) override {
    if (!receiver->isWindowType()) return false;
    const QEvent::Type type = event->type();
    const auto* key = dynamic_cast<const QKeyEvent*>(event);
    if (key && key->spontaneous() && IsHeldOn(*key)) return true;
    if (type == QEvent::ShortcutOverride && (polling_ || HoldsInput())) {
      event->accept();  // so that it comes as a key, and presses no button now
      return true;
    }
    if (type == QEvent::Resize || type == QEvent::Expose) WakeTimers();
    if (!IsInput(type)) return false;
    auto& window = static_cast<QWindow&>(*receiver);
    // It waits for an answer. Closed again before its first close has ended, Qt would take it from the screen.
    if (type == QEvent::Close && IsBlocked(window)) return event->ignore(), true;
    const bool cancels = polling_ && type == QEvent::KeyPress && key->key() == Qt::Key_Escape;
    if (cancels && !IsTimerBelow()) return escaped_ = true;  // else it is for what lies above
    if (AsksForSomething(*event)) {
      had_rested_ = rests_since_ && Clock::now() - *rests_since_ > kReactionTime;
      rests_since_.reset();
    }
    // New input waits behind the old. Not so a close: Qt sends the same event when the program itself closes a window.
    const bool waits = polling_ || (type != QEvent::Close && event->spontaneous() && HoldsInput());
    if (!waits) {
      WakeTimers();
      return false;
    }
    HoldInput(window, *event);
    if (type == QEvent::Close) event->ignore();
    return true;
  }

  bool HoldsInput() const {
    return std::ranges::any_of(held_, [](const Held& held) { return held.type != QEvent::None; });
  }

  // A key that ends work or a dialog acts once, however long it is held, and doesn't go on to what lies below. Under
  // X11 Qt takes most repeated presses for new ones; they come in the same millisecond as the key's release.
  bool IsHeldOn(const QKeyEvent& key) {
    const std::pair now(key.key(), key.timestamp());
    if (key.type() == QEvent::KeyRelease) last_release_ = now;
    return key.type() != QEvent::KeyRelease && EndsSomething(key) && (key.isAutoRepeat() || now == last_release_);
  }

  void HoldInput(QWindow& window, const QEvent& event) {
    // Only the last of many moves counts, and a double click stands for the press that came just before it.
    const QEvent::Type last = held_.empty() ? QEvent::None : held_.back().type;
    if ((event.type() == QEvent::MouseMove && last == QEvent::MouseMove) ||
        (event.type() == QEvent::MouseButtonDblClick && last == QEvent::MouseButtonPress))
      held_.pop_back();
    const auto release = [window = QPointer(&window), send = Keep(event)] {
      if (window && !IsBlocked(*window)) send(*window);
    };
    Hold(event.type(), release, AsksForSomething(event));
  }

  // One at a time, since each may start new work or open a dialog with a loop of its own.
  void timerEvent(QTimerEvent*) override {
    release_clock_.stop();
    if (polling_ || held_.empty()) return;
    const Held next = std::move(held_.front());
    held_.pop_front();
    if (!held_.empty()) release_clock_.start(0, this);
    next.release();
    WakeTimers();
  }

  void CloseIfInterrupted() {
    if (polling_ || !is_interrupted()) return;
    QWidget* top = QApplication::activePopupWidget();
    if (!top) top = QApplication::activeModalWidget();
    if (top) Hold(QEvent::None, [top = QPointer(top)] { top && top->close(); });
  }

  std::deque<Held> held_;
  QBasicTimer release_clock_;
  QTimer interrupt_clock_;
  bool polling_ = false;
  bool escaped_ = false;  // and the work hasn't heard of it yet
  std::pair<int, quint64> last_release_;
  std::optional<Clock::time_point> rests_since_;  // all that work and input have caused is done
  bool had_rested_ = false;                       // when the last input came
};

InputHolder* holder = nullptr;

}  // namespace

void StartHoldingInput(bool (*is_interrupted)()) {
  if (!holder) holder = new InputHolder;
  holder->is_interrupted = is_interrupted;
}

bool PollCancel() { return holder->Poll(); }

void SetBusyCursor(bool busy) {
  static bool shown = false;
  if (std::exchange(shown, busy) == busy) return;
  if (busy) {
    QGuiApplication::setOverrideCursor(Qt::BusyCursor);
  } else {
    QGuiApplication::restoreOverrideCursor();
  }
}

bool IsInterrupted() { return holder->is_interrupted(); }

bool IsPolling() { return holder->IsPolling(); }

bool HadRestedBeforeInput() { return holder->HadRested(); }

void CallWhenFree(std::function<void()> call) { holder->Hold(QEvent::None, std::move(call)); }

bool IsAnythingHeld() { return holder->IsHolding(); }

bool IsUserWaiting() { return holder->IsUserWaiting(); }

}  // namespace window
