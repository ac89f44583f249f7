// A suite's procedures by slot number, for clients that know the suite only by its code. Our own code calls the
// procedures by name. An empty slot offers nothing.
#pragma once

#include <span>

using SuiteProcedure = void (*)();
using SuiteTable = std::span<const SuiteProcedure>;

template <class Function>
SuiteProcedure AsSuiteProcedure(Function* function) {
  return reinterpret_cast<SuiteProcedure>(function);
}

// Procedures for slots that do nothing, or always give one answer.
inline void DoNothingProcedure() {}

template <auto kAnswer>
auto FixedAnswer() {
  return kAnswer;
}
