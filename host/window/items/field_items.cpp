// Items that are typed into. What the user types is the field's own until Return, leaving the field or working another
// item commits it, or Escape takes it back; until then the plug-in hears of each key, and setting the value that it has
// anyway disturbs nothing.
#include <QKeyEvent>
#include <QPlainTextEdit>
#include <QScopedValueRollback>
#include <algorithm>
#include <cmath>
#include <cstring>

#include "host/window/dialog.h"
#include "host/window/held_input.h"
#include "host/window/items/field_widgets.h"
#include "host/window/items/item_kinds.h"
#include "host/window/items/list.h"
#include "host/window/items/number_text.h"

namespace window {
namespace {

bool IsReturn(const QKeyEvent& event) { return event.key() == Qt::Key_Return || event.key() == Qt::Key_Enter; }

bool IsEditingKey(const QKeyEvent& event) {
  for (const auto command : {QKeySequence::Copy, QKeySequence::Cut, QKeySequence::Paste, QKeySequence::Undo,
                             QKeySequence::Redo, QKeySequence::SelectAll}) {
    if (event.matches(command)) return true;
  }
  const int key = event.key();
  if (key == Qt::Key_Backspace || key == Qt::Key_Delete || (key >= Qt::Key_Home && key <= Qt::Key_PageDown))
    return true;
  return !event.text().isEmpty() && event.text()[0].category() != QChar::Other_Control &&
         !(event.modifiers() & (Qt::ControlModifier | Qt::AltModifier));
}

int32_t BytesBefore(const QString& text, int position) { return int32_t(text.left(position).toUtf8().size()); }

int PositionAtByte(const QString& text, int32_t byte) {
  return int(std::min(text.size(), byte < 0 ? text.size() : QString::fromUtf8(text.toUtf8().left(byte)).size()));
}

// What single and multiple lines share: the state of being edited, the limit of length, and the selection in bytes.
class Field : public Item {
 public:
  bool Commit() override { return !std::exchange(edited_, false) || Accept(); }

  void SetText(const QString& text) override {
    if (edited_ && (text == Text() || text == text_)) {
      text_ = text;
      return;
    }
    text_ = text;
    known_ = true;
    edited_ = false;
    Show();
  }

  void SetSelection(int32_t start, int32_t end) override {
    Select(PositionAtByte(Text(), std::max(0, start)), PositionAtByte(Text(), end));
  }

 protected:
  explicit Field(const ItemSeed& seed) : Item(seed) {}

  virtual void Select(int start, int end) = 0;
  virtual void Insert(const QString& text) = 0;  // in the selection's place, as if it had been typed
  // Undo brings back what was there. Nobody hears of it.
  void Replace(int start, int end, const QString& text) {
    const QScopedValueRollback changing(changing_, true);
    Select(start, end);
    Insert(text);
  }
  // What the field shows while it isn't edited.
  virtual QString SettledText() { return known_ ? text_ : QString(); }
  virtual int Caret() const = 0;

  // False when the user has to see what became of his text.
  virtual bool Accept() {
    text_ = Text();
    known_ = true;
    Notify(kKVXNotifyUserChanged);
    return true;
  }

  // The user has typed, or an assistive program has set the text, perhaps during long work.
  void Typed() {
    if (changing_ || destroyed()) return;
    if (IsPolling()) {
      return CallWhenFree([self = Alive(this)] {
        if (self) self->Typed();
      });
    }
    KeepToLength();
    edited_ = true;
    Notify(kKVXNotifyIntermediateChanged);
  }

  bool HasTitle() const override { return false; }

  bool eventFilter(QObject* watched, QEvent* event) override {
    if (!edited_ || destroyed()) return Item::eventFilter(watched, event);
    if (IsLeftBy(*event)) Leave();
    if (event->type() == QEvent::KeyPress && static_cast<QKeyEvent*>(event)->key() == Qt::Key_Escape) {
      TakeBackTyping();
      return true;
    }
    return Item::eventFilter(watched, event);
  }

  // Whether the user is done with the field: from a menu or another window he comes back.
  static bool IsLeftBy(const QEvent& event) {
    if (event.type() != QEvent::FocusOut) return false;
    const Qt::FocusReason reason = static_cast<const QFocusEvent&>(event).reason();
    return reason != Qt::ActiveWindowFocusReason && reason != Qt::PopupFocusReason;
  }

  bool edited_ = false;
  bool changing_ = false;  // the text, by our own hand

