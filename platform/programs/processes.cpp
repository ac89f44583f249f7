#include "platform/programs/processes.h"

#include <fcntl.h>
#include <poll.h>
#include <signal.h>
#include <sys/wait.h>
#include <unistd.h>

#include <cerrno>
#include <filesystem>
#include <fstream>

#include "platform/descriptor.h"

namespace platform {
namespace {

constexpr int kLongestStartMilliseconds = 5000;
constexpr int kWatchMilliseconds = 200;

// From here to the exec only system calls are made: the locks of the other threads came along, the threads didn't.

[[noreturn]] void ReportFailure(int report) {
  const char failed = 1;
  _exit(write(report, &failed, 1) == 1 ? 1 : 2);
}

void CloseAllAtExec() {
  constexpr int kFirst = STDERR_FILENO + 1;
  if (close_range(kFirst, ~0u, CLOSE_RANGE_CLOEXEC) == 0) return;
  for (int number = kFirst, end = getdtablesize(); number < end; ++number) fcntl(number, F_SETFD, FD_CLOEXEC);
}

void ResetSignals() {
  for (int number = 1; number < NSIG; ++number) signal(number, SIG_DFL);
  sigset_t none;
  sigemptyset(&none);
  sigprocmask(SIG_SETMASK, &none, nullptr);
}

[[noreturn]] void BecomeProgram(char* const* words, const char* folder, int report) {
  setsid();
  const int nothing = open("/dev/null", O_RDWR);
  for (int standard : {STDIN_FILENO, STDOUT_FILENO, STDERR_FILENO}) dup2(nothing, standard);
  CloseAllAtExec();
  if (chdir(folder) == 0) execv(words[0], words);
  ReportFailure(report);
}

// A program that lacks a library, for one, ends at once, and only its parent hears how. Nothing of ours stays open
// here.
[[noreturn]] void WatchStart(pid_t program, int report) {
  close_range(0, unsigned(report) - 1, 0);
  close_range(unsigned(report) + 1, ~0u, 0);
  constexpr int kPause = 10;
  for (int waited = 0; waited < kWatchMilliseconds; waited += kPause) {
    int status = 0;
    if (waitpid(program, &status, WNOHANG) != 0) status == 0 ? _exit(0) : ReportFailure(report);
    poll(nullptr, 0, kPause);
  }
  _exit(0);
}

// A successful exec closes the pipe without a word. One that takes too long is taken to be on its way.
bool HearsOfFailure(int report) {
  pollfd wait{report, POLLIN, 0};
  int ready;
  do ready = poll(&wait, 1, kLongestStartMilliseconds);
  while (ready < 0 && errno == EINTR);
  char failed;
  return ready > 0 && read(report, &failed, 1) == 1;
}

}  // namespace

bool StartProgram(const std::string& path, const std::vector<std::string>& arguments) {
  std::error_code error;
  const std::filesystem::path program = std::filesystem::absolute(path, error);
  if (error) return false;
  const std::string folder = program.parent_path();
  std::vector<char*> words = {const_cast<char*>(program.c_str())};
  for (const std::string& argument : arguments) words.push_back(const_cast<char*>(argument.c_str()));
  words.push_back(nullptr);

  int ends[2];
  if (pipe2(ends, O_CLOEXEC) != 0) return false;
  const Descriptor reading(ends[0]);
  Descriptor writing(ends[1]);

  // The child makes the grandchild and soon ends, so that the system takes the program over and no zombie stays.
  const pid_t child = fork();
  if (child < 0) return false;
  if (child == 0) {
    ResetSignals();
    const pid_t grandchild = fork();
    if (grandchild == 0) BecomeProgram(words.data(), folder.c_str(), writing.Get());
    if (grandchild < 0) ReportFailure(writing.Get());
    WatchStart(grandchild, writing.Get());
  }
  writing = Descriptor();
  while (waitpid(child, nullptr, 0) < 0 && errno == EINTR) continue;
  return !HearsOfFailure(reading.Get());
}

std::vector<std::string> GetOwnArguments() {
  std::ifstream file("/proc/self/cmdline");
  std::vector<std::string> arguments;
  std::string word;
  std::getline(file, word, '\0');
  while (std::getline(file, word, '\0')) arguments.push_back(word);
  return arguments;
}

uint32_t GetProcessID() { return uint32_t(getpid()); }

}  // namespace platform
