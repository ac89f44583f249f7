#include "host/command_line/terminal_progress.h"

#include <sys/ioctl.h>
#include <unistd.h>

#include <algorithm>
#include <cstdio>

namespace {

constexpr std::chrono::milliseconds kInterval(50);
constexpr int kBarWidth = 24;
constexpr int kRestWidth = kBarWidth + 8;  // with blanks and the percentage

int GetTerminalWidth() {
  constexpr int kUsualWidth = 80;
  winsize size;
  return ioctl(STDERR_FILENO, TIOCGWINSZ, &size) == 0 && size.ws_col > 0 ? size.ws_col : kUsualWidth;
}

}  // namespace

TerminalProgress::TerminalProgress(bool is_quiet) : is_enabled_(!is_quiet && isatty(STDERR_FILENO)) {}

void TerminalProgress::Show(const std::string& label, double fraction) {
  if (!is_enabled_) return;
  const auto now = std::chrono::steady_clock::now();
  if (is_visible_ && now - last_ < kInterval) return;
  last_ = now;
  is_visible_ = true;
  const int filled = int(std::clamp(fraction, 0.0, 1.0) * kBarWidth);
  std::string bar;
  for (int i = 0; i < kBarWidth; ++i) bar += i < filled ? "━" : "─";
  const int room = std::max(0, GetTerminalWidth() - kRestWidth);
  std::fprintf(stderr, "\r\033[K%s %3d %% %.*s", bar.c_str(), int(fraction * 100), room, label.c_str());
  std::fflush(stderr);
}

void TerminalProgress::Clear() {
  if (!is_visible_) return;
  std::fputs("\r\033[K", stderr);
  is_visible_ = false;
}
