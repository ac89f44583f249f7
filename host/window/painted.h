#pragma once

#include <QPainter>
#include <functional>

namespace window {

// A stock widget, with its behaviour and its role for screen readers, whose look its item paints.
template <class Widget>
class Painted : public Widget {
 public:
  Painted(QWidget* parent, std::function<void(QPainter&)> paint) : Widget(parent), paint_(std::move(paint)) {}

 private:
  void paintEvent(QPaintEvent*) override {
    QPainter painter(this);
    paint_(painter);
  }

  std::function<void(QPainter&)> paint_;
};

}  // namespace window