 private:
  // A longer text that the field was given may stay, but doesn't grow.
  void KeepToLength() {
    if (max_text_length <= 0) return;
    const QString text = Text();
    qsizetype excess = text.toUtf8().size() - std::max<qsizetype>(max_text_length, text_.toUtf8().size());
    int end = Caret();
    while (excess > 0 && end > 0) {
      const int length = end > 1 && text[end - 1].isLowSurrogate() ? 2 : 1;
      end -= length;
      excess -= text.mid(end, length).toUtf8().size();
    }
    if (end < Caret()) Replace(end, Caret(), {});
  }

  void TakeBackTyping() {
    const Alive self(this);
    const QString text = SettledText();
    if (!self) return;
    Replace(0, int(Text().size()), text);
    edited_ = false;
    Notify(kKVXNotifyIntermediateChanged);
  }

  void Leave() {
    if (!IsSetterMovingFocus() && !IsPolling()) return void(Commit());
    CallWhenFree([self = Alive(this)] {
      if (self) self->Commit();
    });
  }
};

class Line : public Field {
 public:
  Line(const ItemSeed& seed, ArrowEdit::Arrows arrows, bool numeric)
      : Field(seed),
        edit_(new ArrowEdit(seed.dialog.page(), arrows)),
        numeric_(numeric),
        secret_(Is(kKVXPasswordTextEditType) || (seed.options & kKVXPasswordEditCreateOption)) {
    edit_->setReadOnly(Is(kKVXTextEditReadOnlyType));
    edit_->step = [this](int direction) { Step(direction * number_format_.small_step); };
    connect(edit_, &QLineEdit::textChanged, this, [this] { Typed(); });
    Adopt(edit_);
    shows_value_ = numeric;
    Line::Show();
  }

  bool Commit() override {
    settled_.clear();
    return Field::Commit();
  }

  QString Text() const override { return edit_->text(); }

  void SetText(const QString& text) override {
    shows_value_ = false;
    if (text != text_) settled_.clear();
    if (const std::optional<double> number = ParseNumber(text, number_format_)) value_ = Fitted(*number);
    Field::SetText(text);
  }

  double Value() const override {
    // The plug-in's own reading of a text may do more than read it, so it waits for the commit.
    if (!edited_ || procs.text_to_number != nullptr) return value_;
    return Fitted(ParseNumber(Text(), number_format_).value_or(value_));
  }

  void SetValue(double value) override {
    value = Clamped(value);
    if (value != value_) settled_.clear();
    edited_ = edited_ && (value == value_ || value == Value());
    shows_value_ = true;
    Item::SetValue(value);
  }

  void SetNumberFormat(const KVXNumberFormat& format) override {
    numeric_ = true;
    number_format_ = format;
    // Limits come one after another, and may cross on the way.
    if (format.minimum <= format.maximum) value_ = Clamped(value_);
    Show();
  }

  std::pair<int32_t, int32_t> Selection() const override {
    const int start = edit_->hasSelectedText() ? edit_->selectionStart() : Caret();
    return {BytesBefore(Text(), start), BytesBefore(Text(), start + edit_->selectionLength())};
  }

 protected:
  bool IsNumeric() const { return numeric_ || (style() & kKVXNumericTextEditStyle); }

  // What the field shows unless something is being typed.
  struct Shown {
    double value;
    bool known = true;
    std::optional<QString> text = {};  // in the value's place
    bool operator==(const Shown&) const = default;
  };
  Shown GetShown() const { return {value_, known_, shows_value_ ? std::nullopt : std::optional(text_)}; }

  void ChangeTo(const Shown& shown, int32_t notifier) {
    const Alive self(this);
    edited_ = false;
    shown.text ? SetText(*shown.text) : SetValue(Fitted(shown.value));
    if (self) SetKnown(shown.known);
    if (self) Notify(notifier);
  }

  // Return, arrows, slider and list first take over what was typed. False when the user has to see what became of it.
  bool ChooseFromTyped(const std::function<void()>& choose) {
    const Alive self(this);
    std::vector<Shown> settled = settled_.empty() ? std::vector{GetShown()} : settled_;
    const bool is_as_typed = Field::Commit();
    if (self) edit_->selectAll();
    if (self) choose();
    if (self) settled_ = std::move(settled);
    return is_as_typed;
  }

  void Show() override {
    edit_->setAlignment(Alignment() | Qt::AlignVCenter);
    edit_->selecting_click.is_on = IsNumeric();
    const bool secret = secret_ || (style() & kKVXPasswordTextEditStyle);
    edit_->setEchoMode(secret ? QLineEdit::Password : QLineEdit::Normal);
    edit_->setPlaceholderText(known_ || !edit_->isEnabled() ? QString() : "Mixed");
    if (edited_) return;
    const Alive self(this);
    const QString text = SettledText();
    if (!self || text == edit_->text()) return;
    const bool all_selected = edit_->hasSelectedText() && edit_->selectedText() == edit_->text();
    const QScopedValueRollback changing(changing_, true);
    edit_->setText(text);
    if (!edit_->hasFocus()) edit_->setCursorPosition(0);  // of a long text the beginning shows
    if (all_selected) edit_->selectAll();
  }

