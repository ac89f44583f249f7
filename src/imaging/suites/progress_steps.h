// Progress for pixel work that isn't handed a scope: it opens and closes nested steps on its thread's current one.
//
//   VDProgressScope scope(&progress);
//   for (int32_t done = 0; done < count;) {
//     VDProgressScope::StepCurrentByCount(1, done, count);
//     …  // may open steps of its own
//     VDProgressScope::PopSubRange();
//   }
//
// Closing a step reports, so a cancel may be thrown there. Open no step inside a piece of `ParallelFor`.
#pragma once

#include <array>
#include <cstdint>

#include "framework/core/progress_scope.h"

class VDProgressScope : public LProgressScope {
 public:
  // Becomes the current scope. When it ends there is none, even if there was one before.
  explicit VDProgressScope(LProgressScope* parent, double end = 1);
  VDProgressScope(const VDProgressScope&) = delete;
  ~VDProgressScope();

  void BeginStep(double fraction);  // of what remains of the step around it
  void EndStep();                   // reports its end
  void Report(double value);        // not from within a report
  void ReportValue() { Report(GetProgress()); }

  // These use the current scope; without one they only count.
  static bool HasCurrent();
  static void StepCurrent(double fraction);
  static void PopSubRange();
  static void DropSubRange();   // closes without a report, on the way out after a failure
  static void UpdateCurrent();  // lets the user cancel within a long step
  static void SetCurrentMessage(const NanoTrellis::StringKey& message);

  // A step for one of the items that remain from `first` up to `last`.
  static void StepCurrentOfRange(int64_t first, int64_t last) { StepCurrent(1.0 / double(last - first)); }

  // A step for `count` more of `total` items.
  template <class Count>
  static void StepCurrentByCount(int64_t count, Count& done, int64_t total) {
    StepCurrentByShare(count, total - done);
    done = Count(done + count);
  }
  template <class Rect, class Count>
  static void StepCurrentByWidth(const Rect& rect, Count& done, int64_t total) {
    StepCurrentByCount(rect.Width(), done, total);
  }
  template <class Rect, class Count>
  static void StepCurrentByHeight(const Rect& rect, Count& done, int64_t total) {
    StepCurrentByCount(rect.Height(), done, total);
  }
  template <class Rect>
  static void StepCurrentByArea(const Rect& rect, int64_t& done, int64_t total) {
    StepCurrentByCount(rect.Area(), done, total);
  }

 private:
  static void StepCurrentByShare(int64_t count, int64_t remaining);

  std::array<double, 20> ends_{1};  // of the open steps; deeper ones are only counted
  size_t depth_ = 0;
};

// A step that is closed by `Close`, or silently dropped when a failure passes.
class StVDProgressStep {
 public:
  explicit StVDProgressStep(double fraction = 1) { VDProgressScope::StepCurrent(fraction); }
  StVDProgressStep(const StVDProgressStep&) = delete;
  ~StVDProgressStep();

  void Close();

 private:
  bool is_open_ = true;
};
