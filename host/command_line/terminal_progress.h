#pragma once

#include <chrono>
#include <string>

// One line on the terminal that tells how far the export is, and goes away when it is done. Silent in a pipe.
class TerminalProgress {
 public:
  explicit TerminalProgress(bool is_quiet);
  ~TerminalProgress() { Clear(); }

  // `label` says what is being exported, `fraction` is 0 to 1.
  void Show(const std::string& label, double fraction);

  // Makes room for other output.
  void Clear();

 private:
  bool is_enabled_;
  bool is_visible_ = false;
  std::chrono::steady_clock::time_point last_;
};
