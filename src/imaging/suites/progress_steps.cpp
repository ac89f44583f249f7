/*
 * Keeps a stack of nested steps over one progress value and remembers, for each thread, the scope
 * that the static calls reach. Opening a step fixes the value at which it will end; `EndStep`
 * moves the progress there and reports. The guard object drops a step that was never closed,
 * without a report.
 */
#include "imaging/suites/progress_steps.h"

#include <algorithm>
#include <utility>

#include "foundation/value_restorer.h"

namespace {

constexpr double kSmallestStep = 0.0001;

thread_local VDProgressScope* current = nullptr;
thread_local bool is_reporting = false;

}  // namespace

VDProgressScope::VDProgressScope(LProgressScope* parent, double end) : LProgressScope(parent, end) { current = this; }

VDProgressScope::~VDProgressScope() { current = nullptr; }

void VDProgressScope::BeginStep(double fraction) {
  if (++depth_ >= ends_.size()) return;
  // With progress 0.5 inside a step that ends at 1, a fraction of 0.5 ends at 0.75.
  ends_[depth_] = std::min(1.0, GetProgress() + (ends_[depth_ - 1] - GetProgress()) * fraction);
}

void VDProgressScope::EndStep() {
  if (depth_ == 0) return;
  // A step deeper than the array has no stored end, so the progress stays where it is. The depth
  // falls before the report, so a cancel thrown there finds the step closed.
  const double end = depth_ < ends_.size() ? ends_[depth_] : GetProgress();
  --depth_;
  Report(end);
}

void VDProgressScope::Report(double value) {
  if (is_reporting) return;
  const StValueRestorer reporting(is_reporting, true);
  SetProgress(value);
}

bool VDProgressScope::HasCurrent() { return current != nullptr; }

void VDProgressScope::StepCurrent(double fraction) {
  if (current) current->BeginStep(fraction);
}

void VDProgressScope::PopSubRange() {
  if (current) current->EndStep();
}

void VDProgressScope::DropSubRange() {
  if (current && current->depth_ > 0) --current->depth_;
}

void VDProgressScope::UpdateCurrent() {
  if (current) current->ReportValue();
}

void VDProgressScope::SetCurrentMessage(const NanoTrellis::StringKey& message) {
  if (current) current->SetMessage(message);
}

void VDProgressScope::StepCurrentByShare(int64_t count, int64_t remaining) {
  StepCurrent(count >= remaining ? 1 : std::max(double(count) / double(remaining), kSmallestStep));
}

StVDProgressStep::~StVDProgressStep() {
  if (is_open_) VDProgressScope::DropSubRange();
}

void StVDProgressStep::Close() {
  // Marked closed first, or the destructor would drop a second step when the report throws.
  if (std::exchange(is_open_, false)) VDProgressScope::PopSubRange();
}
