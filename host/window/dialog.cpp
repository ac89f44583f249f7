#include "host/window/dialog.h"

#include <QApplication>
#include <QDialog>
#include <QEventLoop>
#include <QKeyEvent>
#include <QScopedValueRollback>
#include <QScreen>
#include <QTimer>
#include <QWindow>
#include <algorithm>

#include "host/window/held_input.h"
#include "host/window/items/item.h"
#include "host/window/items/user_item.h"
#include "host/window/look/theme.h"
#include "host/window/timers.h"
#include "host/window/tracking.h"

namespace window {
namespace {

constexpr char kDialogProperty[] = "dialog";

std::vector<Alive<Item>> Watched(const std::vector<Item*>& items) { return {items.begin(), items.end()}; }

}  // namespace

struct Dialog::Run {
  QEventLoop loop;
  int32_t result = kKVXDialogClosed;
};

Dialog* Dialog::From(KVXDialogHandle handle) {
  Dialog* dialog = static_cast<Dialog*>(handle);
  return dialog && !dialog->destroyed() ? dialog : nullptr;
}

Dialog* Dialog::Of(const QWidget* window) {
  return window ? From(static_cast<Dialog*>(window->property(kDialogProperty).value<QObject*>())) : nullptr;
}

Dialog::Dialog(QWidget* panel) : window_(panel) {
  window_->window()->setProperty(kDialogProperty, QVariant::fromValue<QObject*>(this));
}

Dialog::Dialog(const QString& title, QSize size, bool resizable) : Dialog(new QDialog) {
  resizable_ = resizable;
  if (resizable) window_->setWindowFlags(Qt::Window);  // with a button to maximise it
  window_->setWindowTitle(title);
  window_->setWindowModality(Qt::ApplicationModal);
  // The window itself has the focus at first and after a click beside the fields, so keys reach the track procedure.
  window_->setFocusPolicy(Qt::ClickFocus);
  window_->setFocus();
  reported_bounds_ = QRect(QPoint(), size);
  if (!resizable) window_->setFixedSize(size);
  window_->setGeometry(reported_bounds_);
  window_->installEventFilter(this);
  window_->ensurePolished();
  FollowPalette(window_->palette());
}

Dialog::~Dialog() { delete window_; }

void Dialog::Destroy() {
  if (!BeginToDie()) return;
  StopTimers(*this);
  if (procs.destroy) procs.destroy(this);
  procs = {};
  Show(false);
  for (const Alive<Item>& item : Watched(items_)) {
    if (item) item->Destroy();
  }
  if (run_) run_->loop.exit();
  EndLife();
}

// ---- Showing and running ----

int32_t Dialog::RunModal() {
  if (run_ || !window_->isWindow()) return kKVXDialogClosed;
  const QPointer self(this);
  Run run;
  Show(true);
  if (destroyed()) return kKVXDialogClosed;
  run_ = &run;
  WakeTimers();
  run.loop.exec(QEventLoop::DialogExec);
  if (self) run_ = nullptr;
  WakeTimers();
  return run.result;
}

void Dialog::EndModal(int32_t result) {
  if (!run_) return;
  run_->result = result;
  run_->loop.exit();
}

void Dialog::Show(bool visible) {
  if (visible && !window_->isVisible() && window_->isWindow()) {
    PlaceOver(TopWindow());
    for (Item* item : items_) item->MeetNeighbours();
  }
  window_->setVisible(visible);
}

void Dialog::PlaceOver(QWidget* below) {
  StandOver(*window_, below);
  if (std::exchange(placed_, true)) return;
  const QRect screen = (below ? below->screen() : window_->screen())->availableGeometry();
  QRect bounds = window_->geometry();
  bounds.moveCenter((below ? below->geometry() : screen).center());
  reported_bounds_ = MoveOnto(screen, bounds);
  window_->setGeometry(reported_bounds_);
}

bool Dialog::IsActive() const { return window_->window() == TopWindow(); }

void Dialog::SetBounds(const QRect& bounds) {
  if (bounds.topLeft() != window_->geometry().topLeft()) placed_ = true;
  const QSize old_size = reported_bounds_.size();
  reported_bounds_ =
      QRect(bounds.topLeft(), resizable_ ? bounds.size().expandedTo(window_->minimumSize()) : bounds.size());
  {
    const QScopedValueRollback quiet(setting_bounds_, true);
    if (!resizable_) window_->setFixedSize(bounds.size());
    window_->setGeometry(reported_bounds_);
  }
  if (reported_bounds_.size() != old_size) Notify({kKVXNotifyBoundsChanged, nullptr});
}

void Dialog::SetMinSize(QSize size) {
  if (resizable_) window_->setMinimumSize(size);
}

void Dialog::ReportBounds() {
  const Alive self(this);
  const QRect now = window_->geometry();
  const QRect before = std::exchange(reported_bounds_, now);
  if (now.size() != before.size()) Notify({kKVXNotifyBoundsChanged, nullptr});
  if (self && now.topLeft() != before.topLeft()) Notify({kKVXNotifyWindowMoved, nullptr});
}

void Dialog::Update() {
  for (const Alive<Item>& item : Watched(items_)) {
    if (item && item->Is(kKVXUserType)) item->Update();
  }
  if (!destroyed()) window_->repaint();
}

// ---- Items ----

Item* Dialog::FindItem(int32_t id) const {
  const auto found = std::ranges::find(items_, id, &Item::id);
  return found == items_.end() ? nullptr : *found;
}

Item* Dialog::NextItem(const Item* item) const {
  auto next = item ? std::ranges::find(items_, item) : items_.begin();
  if (item && next != items_.end()) ++next;
  return next == items_.end() ? nullptr : *next;
}

void Dialog::Add(Item& item) {
  items_.push_back(&item);
  item.SetDefault(item.id() != 0 && item.id() == default_item_);
}

void Dialog::Remove(Item& item) { std::erase(items_, &item); }

void Dialog::SetDefaultItem(int32_t id) {
  default_item_ = id;
  for (Item* item : items_) item->SetDefault(id != 0 && item->id() == id);
}

void Dialog::RenameItems() {
  if (std::exchange(renaming_, true)) return;
  QTimer::singleShot(0, this, [this] {
    renaming_ = false;
    if (destroyed()) return;
    for (Item* item : items_) item->MeetNeighbours();
  });
}

// ---- Calls of the plug-in ----

void Dialog::Notify(const KVXNotifier& notifier) {
  WakeTimers();
  if (procs.notify) procs.notify(this, &notifier);
}

bool Dialog::TrackKey(const QKeyEvent& event) {
  const std::optional<KVXTracker> tracker = MakeKeyTracker(event, *window_);
  return tracker && procs.track && procs.track(this, &*tracker);
}

bool Dialog::PressByKey(const QKeyEvent& event) {
  const bool confirms = event.key() == Qt::Key_Return || event.key() == Qt::Key_Enter;
  if (!window_->isWindow() || (!confirms && event.key() != Qt::Key_Escape)) return false;
  if (event.isAutoRepeat()) return true;  // a key that is held ends one dialog, not also those below it
  if (!confirms) {
    Cancel();
    return true;
  }
  Item* item = Item::Of(window_->focusWidget());
  if (!item || !item->IsPressedByReturn()) item = default_item_ != 0 ? FindItem(default_item_) : nullptr;
  if (item) item->Press();
  return true;
}

bool Dialog::StandsOverAnother() const {
  const QWindow* window = window_->window()->windowHandle();
  return window && window->transientParent();
}

void Dialog::Cancel() {
  Item* item = cancel_item != 0 ? FindItem(cancel_item) : nullptr;
  item ? item->Press() : EndModal(kKVXDialogClosed);
}

void Dialog::CommitFields() {
  for (const Alive<Item>& item : Watched(items_)) {
    if (item) item->Commit();
  }
}

void Dialog::WhenFree(void (Dialog::*call)()) {
  if (!IsPolling()) return (this->*call)();
  CallWhenFree([dialog = Alive(this), call] {
    if (dialog) (dialog.get()->*call)();
  });
}

bool Dialog::RouteKey(const QKeyEvent& event) {
  if (Item::Of(window_->focusWidget())) return true;  // the item has offered it around already
  const Alive self(this);
  if (TrackKey(event) || !self || PressByKey(event)) return true;
  if (event.key() != Qt::Key_Tab && event.key() != Qt::Key_Backtab) return true;
  return TabFromKeptPlace(event.key() == Qt::Key_Tab && !(event.modifiers() & Qt::ShiftModifier));
}

bool Dialog::TabFromKeptPlace(bool forward) {
  if (!tab_place_) return false;
  const auto step = forward ? &QWidget::nextInFocusChain : &QWidget::previousInFocusChain;
  for (QWidget* next = (tab_place_->*step)(); next != tab_place_; next = (next->*step)()) {
    if (!(next->focusPolicy() & Qt::TabFocus) || next->focusProxy() || !next->isVisible() || !next->isEnabled())
      continue;
    window_->setAttribute(Qt::WA_KeyboardFocusChange);
    next->setFocus(forward ? Qt::TabFocusReason : Qt::BacktabFocusReason);
    return true;
  }
  return false;
}

bool Dialog::eventFilter(QObject*, QEvent* event) {
  if (destroyed()) return false;
  switch (event->type()) {
    case QEvent::KeyPress:
      return RouteKey(*static_cast<QKeyEvent*>(event));
    case QEvent::UpdateRequest:
      if (!IsPolling()) UserItem::DrawWaiting();
      return destroyed();
    case QEvent::FocusOut:
      if (window_->focusWidget() != window_) tab_place_ = nullptr;
      return false;
    case QEvent::PaletteChange:
      FollowPalette(window_->palette());
      return false;
    case QEvent::Close:
      event->ignore();
      WhenFree(&Dialog::Cancel);
      return true;
    case QEvent::Move:
    case QEvent::Resize:
      if (!setting_bounds_) WhenFree(&Dialog::ReportBounds);
      return false;
    default:
      return false;
  }
}

QWidget* TopWindow() { return QApplication::activeModalWidget(); }

QRect MoveOnto(const QRect& screen, QRect place) {
  place.moveLeft(std::max(screen.left(), std::min(place.left(), screen.right() + 1 - place.width())));
  place.moveTop(std::max(screen.top(), std::min(place.top(), screen.bottom() + 1 - place.height())));
  return place;
}

void StandOver(QWidget& window, QWidget* below) {
  if (!below) return;
  window.winId();  // makes the window system's window
  window.windowHandle()->setTransientParent(below->windowHandle());
}

}  // namespace window
