#pragma once

#include <cstdint>

#include "framework/core/editor/procedure_table.h"

// Holds one suite of the editor by name and version. A suite may be acquired several times; the editor is asked once.
class LSuite {
 public:
  // `shape` says which procedures its table must have.
  LSuite(const char* name, int32_t version, const ProcedureTable& shape = {})
      : name_(name), version_(version), shape_(shape) {}
  LSuite(const LSuite&) = delete;
  LSuite& operator=(const LSuite&) = delete;

  // Throws what ThrowQZErr makes of the editor's refusal, and an OperationFailedException that names a procedure that
  // the table lacks.
  void Acquire();
  void Release() noexcept;  // the last release gives the suite back; one too many does nothing

  // Acquires the suite until the outermost StSuiteScope ends.
  void AutoAcquire();
  bool TryAutoAcquire();                // false when the editor hasn't got it; throws when it lacks memory
  void ReleaseAutoAcquired() noexcept;  // before the scope ends

  bool IsAcquired() const { return procedures_ != nullptr; }

 protected:
  const void* procedures_ = nullptr;

 private:
  const char* name_;
  int32_t version_;
  ProcedureTable shape_;
  int uses_ = 0;
  bool auto_acquired_ = false;
};

// A suite with the table of its procedures, which the first use acquires.
template <class Procedures>
class TSuite : public LSuite {
 public:
  using LSuite::LSuite;

  const Procedures* operator->() {
    AutoAcquire();
    return static_cast<const Procedures*>(procedures_);
  }
};

// Surrounds each call of the editor: when the outermost ends, all suites acquired by themselves are given back.
class StSuiteScope {
 public:
  StSuiteScope();
  ~StSuiteScope();
  StSuiteScope(const StSuiteScope&) = delete;
  StSuiteScope& operator=(const StSuiteScope&) = delete;
};

// The editor's suite for calling other plug-ins, whose procedures the framework doesn't use itself.
struct QZAccessSuite;
TSuite<QZAccessSuite>& GetAccessSuite();
