// The widgets of single-line fields. They know nothing of items.
#pragma once

#include <QLineEdit>
#include <QTimer>
#include <functional>

namespace window {

// A line of text with an arrow, or two, at its right end.
class ArrowEdit : public QLineEdit {
 public:
  enum class Arrows { kNone, kOpen, kSpin };

  ArrowEdit(QWidget* parent, Arrows arrows);

  std::function<void()> open;               // the single arrow was pressed, or Alt+Down
  std::function<void(int direction)> step;  // one of the two was, again and again while it is held
  bool is_number = false;                   // a click that brings the focus selects all of it, and so does a double one

 private:
  bool IsOnArrows(QPoint point) const;
  void paintEvent(QPaintEvent* event) override;
  void mousePressEvent(QMouseEvent* event) override;
  void mouseDoubleClickEvent(QMouseEvent* event) override;
  void mouseMoveEvent(QMouseEvent* event) override;
  void mouseReleaseEvent(QMouseEvent* event) override;
  void keyPressEvent(QKeyEvent* event) override;
  void focusInEvent(QFocusEvent* event) override;

  const Arrows arrows_;
  QTimer repeat_;
  int direction_ = 0;  // of the arrow that is held
  bool shows_arrow_cursor_ = false;
  bool enters_ = false;  // the click that is under way has brought the focus
};

// Opens a slider from 0 to `steps` below a field and waits until the user lets go of it, confirms or clicks elsewhere.
// `moved` hears of every position; when it answers false the slider closes. False: Escape has taken the choice back.
bool RunSlider(QWidget& field, int position, int steps, const std::function<bool(int position)>& moved);

}  // namespace window
