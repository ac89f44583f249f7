#include "host/window/tracking.h"

#include <QApplication>
#include <QMouseEvent>
#include <QPointer>
#include <cmath>
#include <string_view>
#include <utility>

#include "host/window/conversions.h"
#include "host/window/dialog.h"
#include "host/window/held_input.h"
#include "platform/lookup.h"

namespace window {
namespace {

// A child of the widget, so that it ends with it.
struct Tracked : QObject {
  Tracked(QWidget& owner, std::function<bool(const KVXTracker&)> call)
      : QObject(&owner), widget(owner), track(std::move(call)) {}

  QWidget& widget;
  const std::function<bool(const KVXTracker&)> track;
};

Tracked* FindTracked(QWidget* widget) {
  for (; widget && !widget->isWindow(); widget = widget->parentWidget())
    for (QObject* child : widget->children())
      if (auto* tracked = dynamic_cast<Tracked*>(child)) return widget->isEnabled() ? tracked : nullptr;
  return nullptr;
}

uint32_t ToModifiers(Qt::KeyboardModifiers keys) {
  return (keys & Qt::ShiftModifier ? kKVXModifierShift : 0) | (keys & Qt::ControlModifier ? kKVXModifierControl : 0) |
         (keys & Qt::AltModifier ? kKVXModifierAlt : 0);
}

uint32_t GetModifierOfKey(int key) {
  constexpr std::pair<int, uint32_t> kModifiers[] = {{Qt::Key_Shift, kKVXModifierShift},
                                                     {Qt::Key_Control, kKVXModifierControl},
                                                     {Qt::Key_Alt, kKVXModifierAlt},
                                                     {Qt::Key_Space, kKVXModifierSpace}};
  return platform::LookUp(kModifiers, key);
}

// Where a key gives a letter of another script, the tools have the one that a US keyboard has in its place.
uint32_t GetLatinCharacter(const QKeyEvent& event) {
  constexpr std::pair<uint32_t, std::string_view> kRows[] = {
      {24, "QWERTYUIOP[]"}, {38, "ASDFGHJKL;'"}, {52, "ZXCVBNM,."}};
  const auto key = uint32_t(event.key());
  if (!QChar::isLetter(key) || QChar::script(key) == QChar::Script_Latin) return key;
  for (const auto& [first, row] : kRows)
    if (const uint32_t place = event.nativeScanCode() - first; place < row.size()) return uint32_t(row[place]);
  return key;
}

uint32_t GetCharacter(const QKeyEvent& event) {
  static constexpr std::pair<int, uint32_t> kSilentKeys[] = {{Qt::Key_Home, kKVXKeyHome},
                                                             {Qt::Key_End, kKVXKeyEnd},
                                                             {Qt::Key_Backspace, kKVXKeyBackspace},
                                                             {Qt::Key_Tab, kKVXKeyTab},
                                                             {Qt::Key_Backtab, kKVXKeyTab},
                                                             {Qt::Key_PageUp, kKVXKeyPageUp},
                                                             {Qt::Key_PageDown, kKVXKeyPageDown},
                                                             {Qt::Key_Return, kKVXKeyReturn},
                                                             {Qt::Key_Enter, kKVXKeyReturn},
                                                             {Qt::Key_Escape, kKVXKeyEscape},
                                                             {Qt::Key_Left, kKVXKeyLeft},
                                                             {Qt::Key_Right, kKVXKeyRight},
                                                             {Qt::Key_Up, kKVXKeyUp},
                                                             {Qt::Key_Down, kKVXKeyDown},
                                                             {Qt::Key_Delete, kKVXKeyDelete}};
  for (const auto& [key, character] : kSilentKeys)
    if (event.key() == key) return character;
  // Qt numbers the other keys by their capital character, also where Control keeps them from writing it.
  return event.key() > 0 && event.key() <= int(QChar::LastValidCodePoint) ? GetLatinCharacter(event) : 0;
}

// Watches all input: the windows' for the state of keys and pointer, the widgets' to track it.
class InputWatcher : public QObject {
 public:
  InputWatcher() : QObject(qApp) { qApp->installEventFilter(this); }

  uint32_t GetModifiers() const {
    return has_seen_input_ ? modifiers_ : ToModifiers(QGuiApplication::queryKeyboardModifiers());
  }
  uint32_t GetHeldCharacter() const { return character_; }
  bool IsCapsLockOn() const { return caps_lock_; }
  void EndDrag() { dragged_ = nullptr; }

