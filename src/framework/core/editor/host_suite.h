#pragma once

#include <cstdint>

// Holds one suite of the editor by name and version. A suite may be acquired several times; the editor is asked once.
class LSuite {
 public:
  LSuite(const char* name, int32_t version) : name_(name), version_(version) {}
  LSuite(const LSuite&) = delete;
  LSuite& operator=(const LSuite&) = delete;

  void Acquire();           // throws what ThrowQZErr makes of the editor's refusal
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
