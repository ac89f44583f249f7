// Random clicks, drags, keys and choices in whatever dialog is on top.
#pragma once

#include <cstdint>
#include <iosfwd>
#include <random>
#include <string>
#include <vector>

#include "tests/window/driver/driver.h"

// Each step is printed before it is taken, as the text that RunSteps takes: a find can be replayed and cut down. In a
// file dialog it only names a file in the current folder or cancels.
class Monkey {
 public:
  Monkey(uint32_t seed, int steps, std::ostream& log) : random_(seed), steps_left_(steps), log_(log) {}

  // Until its steps are used up or the program has ended; it may go on in the next run.
  void Play(Driver& driver);
  bool IsTired() const { return steps_left_ <= 0; }

 private:
  std::string ChooseStep(Driver& driver);
  std::string UseControl(const Reading& control);
  std::string UseWindow();
  std::string PickPoint(const Reading& control, int32_t beyond);

  int32_t Below(int64_t limit) { return int32_t(random_() % uint64_t(limit)); }
  template <class T>
  T Pick(const std::vector<T>& choices) {
    return choices[size_t(Below(std::ssize(choices)))];
  }

  std::mt19937 random_;
  int steps_left_;
  std::ostream& log_;
};
