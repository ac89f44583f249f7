#pragma once

#include <cstdint>
#include <span>
#include <utility>
#include <vector>

#include "api/memory_procedures.h"

// The bytes of a handle of the editor; none for a null handle.
std::vector<uint8_t> CopyHandleBytes(const VDHandleProcs& procedures, VDHandle handle);

// Gives a handle other bytes. Throws what the editor reports; the handle is as it was then.
void SetHandleBytes(const VDHandleProcs& procedures, VDHandle handle, std::span<const uint8_t> bytes);

// A handle that belongs to the plug-in, which disposes of it.
class StHostHandle {
 public:
  explicit StHostHandle(const VDHandleProcs& procedures, VDHandle handle = nullptr)
      : procedures_(procedures), handle_(handle) {}
  StHostHandle(const VDHandleProcs& procedures, std::span<const uint8_t> bytes);  // a new one
  ~StHostHandle() { procedures_.Dispose(handle_); }
  StHostHandle(const StHostHandle&) = delete;
  StHostHandle& operator=(const StHostHandle&) = delete;

  VDHandle Get() const { return handle_; }
  VDHandle* Receive() { return &handle_; }  // for a procedure that hands a handle over; only while there is none
  std::vector<uint8_t> GetBytes() const { return CopyHandleBytes(procedures_, handle_); }

 private:
  const VDHandleProcs& procedures_;
  VDHandle handle_;
};
