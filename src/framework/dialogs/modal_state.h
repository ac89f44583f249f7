#pragma once

#include <cstdint>

// Surrounds every modal loop and tells the application when it begins and ends. States nest.
class StModalState {
 public:
  // `platform_dialog`: one of the desktop's, for files or colours, rather than one of ours.
  explicit StModalState(bool platform_dialog);
  ~StModalState();
  StModalState(const StModalState&) = delete;
  StModalState& operator=(const StModalState&) = delete;

  static const StModalState* GetTop();  // null outside all modal loops
  bool IsPlatformDialog() const { return platform_dialog_; }

 private:
  bool platform_dialog_;
  const StModalState* previous_;
};

// Measures short waits.
class ElapsedTimer {
 public:
  explicit ElapsedTimer(uint32_t milliseconds_per_unit = 1);

  uint32_t Elapsed() const;  // whole units since the timer was made

 private:
  int64_t nanoseconds_per_unit_;
  int64_t start_;
};