  QString SettledText() override { return known_ && shows_value_ ? NumberText() : Field::SettledText(); }

  // Hardly a number begins with a letter: until something was typed, the window may have a use for it.
  bool TakesKey(const QKeyEvent& event) const override {
    const bool is_letter = !event.text().isEmpty() && event.text()[0].isLetter();
    return IsEditingKey(event) && (edited_ || !IsNumeric() || !is_letter);
  }

  bool eventFilter(QObject* watched, QEvent* event) override {
    if (destroyed()) return false;
    if (event->type() == QEvent::KeyPress && UseKey(*static_cast<QKeyEvent*>(event))) return true;
    if (IsLeftBy(*event)) settled_.clear();
    return Field::eventFilter(watched, event);
  }

  ArrowEdit* const edit_;

 private:
  double Clamped(double value) const {
    return IsNumeric() ? std::max(number_format_.minimum, std::min(value, number_format_.maximum)) : value;
  }

  // What the field can show of a number.
  double Fitted(double value) const {
    const double steps = std::round(1 / Resolution(number_format_));
    return IsNumeric() ? Clamped(std::round(value * steps) / steps) : value;
  }

  QString NumberText() {
    const QString standard = FormatNumber(value_, number_format_);
    char text[256] = {};
    const bool own = procs.number_to_text && procs.number_to_text(this, value_, text, sizeof text);
    return own ? QString::fromUtf8(text, qsizetype(strnlen(text, sizeof text))) : standard;
  }

  std::optional<double> ReadNumber() {
    if (procs.text_to_number == nullptr) return ParseNumber(Text(), number_format_);
    double number = value_;
    const bool valid = procs.text_to_number(this, Text().toUtf8().constData(), &number);
    return valid && std::isfinite(number) ? std::optional(number) : std::nullopt;
  }

  bool Accept() override {
    if (!IsNumeric()) {
      shows_value_ = false;
      value_ = ParseNumber(Text(), number_format_).value_or(value_);
      return Field::Accept();
    }
    const Alive self(this);
    const std::optional<double> number = ReadNumber();
    if (!self) return true;
    const bool within = number && *number == Clamped(*number);
    // Where Value has followed the typing, the plug-in must hear that the old number is back.
    const bool changed = number || (known_ && procs.text_to_number == nullptr);
    number ? SetValue(Fitted(*number)) : Show();
    if (self && !within) Notify(kKVXNotifyNumberOutOfBounds);
    if (self && changed) Notify(kKVXNotifyUserChanged);
    return within;
  }

  bool UseKey(const QKeyEvent& event) {
    if (IsReturn(event) && edited_) {
      const Alive self(this);
      const bool is_as_typed = ChooseFromTyped([] {});
      if (self) settled_.push_back(GetShown());
      // Elsewhere than in the main window, where it could save by accident, the key goes on to the default button. But
      // a number that isn't the one that was typed is to be seen first.
      return !self || !is_as_typed || !dialog().StandsOverAnother();
    }
    const int key = event.key();
    if (key == Qt::Key_Space && IsNumeric() && !edited_) return true;  // it is held for the window's hand
    if (key == Qt::Key_Escape) {
      std::vector<Shown> settled = std::exchange(settled_, {});
      while (!edited_ && !settled.empty() && settled.back() == GetShown()) settled.pop_back();
      if (settled.empty()) return false;
      edit_->selectAll();
      ChangeTo(settled.back(), kKVXNotifyUserChanged);
      return true;
    }
    const bool page = key == Qt::Key_PageUp || key == Qt::Key_PageDown;
    const bool steps = (page || key == Qt::Key_Up || key == Qt::Key_Down) && !(event.modifiers() & Qt::AltModifier);
    if (!steps || !IsNumeric() || edit_->isReadOnly()) return false;
    const bool large = page || (event.modifiers() & Qt::ShiftModifier);
    const double step = large ? number_format_.large_step : number_format_.small_step;
    Step(key == Qt::Key_Up || key == Qt::Key_PageUp ? step : -step);
    return true;
  }

  void Step(double step) {
    ChooseFromTyped([this, step] {
      const double value = Fitted(value_ + std::copysign(std::max(std::abs(step), Resolution(number_format_)), step));
      if (value != value_ || !known_) ChangeTo({value}, kKVXNotifyUserChanged);
    });
  }

  void Select(int start, int end) override { edit_->setSelection(start, end - start); }
  void Insert(const QString& text) override {
    edit_->insert(text);
    if (!text.isEmpty()) edit_->selectAll();  // what is typed next replaces it
  }
  int Caret() const override { return edit_->cursorPosition(); }

