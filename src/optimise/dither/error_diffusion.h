#pragma once

#include <algorithm>
#include <array>
#include <cstddef>
#include <cstdint>
#include <vector>

// How far a pixel was from the entry that it got, or what its neighbours pass on to it.
struct ColorError {
  int16_t red = 0;
  int16_t green = 0;
  int16_t blue = 0;

  friend ColorError operator+(ColorError a, ColorError b) {
    return {int16_t(a.red + b.red), int16_t(a.green + b.green), int16_t(a.blue + b.blue)};
  }
};

// The errors on their way to pixels that haven't been seen yet: from row to row, and along the row to the next pixel.
// `Error` is a ColorError, or a number for alpha alone.
template <class Error>
class ErrorRows {
 public:
  // Serpentine rows run to the left and to the right by turns, the first one to the left; others to the right.
  ErrorRows(int32_t width, bool serpentine) : width_(width), serpentine_(serpentine), row_(size_t(width) + 2) {}

  // The pixels of one row in its direction: for each, take the error that reached it, then pass its own on.
  //   for (auto walk = errors.StartRow(); walk.More();) { … row[walk.X()] … walk.Take() … walk.Pass(…); }
  class Walk {
   public:
    bool More() const { return x_ != end_; }
    int32_t X() const { return x_; }
    Error Take() const { return cells_[x_] + ahead_; }
    void Pass(Error below_behind, Error below, Error ahead) {
      cells_[x_ - step_] = cells_[x_ - step_] + below_behind;
      cells_[x_] = below;
      ahead_ = ahead;
      x_ += step_;
    }
    void Skip() { Pass({}, {}, {}); }  // what had reached the pixel is dropped

   private:
    friend class ErrorRows;
    Walk(Error* cells, int32_t width, int step)
        : cells_(cells), x_(step > 0 ? 0 : width - 1), end_(step > 0 ? width : -1), step_(step) {}

    Error* cells_;
    int32_t x_;
    int32_t end_;
    int32_t step_;
    Error ahead_{};
  };

  Walk StartRow() {
    if (serpentine_) step_ = -step_;
    return Walk(row_.data() + 1, width_, step_);
  }

 private:
  int32_t width_;
  bool serpentine_;
  int step_ = 1;
  // One cell for each pixel and one beyond either edge. A cell holds the error for the row below as soon as the walk
  // has passed it.
  std::vector<Error> row_;
};
