#pragma once

#include "foundation/exceptions.h"

// Names what was tried when `work` fails. `operation` is a key: "$$$/…=Could not open the file."
template <class Work>
void AsOperation(const char* operation, const Work& work) {
  const NanoTrellis::StringKey key(operation);
  try {
    work();
  } catch (const NanoTrellis::BaseException& failure) {
    NanoTrellis::RethrowAsOperationFailed(failure, key);
  } catch (const std::exception& failure) {
    NanoTrellis::RethrowStdAsOperationFailed(failure, key);
  }
}
