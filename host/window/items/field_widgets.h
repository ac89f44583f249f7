// The widgets of single-line fields. They know nothing of items.
#pragma once

#include <QLineEdit>
#include <QTimer>
#include <functional>
#include <memory>
#include <vector>

namespace window {

// Whether a key writes something. A space doesn't count: in buttons, lists and popups it chooses.
bool Writes(const QKeyEvent& key);

// Selects all of a field at the end of a click that brings it the focus, or finds all of it selected, as it is once its
// value was entered or chosen: what is typed next replaces it. A drag selects as ever, and a second click places the
// caret.
class SelectingClick : public QObject {
 public:
  explicit SelectingClick(QLineEdit& field, QObject* owner = nullptr);

  bool is_on = true;

 private:
  bool eventFilter(QObject* watched, QEvent* event) override;

  QLineEdit& field_;
  bool selects_ = false;      // the click that is under way does
  bool was_clicked_ = false;  // all is selected by the last one
};

// A line of text with an arrow, or two, at its right end.
class ArrowEdit : public QLineEdit {
 public:
  enum class Arrows { kNone, kOpen, kSpin };

  ArrowEdit(QWidget* parent, Arrows arrows);

  std::function<void()> open;               // a popup: the single arrow was pressed, or Alt+Down
  std::function<void(int direction)> step;  // one of the two was, again and again while it is held
  SelectingClick selecting_click{*this};    // on for numbers, of which a double click selects all, too

 private:
  void Open();
  bool eventFilter(QObject* watched, QEvent* event) override;  // while the popup is open
  bool IsOnArrows(QPoint point) const;
  void paintEvent(QPaintEvent* event) override;
  void mousePressEvent(QMouseEvent* event) override;
  void mouseDoubleClickEvent(QMouseEvent* event) override;
  void mouseMoveEvent(QMouseEvent* event) override;
  void mouseReleaseEvent(QMouseEvent* event) override;
  void keyPressEvent(QKeyEvent* event) override;

  const Arrows arrows_;
  std::vector<std::unique_ptr<QEvent>> typed_;  // the key that closed the popup, and those before it was gone
  QTimer repeat_;
  int direction_ = 0;  // of the arrow that is held
  bool shows_arrow_cursor_ = false;
};

// Opens a slider from 0 to `steps` below a field and waits until the user lets go of it, confirms or clicks elsewhere.
// `moved` hears of every position; when it answers false the slider closes. False: Escape has taken the choice back.
bool RunSlider(QWidget& field, int position, int steps, const std::function<bool(int position)>& moved);

}  // namespace window