  bool numeric_;
  const bool secret_;
  bool shows_value_ = false;  // else the text that was set
  // What the user found in the field, then what he entered with Return. Escape brings the last of it back that the
  // field doesn't show any more.
  std::vector<Shown> settled_;
};

class LineWithList : public Line, public ListOwner {
 public:
  explicit LineWithList(const ItemSeed& seed)
      : Line(seed, ArrowEdit::Arrows::kOpen, std::strstr(seed.type, "Spin") != nullptr), list_(this) {
    edit_->open = [this] { ChooseFromTyped([this] { Open(); }); };
    connect(edit_, &QLineEdit::textChanged, this, [this] {
      if (!changing_) list_.ClearSelection();
    });
  }

  List* list() override { return &list_; }

 private:
  void Open() {
    const Alive self(this);
    Entry* chosen = list_.ShowMenu({edit_->mapToGlobal(QPoint()), edit_->size()}, edit_, Text());
    if (self && chosen) Choose(*chosen);
  }

  void Choose(Entry& entry) override {
    list_.ClearSelection();
    entry.selected = true;
    Replace(0, int(Text().size()), entry.text);
    edited_ = true;
    Commit();
  }

  void SelectionChanged(Entry& entry) override {
    if (entry.selected) SetText(entry.text);
  }

  List list_;
};

class LineWithSlider : public Line {
 public:
  explicit LineWithSlider(const ItemSeed& seed) : Line(seed, ArrowEdit::Arrows::kOpen, true) {
    number_format_.minimum = 0;
    number_format_.maximum = 100;
    edit_->open = [this] { ChooseFromTyped([this] { Slide(); }); };
  }

 private:
  void Slide() {
    constexpr double kMostSteps = 1000;
    const Alive self(this);
    const double start = number_format_.minimum;
    const double range = number_format_.maximum - start;
    if (!(range > 0)) return;
    const int steps = qRound(std::clamp(range / Resolution(number_format_), 1.0, kMostSteps));
    const Shown old = GetShown();
    bool moved = false;
    const bool chosen = RunSlider(*edit_, qRound((value_ - start) / range * steps), steps, [&](int position) {
      moved = true;
      if (self) ChangeTo({start + range * position / steps}, kKVXNotifyIntermediateChanged);
      return bool(self);
    });
    if (!self || !moved) return;
    chosen ? ChangeTo({value_}, kKVXNotifyUserChanged) : ChangeTo(old, kKVXNotifyIntermediateChanged);
  }
};

class TextBox : public Field {
 public:
  explicit TextBox(const ItemSeed& seed) : Field(seed), edit_(new QPlainTextEdit(seed.dialog.page())) {
    edit_->setReadOnly(Is(kKVXTextEditMultiLineReadOnlyType));
    edit_->setTabChangesFocus(true);
    connect(edit_, &QPlainTextEdit::textChanged, this, [this] { Typed(); });
    Adopt(edit_);
  }

  QString Text() const override { return edit_->toPlainText(); }

  std::pair<int32_t, int32_t> Selection() const override {
    const QTextCursor cursor = edit_->textCursor();
    return {BytesBefore(Text(), cursor.selectionStart()), BytesBefore(Text(), cursor.selectionEnd())};
  }

 private:
  bool TakesKey(const QKeyEvent& event) const override {
    return IsEditingKey(event) ||
           (IsReturn(event) && !edit_->isReadOnly() && !(event.modifiers() & Qt::ControlModifier));
  }

  void Show() override {
    const QString text = SettledText();
    const QScopedValueRollback changing(changing_, true);
    if (!edited_ && text != Text()) edit_->setPlainText(text);
  }

  void Select(int start, int end) override {
    QTextCursor cursor = edit_->textCursor();
    cursor.setPosition(start);
    cursor.setPosition(end, QTextCursor::KeepAnchor);
    edit_->setTextCursor(cursor);
  }
  void Insert(const QString& text) override { edit_->textCursor().insertText(text); }
  int Caret() const override { return edit_->textCursor().position(); }

  QPlainTextEdit* const edit_;
};

}  // namespace

Item* MakeEdit(const ItemSeed& seed) { return new Line(seed, ArrowEdit::Arrows::kNone, false); }
Item* MakeSpinEdit(const ItemSeed& seed) { return new Line(seed, ArrowEdit::Arrows::kSpin, true); }
Item* MakeEditWithList(const ItemSeed& seed) { return new LineWithList(seed); }
Item* MakeEditWithSlider(const ItemSeed& seed) { return new LineWithSlider(seed); }
Item* MakeTextBox(const ItemSeed& seed) { return new TextBox(seed); }

}  // namespace window
