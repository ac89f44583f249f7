#include "optimise/side_by_side.h"

#include <atomic>
#include <chrono>

#include "foundation/parallel.h"
#include "framework/core/progress_scope.h"

namespace {

// Adds how far a piece has come to the sum of all pieces, and ends it when the work is given up.
class PieceProgress : public LProgressScope, private SListener {
 public:
  explicit PieceProgress(std::atomic<double>& pieces_done) : pieces_done_(pieces_done) {
    SetLongestSilence(std::chrono::milliseconds(5));
    AddListener(this);
  }

 private:
  void ListenToMessage(MessageId message, void*) override {
    if (message != kProgressMessage) return;
    EndPieceIfGivenUp();
    if (GetProgress() <= told_) return;
    pieces_done_ += GetProgress() - told_;
    told_ = GetProgress();
  }

  std::atomic<double>& pieces_done_;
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
  std::atomic<double> pieces_done{0};
  const auto run_piece = [&](int64_t piece) {
    PieceProgress step(pieces_done);
    work(piece, step);
    step.SetProgress(1);
  };
  ParallelForWatched(count, run_piece, [&](double) { progress->SetProgress(pieces_done / double(count)); });
}
