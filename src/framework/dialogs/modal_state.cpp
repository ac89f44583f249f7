/*
 * Tells the host when modal loops begin and end, and measures elapsed time on a steady clock. The
 * states form a stack linked through previous_ with top_state at its head, so they must end in the
 * reverse order of their making.
 */
#include "framework/dialogs/modal_state.h"

#include "foundation/exceptions.h"
#include "framework/core/error_reporter.h"
#include "framework/core/framework_host.h"
#include "platform/clock.h"

namespace {
const StModalState* top_state = nullptr;
}

StModalState::StModalState(bool platform_dialog) : platform_dialog_(platform_dialog), previous_(top_state) {
  // If the host throws, no destructor runs for this state, so top_state must not point to it yet.
  GetTrellisHost().EnterModalState(platform_dialog_);
  top_state = this;
}

StModalState::~StModalState() {
  try {
    GetTrellisHost().ExitModalState(platform_dialog_);
  } catch (...) {
    // An exception must not leave a destructor; it is reported, and the stack is unwound all the
    // same.
    UDeferredErrorReporter().ReportCurrentException();
  }
  top_state = previous_;
}

const StModalState* StModalState::GetTop() { return top_state; }

ElapsedTimer::ElapsedTimer(uint32_t milliseconds_per_unit)
    : nanoseconds_per_unit_(int64_t(milliseconds_per_unit) * 1'000'000), start_(platform::SteadyNanoseconds()) {
  NanoTrellis::Require(milliseconds_per_unit > 0);
}

uint32_t ElapsedTimer::Elapsed() const {
  // Whole units only: with 1000 milliseconds per unit, 2.7 seconds give 2.
  return uint32_t((platform::SteadyNanoseconds() - start_) / nanoseconds_per_unit_);
}
