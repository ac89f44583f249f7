#include "host/window/dialog.h"

#include <QApplication>
#include <QDialog>
#include <QEventLoop>
#include <QKeyEvent>
#include <QScopedValueRollback>
#include <QScreen>
#include <QScrollArea>
#include <QStyle>
#include <QTimer>
#include <QVBoxLayout>
#include <QWindow>
#include <algorithm>

#include "host/window/held_input.h"
#include "host/window/items/item.h"
#include "host/window/items/user_item.h"
#include "host/window/look/theme.h"
#include "host/window/timers.h"
#include "host/window/tracking.h"
#include "host/window/wayland.h"

namespace window {
namespace {

constexpr char kDialogProperty[] = "dialog";

// Fills the window.
QWidget* MakePage(QWidget& window) {
  auto* const view = new QScrollArea;
  view->setFrameShape(QFrame::NoFrame);
  view->setFocusPolicy(Qt::NoFocus);
  view->setWidgetResizable(true);
  view->setWidget(new QWidget);
  for (QWidget* ground : {view->viewport(), view->widget()})
    ground->setAutoFillBackground(false);  // the window's shows
  auto* const layout = new QVBoxLayout(&window);
  layout->setContentsMargins({});
  layout->setSizeConstraint(QLayout::SetNoConstraint);
  layout->addWidget(view);
  return view->widget();
}

QScrollArea* FindView(const QWidget& page) {
  return page.isWindow() ? nullptr : qobject_cast<QScrollArea*>(page.parentWidget()->parentWidget());
}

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

Dialog::Dialog(QWidget* panel) : window_(panel), page_(panel) {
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
  page_ = MakePage(*window_);
  Resize(size, *window_->screen());
  reported_bounds_ = GetBounds();
  window_->installEventFilter(this);
  page_->installEventFilter(this);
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
  const QScreen& screen = *(below ? below : window_.data())->screen();
  Resize(page_->size(), screen);
  QRect bounds = window_->geometry();
  bounds.moveCenter((below ? below->geometry() : screen.availableGeometry()).center());
  window_->setGeometry(MoveOnto(GetRoom(screen), bounds));
  reported_bounds_ = GetBounds();
}

bool Dialog::IsActive() const { return window_->window() == TopWindow(); }

QRect Dialog::GetBounds() const { return {window_->geometry().topLeft(), page_->size()}; }

void Dialog::SetBounds(const QRect& bounds) {
  if (bounds.topLeft() != window_->geometry().topLeft()) placed_ = true;
  const QSize old_size = reported_bounds_.size();
  {
    const QScopedValueRollback quiet(setting_bounds_, true);
    const QScreen* there = QGuiApplication::screenAt(bounds.center());
    const QScreen& screen = there ? *there : *window_->screen();
    Resize(bounds.size(), screen);
    window_->setGeometry(MoveOnto(GetRoom(screen), {bounds.topLeft(), window_->size()}));
  }
  reported_bounds_ = GetBounds();
  if (reported_bounds_.size() != old_size) Notify({kKVXNotifyBoundsChanged, nullptr});
}

void Dialog::SetMinSize(QSize size) {
  if (!resizable_) return;
  page_->setMinimumSize(size);
  if (!window_->isVisible()) Resize(page_->size(), *window_->screen());
}

void Dialog::Resize(QSize size, const QScreen& screen) {
  const QSize room = GetRoom(screen).size();
  if (resizable_) size = size.boundedTo(room).expandedTo(page_->minimumSize());
  resizable_ ? page_->resize(size) : page_->setFixedSize(size);
  if (!window_->isWindow()) return;
  const int bar = window_->style()->pixelMetric(QStyle::PM_ScrollBarExtent);
  const bool fits = size.boundedTo(room) == size;
  const QSize with_bars = size + QSize(size.height() > room.height() ? bar : 0, size.width() > room.width() ? bar : 0);
  if (!resizable_) {
    window_->setMinimumSize(fits ? size : QSize(0, 0));
    window_->setMaximumSize(with_bars);
  }
  window_->resize(with_bars.boundedTo(room));
}

void Dialog::Reveal(QWidget& widget) {
  constexpr int kMargin = 8;
  if (QScrollArea* view = FindView(*page_)) view->ensureWidgetVisible(&widget, kMargin, kMargin);
}

void Dialog::ReportBounds() {
  const Alive self(this);
  const QRect now = GetBounds();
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
  const std::optional<KVXTracker> tracker = MakeKeyTracker(event, *page_);
  return tracker && procs.track && procs.track(this, &*tracker);
}

bool Dialog::PressByKey(const QKeyEvent& event) {
  const bool confirms = event.key() == Qt::Key_Return || event.key() == Qt::Key_Enter;
  if (!window_->isWindow() || (!confirms && event.key() != Qt::Key_Escape)) return false;
  if (!confirms) {
    if (StandsOverAnother() || HadRestedBeforeInput()) Close();  // the main window goes with all that was changed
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

void Dialog::Close() {
  const Alive self(this);
  constexpr KVXTracker kClosing = {kKVXActionClose, {}, 0, 0, {}};
  CommitFields();  // what was typed last is a change, too
  const bool stays = self && !IsInterrupted() && procs.track && procs.track(this, &kClosing);
  if (stays || !self) return;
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

bool Dialog::eventFilter(QObject* watched, QEvent* event) {
  if (destroyed()) return false;
  if (watched == page_) {
    if (event->type() == QEvent::Resize && !setting_bounds_) WhenFree(&Dialog::ReportBounds);
    return false;
  }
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
    case QEvent::Close: {
      const Alive self(this);
      const bool has_run = run_;
      WhenFree(&Dialog::Close);
      // An editor that quits closes all windows, and stays when one refuses.
      event->setAccepted(has_run && (!self || !run_ || !run_->loop.isRunning()));
      return true;
    }
    case QEvent::Move:
      if (!setting_bounds_) WhenFree(&Dialog::ReportBounds);
      return false;
    default:
      return false;
  }
}

QWidget* TopWindow() { return QApplication::activeModalWidget(); }

// Wayland tells nobody what the desktop's panels take: a window that filled all of the screen would reach below its
// edge.
QRect GetWorkArea(const QScreen& screen) {
  constexpr int kUsualPanel = 44;
  return screen.availableGeometry().adjusted(0, 0, 0, IsWayland() ? -kUsualPanel : 0);
}

QRect GetRoom(const QScreen& screen) {
  constexpr int kTitleBar = 40;
  return GetWorkArea(screen).adjusted(0, kTitleBar, 0, 0);
}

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