  KVXPoint GetPointer(const QWidget& widget) const {
    const QPointF point = widget.mapFromGlobal(pointer_);
    return {int32_t(std::floor(point.x())), int32_t(std::floor(point.y()))};
  }

 private:
  bool eventFilter(QObject* receiver, QEvent* event) override {
    if (receiver->isWindowType()) {
      WatchWindow(*event);
      return HasClosedPopup(*event);
    }
    if (!receiver->isWidgetType()) return false;
    auto& widget = static_cast<QWidget&>(*receiver);
    if (event->type() == QEvent::Show && widget.isWindow() && widget.windowType() != Qt::ToolTip) EndDrag();
    if (widget.windowType() == Qt::Popup) WatchPopup(*event);
    // What a widget ignores, Qt offers to its parents too: only the first offer is tracked.
    if (!IsPointer(*event) || !std::exchange(untracked_, false)) return false;
    return event->type() == QEvent::Wheel ? Turn(widget, static_cast<QWheelEvent&>(*event))
                                          : Track(widget, static_cast<QMouseEvent&>(*event));
  }

  // While one is open, what it was opened from hears nothing of the pointer, and would stay lit.
  void WatchPopup(const QEvent& event) {
    QWidget* window = TopWindow();
    if (event.type() == QEvent::Show && window) opener_ = window->childAt(window->mapFromGlobal(pointer_).toPoint());
    if (event.type() != QEvent::Hide || !opener_) return;
    if (opener_->rect().contains(opener_->mapFromGlobal(pointer_).toPoint())) return;
    opener_->setAttribute(Qt::WA_UnderMouse, false);
    opener_->update();
  }

  // A popup's list takes Return already when the key is offered as a shortcut. It mustn't go on to the default item.
  bool HasClosedPopup(const QEvent& event) {
    const bool popup_is_open = QApplication::activePopupWidget() != nullptr;
    if (event.type() == QEvent::ShortcutOverride) offered_to_popup_ = popup_is_open;
    return event.type() == QEvent::KeyPress && std::exchange(offered_to_popup_, false) && !popup_is_open;
  }

  static bool IsPointer(const QEvent& event) {
    return (event.type() >= QEvent::MouseButtonPress && event.type() <= QEvent::MouseMove) ||
           event.type() == QEvent::Wheel;
  }

  void WatchWindow(const QEvent& event) {
    if (IsPointer(event)) {
      const auto& pointer = static_cast<const QSinglePointEvent&>(event);
      pointer_ = pointer.globalPosition();
      SetModifiers((modifiers_ & kKVXModifierSpace) | ToModifiers(pointer.modifiers()));
      untracked_ = has_seen_input_ = true;
    } else if (event.type() == QEvent::KeyPress || event.type() == QEvent::KeyRelease) {
      WatchKey(static_cast<const QKeyEvent&>(event));
    } else if (event.type() == QEvent::Leave && !dragged_) {
      Hover(nullptr);
    } else if (event.type() == QEvent::FocusOut || event.type() == QEvent::Close) {
      // Another window will hear of their release. The Alt of Alt+F4 is the desktop's, and mustn't turn Cancel into
      // Reset.
      character_ = 0;
      SetModifiers(0);
    }
  }

  void WatchKey(const QKeyEvent& event) {
    if (event.isAutoRepeat()) return;
    has_seen_input_ = true;
    if (const uint32_t character = GetCharacter(event)) character_ = event.type() == QEvent::KeyPress ? character : 0;
    // X11 and Wayland both give the lock as it was before the key.
    constexpr quint32 kLockMask = 2;
    if (event.type() == QEvent::KeyPress) {
      caps_lock_ = ((event.nativeModifiers() & kLockMask) != 0) != (event.key() == Qt::Key_CapsLock);
    }
    const uint32_t own = GetModifierOfKey(event.key());
    const uint32_t others = ((modifiers_ & kKVXModifierSpace) | ToModifiers(event.modifiers())) & ~own;
    const uint32_t now = event.type() == QEvent::KeyPress ? others | own : others;
    if (SetModifiers(now) && !dragged_) Send(hovered_, kKVXActionMove);
  }

  // Answers whether they have changed. Shortcuts are underlined while Alt is held.
  bool SetModifiers(uint32_t now) {
    const uint32_t changed = std::exchange(modifiers_, now) ^ now;
    if (QWidget* window = changed & kKVXModifierAlt ? TopWindow() : nullptr) window->update();
    return changed != 0;
  }

