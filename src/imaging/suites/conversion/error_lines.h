#pragma once

#include <algorithm>
#include <cstddef>
#include <cstdint>

// The errors of one row's diffusion, in the caller's two lines of width + 2 cells, each of `kChannels` errors. The
// lines take turns, and the direction changes every second row.
template <int kChannels>
class ErrorLines {
 public:
  ErrorLines(int16_t* cells, ptrdiff_t width, int64_t row)
      : width_(width),
        direction_(row & 2 ? -1 : 1),
        line_(cells + ((row & 1) * (width + 2) + 1) * kChannels),
        below_(cells + ((~row & 1) * (width + 2) + 1) * kChannels) {
    std::fill_n(below_ - kChannels, (width + 2) * kChannels, int16_t{0});
  }

  template <class Work>
  void ForColumns(const Work& work) const {
    for (ptrdiff_t x = direction_ > 0 ? 0 : width_ - 1; x >= 0 && x < width_; x += direction_) work(x);
  }

  int GetCarried(ptrdiff_t x, int channel = 0) const { return line_[x * kChannels + channel]; }

  // Three eighths ahead, three below, two below and behind.
  void Spread(int error, ptrdiff_t x, int channel = 0) const {
    const auto add = [channel](int16_t* line, ptrdiff_t column, int share) {
      int16_t& cell = line[column * kChannels + channel];
      cell = int16_t(cell + share);
    };
    const int quarter = error >> 2, three_eighths = (error - quarter) >> 1;
    add(line_, x + direction_, three_eighths);
    add(below_, x, three_eighths);
    add(below_, x - direction_, quarter);
  }

 private:
  ptrdiff_t width_;
  ptrdiff_t direction_;
  int16_t* line_;
  int16_t* below_;
};
