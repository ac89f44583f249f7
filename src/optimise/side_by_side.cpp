#include "optimise/side_by_side.h"

#include <atomic>
#include <chrono>
#include <future>

#include "foundation/exceptions.h"
#include "foundation/parallel.h"
#include "framework/core/progress_scope.h"

namespace {

constexpr std::chrono::milliseconds kReportInterval{10};

// What the pieces and the calling thread tell each other.
struct SharedProgress {
  std::atomic<double> pieces_done{0};
  std::atomic<bool> is_cancelled{false};
};

class PieceProgress : public LProgressScope, private SListener {
 public:
  explicit PieceProgress(SharedProgress& shared) : shared_(shared) {
    SetLongestSilence(kReportInterval);
    AddListener(this);
  }
  ~PieceProgress() override { RemoveListener(this); }

 private:
  void ListenToMessage(MessageId message, void*) override {
    if (message != kProgressMessage) return;
    if (shared_.is_cancelled) throw CancelException();
    if (GetProgress() <= told_) return;
    shared_.pieces_done += GetProgress() - told_;
    told_ = GetProgress();
  }

  SharedProgress& shared_;
  double told_ = 0;
};

}  // namespace

void RunSideBySide(int64_t count, const std::function<void(int64_t, LProgressScope&)>& work, LProgressScope* progress) {
  if (count <= 1 || !progress) {
    return ParallelFor(count, [&](int64_t piece) {
      LProgressScope step(progress);
      work(piece, step);
    });
  }
  SharedProgress shared;
  const auto run_piece = [&](int64_t piece) {
    PieceProgress step(shared);
    step.SetProgress(0);
    work(piece, step);
    step.SetProgress(1);
  };
  // Deferred when the system has no thread for us. The future waits for the pieces when it is destroyed.
  std::future<void> done =
      std::async(std::launch::async | std::launch::deferred, [&] { ParallelFor(count, run_piece); });
  try {
    while (done.wait_for(kReportInterval) == std::future_status::timeout)
      progress->SetProgress(shared.pieces_done / double(count));
  } catch (...) {
    shared.is_cancelled = true;
    throw;
  }
  done.get();
}