  bool Track(QWidget& widget, const QMouseEvent& event) {
    const QPointer<Tracked> target = FindTracked(&widget);
    const bool primary = event.button() == Qt::LeftButton;
    switch (event.type()) {
      case QEvent::MouseMove:
        if (event.buttons() & Qt::LeftButton) return Send(dragged_, kKVXActionDrag);
        EndDrag();
        Hover(target);
        return Send(target, kKVXActionMove);
      case QEvent::MouseButtonRelease:
        return primary && Release(std::exchange(dragged_, nullptr));
      default:
        if (!dragged_) Hover(target);
        if (!primary) return event.button() == Qt::RightButton && Send(target, kKVXActionRightPress);
        dragged_ = target;
        double_click_ = event.type() == QEvent::MouseButtonDblClick;
        return Send(target, kKVXActionPress, GetDoubleClick());
    }
  }

  // With Shift a wheel that only turns up and down moves sideways.
  bool Turn(QWidget& widget, const QWheelEvent& event) {
    constexpr double kPerDelta = double(kKVXWheelNotch) / int(QWheelEvent::DefaultDeltasPerStep);
    const QPoint way = event.angleDelta() * kPerDelta;
    const bool sideways = (event.modifiers() & Qt::ShiftModifier) && way.x() == 0;
    return Send(FindTracked(&widget), kKVXActionWheel, 0, sideways ? way.transposed() : way);
  }

  // A release may run a dialog. The item then goes on as if the pointer were still there, so it is told once more.
  bool Release(const QPointer<Tracked> target) {
    const bool used = Send(target, kKVXActionRelease, GetDoubleClick());
    if (target != hovered_) Send(target, kKVXActionLeave);
    return used;
  }

  void Hover(const QPointer<Tracked>& target) {
    if (hovered_ == target) return;
    Send(std::exchange(hovered_, target), kKVXActionLeave);
    Send(target, kKVXActionEnter);
  }

  uint32_t GetDoubleClick() const { return double_click_ ? kKVXModifierDoubleClick : 0; }

  bool Send(const Tracked* target, int32_t action, uint32_t more_modifiers = 0, QPoint turn = {}) {
    if (!target || IsPolling()) return false;
    const std::function track = target->track;  // a copy outlives it
    return track({action, GetPointer(target->widget), modifiers_ | more_modifiers, 0, ToKVX(turn)});
  }

  QPointF pointer_;  // on the screen
  uint32_t modifiers_ = 0;
  uint32_t character_ = 0;
  bool has_seen_input_ = false;
  bool caps_lock_ = false;
  bool untracked_ = false;  // a window has a mouse event that no widget has seen yet
  bool double_click_ = false;
  bool offered_to_popup_ = false;
  QPointer<QWidget> opener_;  // of the last popup
  QPointer<Tracked> hovered_;
  QPointer<Tracked> dragged_;
};

InputWatcher* watcher = nullptr;

}  // namespace

void StartTracking() { watcher = new InputWatcher; }

uint32_t GetHeldModifiers() { return watcher->GetModifiers(); }

uint32_t GetHeldCharacter() { return watcher->GetHeldCharacter(); }

bool IsCapsLockOn() { return watcher->IsCapsLockOn(); }

std::optional<KVXTracker> MakeKeyTracker(const QKeyEvent& event, const QWidget& widget) {
  const uint32_t character = GetCharacter(event);
  if (character == 0) return std::nullopt;
  const uint32_t modifiers = (GetHeldModifiers() & kKVXModifierSpace) | ToModifiers(event.modifiers());
  return KVXTracker{kKVXActionKey, watcher->GetPointer(widget), modifiers, character, {}};
}

uint32_t GetMaskBit(int32_t action) {
  static constexpr std::pair<int32_t, uint32_t> kBits[] = {
      {kKVXActionPress, kKVXMaskPress}, {kKVXActionDrag, kKVXMaskDrag},   {kKVXActionRelease, kKVXMaskRelease},
      {kKVXActionMove, kKVXMaskMove},   {kKVXActionEnter, kKVXMaskEnter}, {kKVXActionRightPress, kKVXMaskRightPress},
      {kKVXActionLeave, kKVXMaskLeave}, {kKVXActionKey, kKVXMaskKey},     {kKVXActionWheel, kKVXMaskWheel}};
  for (const auto& [known, bit] : kBits)
    if (known == action) return bit;
  return 0;
}

void TrackPointer(QWidget& widget, std::function<bool(const KVXTracker&)> track) {
  new Tracked(widget, std::move(track));
}

void EndDrag() { watcher->EndDrag(); }

}  // namespace window
