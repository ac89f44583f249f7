#pragma once

#include "api/host_types.h"
#include "foundation/exceptions.h"

// A procedure of the editor failed; keeps its code.
class QZErrException : public NanoTrellis::OperationFailedException {
 public:
  explicit QZErrException(VDError code) : code_(code) {}

  VDError GetCode() const { return code_; }
  NanoTrellis::StringKey GetMessageKey() const override;  // what went wrong, with the code

 private:
  VDError code_;
};

// The codes of a user's cancel become a CancelException, every other one a QZErrException.
[[noreturn]] void ThrowQZErr(VDError code);

// For the result of each call into the editor.
inline void CheckHostError(VDError code) {
  if (code != kVDNoError) ThrowQZErr(code);
}

inline bool IsLackOfMemory(VDError code) { return code == kVDErrorMemoryFull || code == kVDErrorOutOfMemory; }

// The same for a value that the editor needn't have or take: false when it doesn't. A lack of memory or a cancel says
// nothing of that, and is thrown.
bool CheckOptional(VDError code);

// The code that tells the editor of a failure: its own code when the failure came from there.
VDError ErrorCodeFromException(const NanoTrellis::BaseException& failure);
VDError ErrorCodeFromStdException(const std::exception& failure);
