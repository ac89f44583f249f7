#include "foundation/parallel.h"

#include <algorithm>
#include <atomic>
#include <chrono>
#include <condition_variable>
#include <exception>
#include <mutex>
#include <system_error>
#include <thread>
#include <vector>

#include "foundation/exceptions.h"
#include "platform/memory.h"

namespace {

// So many are done in about the time that starting a thread takes.
constexpr int64_t kPixelsWorthAThread = 1 << 15;

std::atomic<int> thread_limit{0};

class Loop;

// Set while a piece of a parallel loop runs: a loop inside it runs on the same thread.
thread_local const Loop* running_loop = nullptr;

int ThreadCount(int64_t pieces) {
  if (running_loop) return 1;
  const int limit = thread_limit.load(std::memory_order_relaxed);
  return int(std::min<int64_t>(limit == 0 ? platform::GetThreadCount() : limit, pieces));
}

class Loop {
 public:
  Loop(int64_t count, const std::function<void(int64_t)>& work) : count_(count), work_(work) {}

  void RunPieces() noexcept {
    running_loop = this;
    try {
      for (int64_t i; !has_failed_ && (i = next_.fetch_add(1)) < count_;) {
        work_(i);
        if (++done_ == count_) TellOfEnd();
      }
    } catch (...) {
      Fail();
    }
    running_loop = nullptr;
  }

  void Watch(const ParallelWatch& watch) noexcept {
    try {
      while (!WaitForEnd()) watch(double(done_) / double(count_));
    } catch (...) {
      Fail();
    }
  }

  bool HasFailed() const { return has_failed_; }

  void PassFailureOn() {
    if (failure_) std::rethrow_exception(failure_);
  }

 private:
  void Fail() {
    std::lock_guard lock(mutex_);
    if (!failure_) failure_ = std::current_exception();
    has_failed_ = true;
    ended_.notify_one();
  }

  void TellOfEnd() {
    std::lock_guard lock(mutex_);
    ended_.notify_one();
  }

  bool WaitForEnd() {
    constexpr std::chrono::milliseconds kWatchInterval{10};
    std::unique_lock lock(mutex_);
    return ended_.wait_for(lock, kWatchInterval, [this] { return has_failed_ || done_ == count_; });
  }

  const int64_t count_;
  const std::function<void(int64_t)>& work_;
  std::atomic<int64_t> next_{0};
  std::atomic<int64_t> done_{0};
  std::atomic<bool> has_failed_{false};
  std::mutex mutex_;
  std::condition_variable ended_;
  std::exception_ptr failure_;
};

// The threads live for one call only: a plug-in may be unloaded between two calls.
std::vector<std::jthread> StartHelpers(int count, Loop& loop) {
  std::vector<std::jthread> helpers;
  helpers.reserve(size_t(count));
  try {
    for (int i = 0; i < count; ++i) helpers.emplace_back([&loop] { loop.RunPieces(); });
  } catch (const std::system_error&) {  // the system has no more threads for us: those that there are do it all
  }
  return helpers;
}

void RunOnThreads(int threads, int64_t count, const std::function<void(int64_t)>& work) {
  if (threads <= 1) {
    for (int64_t i = 0; i < count; ++i) work(i);
    return;
  }
  Loop loop(count, work);
  {
    const std::vector<std::jthread> helpers = StartHelpers(threads - 1, loop);
    loop.RunPieces();
  }
  loop.PassFailureOn();
}

// Watches while `threads` helpers work. Without any, the calling thread does the pieces and watches between them.
void WatchThreads(int threads, int64_t count, const std::function<void(int64_t)>& work, const ParallelWatch& watch) {
  Loop loop(count, work);
  if (const std::vector<std::jthread> helpers = StartHelpers(threads, loop); !helpers.empty()) {
    loop.Watch(watch);
  } else {
    for (int64_t i = 0; i < count; ++i) {
      watch(double(i) / double(count));
      work(i);
    }
  }
  loop.PassFailureOn();
}

}  // namespace

void SetParallelThreads(int count) { thread_limit = std::max(0, count); }

void ParallelFor(int64_t count, const std::function<void(int64_t)>& work) {
  RunOnThreads(ThreadCount(count), count, work);
}

void ParallelForWatched(int64_t count, const std::function<void(int64_t)>& work, const ParallelWatch& watch,
                        int64_t pixels) {
  const bool needs_threads = !running_loop && count > 0 && pixels >= kPixelsWorthAThread;
  const int threads = needs_threads ? ThreadCount(count) : 0;
  watch ? WatchThreads(threads, count, work, watch) : RunOnThreads(threads, count, work);
}

void EndPieceIfGivenUp() {
  if (running_loop && running_loop->HasFailed()) throw CancelException();
}

void ParallelRows(int64_t rows, int64_t width, const std::function<void(int64_t)>& work, const ParallelWatch& watch) {
  const int threads = ThreadCount(std::min(rows, rows * width / kPixelsWorthAThread));
  if (!watch) return RunOnThreads(threads, rows, work);
  WatchThreads(threads > 1 ? threads : 0, rows, work, watch);  // work for one thread isn't worth starting a helper
}
