#include "host/window/items/item.h"

#include <QApplication>
#include <QKeyEvent>
#include <QLabel>
#include <QScopedValueRollback>
#include <QTextDocument>
#include <QToolTip>
#include <cmath>
#include <cstring>

#include "host/window/conversions.h"
#include "host/window/dialog.h"
#include "host/window/image.h"
#include "host/window/look/fonts.h"
#include "host/window/timers.h"
#include "host/window/tracking.h"

namespace window {
namespace {

constexpr char kItemProperty[] = "item";
constexpr int kFarthestLabel = 40;  // from the field that it names

bool tool_tips_shown = true;
bool setter_moves_focus = false;
bool keyboard_leads = false;  // a key chose what has the focus; no click came since, nor the pointer to the picture

bool IsReachedByKey(const QWidget& widget, Qt::FocusReason reason) {
  return (reason == Qt::TabFocusReason || reason == Qt::BacktabFocusReason || reason == Qt::ShortcutFocusReason) &&
         widget.window()->testAttribute(Qt::WA_KeyboardFocusChange);  // a window that opens gives that reason too
}

constexpr KVXNumberFormat kWholeNumbers = {INT32_MIN,   INT32_MAX, 1,    10,  kKVXIntegerNumeric,
                                           kKVXNoUnits, true,      true, true};

}  // namespace

Item* Item::From(KVXItemHandle handle) {
  Item* item = static_cast<Item*>(handle);
  return item && !item->destroyed() ? item : nullptr;
}

Item* Item::Of(const QWidget* widget) {
  for (; widget && !widget->isWindow(); widget = widget->parentWidget()) {
    if (QObject* item = widget->property(kItemProperty).value<QObject*>()) return From(static_cast<Item*>(item));
  }
  return nullptr;
}

Item::Item(const ItemSeed& seed)
    : number_format_(kWholeNumbers), dialog_(seed.dialog), id_(seed.id), type_(seed.type) {}

Item::~Item() { delete widget_; }

void Item::Adopt(QWidget* widget) {
  widget_ = widget;
  focus_policy_ = widget->focusPolicy();
  widget->setProperty(kItemProperty, QVariant::fromValue<QObject*>(this));
  widget->setFont(FontOf(Is(kKVXTextPushButtonType) ? kKVXDialogFont : kKVXPaletteFont));
  widget->installEventFilter(this);
  TrackPointer(*widget, [item = Alive(this)](KVXTracker tracker) {
    if (!item || !item->IsUsable()) return false;
    const bool scrolls = item->action_mask_ & kKVXMaskWheel;  // as the picture does, which the hand moves, too
    if (tracker.action == kKVXActionPress || (tracker.action == kKVXActionEnter && scrolls)) keyboard_leads = false;
    tracker.point = ToKVX(item->FromDialog(ToQt(tracker.point) + item->bounds_.topLeft()));
    return item->TrackIfWanted(tracker);
  });
  widget->show();
}

void Item::Destroy() {
  if (!BeginToDie()) return;
  const Alive dialog(&dialog_);
  if (procs.destroy) procs.destroy(this);
  SetVisible(false);
  if (dialog) dialog->Remove(*this);
  EndLife();
  // The members of a group that is gone stand for themselves.
  for (const Alive<Item>& member : members_) {
    if (member) member->ApplyVisibleAndEnabled();
  }
}

void Item::SetProcs(const KVXItemProcs& new_procs) {
  const KVXItemProcs old = std::exchange(procs, new_procs);
  if (procs.draw != old.draw) Invalidate(nullptr);
}

bool Item::Is(const char* type) const { return std::strcmp(type, type_) == 0; }

// ---- Calls of the plug-in ----

void Item::Notify(int32_t kind) {
  if (destroyed()) return;
  WakeTimers();
  const Alive self(this);
  const KVXNotifier notifier = {kind, this};
  procs.notify ? procs.notify(this, &notifier) : DefaultNotify(notifier);
  if (self) dialog_.Notify(notifier);
}

void Item::NotifyUserChanged() {
  if (destroyed()) return;
  const Alive self(this);
  if (id_ == 0 || id_ != dialog_.cancel_item) dialog_.CommitFields();
  if (self) Notify(kKVXNotifyUserChanged);
}

bool Item::Track(const KVXTracker& tracker) {
  return procs.track ? procs.track(this, &tracker) : DefaultTrack(tracker);
}

bool Item::TrackIfWanted(const KVXTracker& tracker) {
  if (!(action_mask_ & GetMaskBit(tracker.action))) return false;
  const Alive self(this);
  const bool used = Track(tracker);
  if (self && used && tracker.action == kKVXActionRelease) Clicked(ToQt(tracker.point));
  return used || !self;
}

void Item::DefaultNotify(const KVXNotifier& notifier) {
  const bool ends = id_ != 0 && (id_ == dialog_.default_item() || id_ == dialog_.cancel_item);
  if (ends && notifier.kind == kKVXNotifyUserChanged) dialog_.EndModal(id_);
}

void Item::Press() {
  if (IsUsable()) NotifyUserChanged();
}

// ---- Keys and tips ----

bool Item::eventFilter(QObject*, QEvent* event) {
  if (destroyed()) return false;
  if (event->type() == QEvent::KeyPress) return RouteKey(*static_cast<QKeyEvent*>(event));
  if (event->type() == QEvent::FocusIn && IsReachedByKey(*widget_, static_cast<QFocusEvent*>(event)->reason())) {
    keyboard_leads = true;
    dialog_.Reveal(*widget_);
  }
  if (event->type() == QEvent::ToolTip) return ShowTip(static_cast<QHelpEvent*>(event)->globalPos());
  return false;
}

bool Item::RouteKey(const QKeyEvent& event) {
  if (TakesKey(event)) return false;
  const Alive self(this);
  if (dialog_.TrackKey(event) || !self) return true;
  if (std::optional<KVXTracker> tracker = MakeKeyTracker(event, *dialog_.page())) {
    tracker->point = ToKVX(FromDialog(ToQt(tracker->point)));
    if (TrackIfWanted(*tracker)) return true;
  }
  // Where the pointer leads, Space is for the hand, which only the main window has.
  if (event.key() == Qt::Key_Space && !keyboard_leads && !dialog_.StandsOverAnother()) return true;
  const bool clicks = event.key() == Qt::Key_Space && !event.isAutoRepeat() && !(action_mask_ & kKVXMaskKey);
  return clicks ? ClickWithSpace() : dialog_.PressByKey(event);
}

bool Item::ClickWithSpace() {
  const Alive self(this);
  KVXTracker tracker = {
      kKVXActionPress, ToKVX(KeyboardPoint()), GetHeldModifiers() & ~uint32_t(kKVXModifierSpace), 0, {}};
  const bool pressed = TrackIfWanted(tracker);
  tracker.action = kKVXActionRelease;
  return !self || TrackIfWanted(tracker) || pressed;
}

bool Item::ShowTip(const QPoint& screen_point) const {
  QString tip = tool_tips_shown ? tip_ : QString();
  if (IsTextCut()) tip = ((HasTitle() ? WithoutMnemonic(Text()) : Text()) + '\n' + tip).trimmed();
  // Qt guesses whether a tip is markup; ours never are.
  if (Qt::mightBeRichText(tip)) tip = Qt::convertFromPlainText(tip, Qt::WhiteSpaceNormal);
  QToolTip::showText(screen_point, tip, widget_);
  return true;
}

// ---- State ----

void Item::AddMember(Item& member) {
  for (const Item* group = this; group; group = group->group_.get()) {
    if (group == &member) return;
  }
  member.group_ = this;
  members_.push_back(&member);
  member.ApplyVisibleAndEnabled();
}

bool Item::IsShown() const { return visible_ && (!group_ || group_->IsShown()); }

bool Item::IsUsable() const { return enabled_ && (!group_ || group_->IsUsable()); }

void Item::SetVisible(bool visible) {
  if (std::exchange(visible_, visible) != visible) ApplyVisibleAndEnabled();
}

void Item::SetEnabled(bool enabled) {
  if (std::exchange(enabled_, enabled) != enabled) ApplyVisibleAndEnabled();
}

void Item::ApplyVisibleAndEnabled() {
  if (widget_) {
    const QScopedValueRollback moving(setter_moves_focus, true);
    // Qt would hand the focus on as Tab does, and the next key would go to an item that nobody chose.
    if (IsActive() && (!IsShown() || !IsUsable())) {
      SetActive(false);
      dialog_.KeepTabPlace(*widget_);
    }
    widget_->setEnabled(IsUsable());
    widget_->setVisible(IsShown());
  }
  for (const Alive<Item>& member : members_) {
    if (member) member->ApplyVisibleAndEnabled();
  }
  dialog_.RenameItems();
  Show();  // a mixed value is named where it can be changed
}

void Item::SetActive(bool active) {
  if (!widget_ || active == IsActive()) return;
  const QScopedValueRollback moving(setter_moves_focus, true);
  (active ? widget_.data() : dialog_.window())->setFocus();
}

bool Item::IsActive() const { return widget_ && Of(widget_->window()->focusWidget()) == this; }

bool Item::IsSetterMovingFocus() { return setter_moves_focus; }

void Item::SetKnown(bool known) {
  if (std::exchange(known_, known) != known) Show();
}

void Item::SetStyle(uint32_t style) {
  style_ = style;
  Show();
}

void Item::SetActionMask(uint32_t mask) {
  action_mask_ = mask;
  if (widget_) ActionMaskChanged();
}

void Item::ActionMaskChanged() {
  widget_->setAttribute(Qt::WA_TransparentForMouseEvents, action_mask_ == 0);
  widget_->setFocusPolicy(action_mask_ == 0 ? Qt::NoFocus : focus_policy_);
}

void Item::Place(const QRect& bounds) {
  bounds_ = bounds;
  if (widget_) widget_->setGeometry(bounds);
  dialog_.RenameItems();
}

void Item::SetBounds(const QRect& bounds) {
  if (bounds == bounds_) return;
  Place(bounds);
  Notify(kKVXNotifyBoundsChanged);
}

QRect Item::LocalRect() const {
  return {0, 0, int(std::ceil(bounds_.width() / magnification())), int(std::ceil(bounds_.height() / magnification()))};
}

QPoint Item::ToDialog(QPoint local) const {
  const auto edge = [this](int x) { return int(std::floor(x * magnification())); };
  return bounds_.topLeft() + QPoint(edge(local.x()), edge(local.y()));
}

QPoint Item::FromDialog(QPoint point) const {
  // The last unit whose edge lies at or before the pixel.
  const auto unit = [this](int pixel) { return int(std::ceil((pixel + 1) / magnification())) - 1; };
  return {unit(point.x() - bounds_.x()), unit(point.y() - bounds_.y())};
}

void Item::Invalidate(const QRect*) {
  if (widget_) widget_->update();
}

void Item::Update() {
  if (widget_) widget_->repaint();
}

void Item::SetText(const QString& text) {
  if (text == text_) return;
  text_ = text;
  Show();
  dialog_.RenameItems();
}

void Item::SetTip(const QString& tip) {
  tip_ = tip;
  dialog_.RenameItems();
}

void Item::SetAccessibleName(const QString& name) {
  accessible_name_ = name;
  dialog_.RenameItems();
}

const Item* Item::LabelToTheLeft() const {
  const Item* nearest = nullptr;
  for (const Item* other : dialog_.items()) {
    const bool is_frame = other->Is(kKVXFrameType);  // its title stands in its corner
    if ((!is_frame && !other->Is(kKVXTextStaticType)) || !other->IsShown() || other->text_.isEmpty()) continue;
    QRect label = other->bounds_;
    if (is_frame) {
      const QFont font = other->widget_->font();
      label.setSize({TextWidth(font, other->text_), LineHeight(font)});
    }
    const int gap = bounds_.left() - label.right();
    const bool is_beside = gap >= 0 && gap <= kFarthestLabel && label.center().y() >= bounds_.top() &&
                           label.center().y() <= bounds_.bottom();
    if (is_beside && (!nearest || other->bounds_.left() > nearest->bounds_.left())) nearest = other;
  }
  return nearest;
}

QString Item::AccessibleName() const {
  if (!accessible_name_.isEmpty()) return accessible_name_;
  if (HasTitle()) return text_.isEmpty() ? tip_ : WithoutMnemonic(text_);
  const Item* label = LabelToTheLeft();
  return label ? WithoutMnemonic(label->text_) : tip_;
}

// Screen readers know some kinds of fields by a label's relation to them alone.
void Item::MeetNeighbours() {
  if (!widget_) return;
  if (const QString name = AccessibleName(); widget_->accessibleName() != name) widget_->setAccessibleName(name);
  if (HasTitle() || !IsShown()) return;
  const Item* label = LabelToTheLeft();
  auto* widget = label ? qobject_cast<QLabel*>(label->widget_) : nullptr;
  if (widget && !label->text_.contains('&')) widget->setBuddy(widget_);
}

void Item::SetFont(int32_t font) {
  font_ = font;
  if (widget_) widget_->setFont(FontOf(font == kKVXDefaultFont && Is(kKVXTextPushButtonType) ? kKVXDialogFont : font));
  Show();
}

void Item::SetJustify(int32_t justify) {
  justify_ = justify;
  Show();
}

Qt::Alignment Item::Alignment() const {
  return justify_ == kKVXCenterJustify  ? Qt::AlignHCenter
         : justify_ == kKVXRightJustify ? Qt::AlignRight
                                        : Qt::AlignLeft;
}

void Item::SetValue(double value) {
  value_ = value;
  known_ = true;
  Show();
}

void Item::SetNumberFormat(const KVXNumberFormat& format) {
  number_format_ = format;
  Show();
}

void Item::SetIcon(int32_t state, KVXIconHandle icon) {
  if (state < 0 || state >= kKVXIconStates) return;
  icons_[state] = icon ? std::make_shared<KVXIconBody>(*icon) : nullptr;
  Invalidate(nullptr);
}

KVXIconHandle Item::icon(int32_t state) const {
  return state >= 0 && state < kKVXIconStates ? icons_[state].get() : nullptr;
}

void Item::SetCursor(KVXCursorHandle cursor) {
  if (widget_) cursor ? widget_->setCursor(cursor->cursor) : widget_->unsetCursor();
}

QString WithoutMnemonic(const QString& title) {
  QString plain;
  for (qsizetype i = 0; i < title.size(); ++i) {
    if (title[i] == '&' && i + 1 < title.size() && !title[i + 1].isSpace()) ++i;
    plain += title[i];
  }
  return plain;
}

void SetToolTipsShown(bool shown) { tool_tips_shown = shown; }

}  // namespace window
