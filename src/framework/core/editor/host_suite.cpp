/*
 * Counts the uses of each suite, so that the editor is asked at the first and told at the last.
 * Suites acquired by themselves also enter a shared list, which the outermost StSuiteScope empties
 * at its end. AutoAcquire therefore needs an open scope.
 */
#include "framework/core/editor/host_suite.h"

#include <utility>
#include <vector>

#include "foundation/exceptions.h"
#include "framework/core/editor/host_errors.h"
#include "framework/core/editor/host_references.h"

using NanoTrellis::UnicodeString;

namespace {

class MissingSuite : public QZErrException {
 public:
  MissingSuite(const char* name, int32_t version)
      : QZErrException(kVDErrorSuiteNotFound), name_(name), version_(version) {}

  NanoTrellis::StringKey GetMessageKey() const override {
    return {"$$$/Err/Trellis/Plugwort/SuiteNotFound=The editor lacks \"^0\" in version ^1.",
            {UnicodeString(name_), int64_t{version_}}};
  }

 private:
  const char* name_;
  int32_t version_;
};

int open_scopes = 0;

std::vector<LSuite*>& AutoAcquiredSuites() {
  static std::vector<LSuite*> suites;
  return suites;
}

}  // namespace

void LSuite::Acquire() {
  if (uses_ == 0) {
    const VDError error = GetBasicSuite().AcquireSuite(name_, version_, &procedures_);
    // Success with a null table counts as a missing suite too.
    if (error == kVDErrorSuiteNotFound || (error == kVDNoError && !procedures_)) throw MissingSuite(name_, version_);
    CheckHostError(error);
  }
  ++uses_;
  // Checked after the use is counted, so that Release can undo it and give the suite back before
  // the throw.
  if (const int missing = FindNullProcedure(procedures_, shape_)) {
    Release();
    NanoTrellis::ThrowOperationFailed({"$$$/Err/Trellis/Plugwort/NullProcedure=The editor's \"^0\" lacks procedure ^1.",
                                       {UnicodeString(name_), int64_t{missing}}});
  }
}

void LSuite::Release() noexcept {
  if (uses_ == 0 || --uses_ > 0) return;
  // Cleared before the call that may throw, so IsAcquired is false even when the editor is gone.
  procedures_ = nullptr;
  try {
    GetBasicSuite().ReleaseSuite(name_, version_);      // a suite that can't be given back is the editor's to deal with
  } catch (const NanoTrellis::NullPointerException&) {  // the editor is gone, and its suites with it
  }
}

void LSuite::AutoAcquire() {
  if (auto_acquired_) return;
  NanoTrellis::Require(open_scopes > 0);  // nobody would give the suite back
  // Makes room first: push_back then can't throw and leave an acquired suite that no list knows
  // of.
  AutoAcquiredSuites().reserve(AutoAcquiredSuites().size() + 1);
  Acquire();
  AutoAcquiredSuites().push_back(this);
  auto_acquired_ = true;
}

bool LSuite::TryAutoAcquire() {
  try {
    AutoAcquire();
    return true;
  } catch (const QZErrException& failure) {
    // A table that lacks a procedure raises a plain OperationFailedException, which this handler
    // doesn't catch.
    if (IsLackOfMemory(failure.GetCode())) throw;
    return false;
  }
}

void LSuite::ReleaseAutoAcquired() noexcept {
  if (!std::exchange(auto_acquired_, false)) return;
  // The loop in ~StSuiteScope ends because each suite takes itself out of the list here.
  std::erase(AutoAcquiredSuites(), this);
  Release();
}

StSuiteScope::StSuiteScope() { ++open_scopes; }

StSuiteScope::~StSuiteScope() {
  // With two scopes open, the inner end counts 2 down to 1 and keeps the suites; the outer one
  // reaches 0 and releases them.
  if (--open_scopes > 0) return;
  while (!AutoAcquiredSuites().empty()) AutoAcquiredSuites().front()->ReleaseAutoAcquired();
}

TSuite<QZAccessSuite>& GetAccessSuite() {
  // Making the object asks nothing of the editor; acquiring it does.
  static TSuite<QZAccessSuite> suite("QZ Access Suite", 3);
  return suite;
}
