#include "foundation/parallel.h"

#include <algorithm>
#include <atomic>
#include <exception>
#include <mutex>
#include <system_error>
#include <thread>
#include <vector>

namespace {

std::atomic<int> thread_limit{0};

// Set while a piece of a parallel loop runs: a loop inside it runs on the same thread.
thread_local bool inside_piece = false;

int ThreadCount(int64_t pieces) {
  if (inside_piece) return 1;
  static const int cores = std::max(1, int(std::thread::hardware_concurrency()));  // the system looks it up in a file
  const int limit = thread_limit.load(std::memory_order_relaxed);
  return int(std::min<int64_t>(limit == 0 ? cores : limit, pieces));
}

class Loop {
 public:
  Loop(int64_t count, const std::function<void(int64_t)>& work) : count_(count), work_(work) {}

  void RunPieces() noexcept {
    inside_piece = true;
    try {
      for (int64_t i; (i = next_.fetch_add(1)) < count_;) work_(i);
    } catch (...) {
      next_ = count_;
      std::lock_guard lock(mutex_);
      if (!failure_) failure_ = std::current_exception();
    }
    inside_piece = false;
  }

  void PassFailureOn() {
    if (failure_) std::rethrow_exception(failure_);
  }

 private:
  const int64_t count_;
  const std::function<void(int64_t)>& work_;
  std::atomic<int64_t> next_{0};
  std::mutex mutex_;
  std::exception_ptr failure_;
};

void RunOnThreads(int threads, int64_t count, const std::function<void(int64_t)>& work) {
  if (threads <= 1) {
    for (int64_t i = 0; i < count; ++i) work(i);
    return;
  }
  // The threads live for this call only: a plug-in may be unloaded between two calls.
  Loop loop(count, work);
  {
    std::vector<std::jthread> helpers;
    helpers.reserve(size_t(threads - 1));
    try {
      for (int i = 1; i < threads; ++i) helpers.emplace_back([&loop] { loop.RunPieces(); });
    } catch (const std::system_error&) {  // the system has no more threads for us: those that there are do it all
    }
    loop.RunPieces();
  }
  loop.PassFailureOn();
}

}  // namespace

void SetParallelThreads(int count) { thread_limit = std::max(0, count); }

void ParallelFor(int64_t count, const std::function<void(int64_t)>& work) {
  RunOnThreads(ThreadCount(count), count, work);
}

void ParallelRows(int64_t rows, int64_t width, const std::function<void(int64_t)>& work) {
  constexpr int64_t kPixelsWorthAThread = 1 << 15;
  RunOnThreads(ThreadCount(std::min(rows, rows * width / kPixelsWorthAThread)), rows, work);
}
