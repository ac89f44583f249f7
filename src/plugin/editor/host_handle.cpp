#include "plugin/editor/host_handle.h"

#include <algorithm>

#include "foundation/exceptions.h"
#include "framework/core/editor/host_errors.h"

namespace {

// The address of a handle's bytes for the length of a block.
class StLockedHandle {
 public:
  StLockedHandle(const VDHandleProcs& procedures, VDHandle handle)
      : procedures_(procedures), handle_(handle), data_(static_cast<uint8_t*>(procedures.Lock(handle))) {}
  ~StLockedHandle() { procedures_.Unlock(handle_); }
  StLockedHandle(const StLockedHandle&) = delete;
  StLockedHandle& operator=(const StLockedHandle&) = delete;

  std::span<uint8_t> GetBytes() const {
    if (!data_) return {};
    return {data_, size_t(std::max<int64_t>(procedures_.GetSize(handle_), 0))};
  }

 private:
  const VDHandleProcs& procedures_;
  VDHandle handle_;
  uint8_t* data_;
};

void FillHandle(const VDHandleProcs& procedures, VDHandle handle, std::span<const uint8_t> bytes) {
  const StLockedHandle locked(procedures, handle);
  NanoTrellis::Require(locked.GetBytes().size() == bytes.size());
  std::ranges::copy(bytes, locked.GetBytes().begin());
}

}  // namespace

std::vector<uint8_t> CopyHandleBytes(const VDHandleProcs& procedures, VDHandle handle) {
  if (!handle) return {};
  const StLockedHandle locked(procedures, handle);
  const std::span<const uint8_t> bytes = locked.GetBytes();
  return {bytes.begin(), bytes.end()};
}

void SetHandleBytes(const VDHandleProcs& procedures, VDHandle handle, std::span<const uint8_t> bytes) {
  CheckHostError(procedures.SetSize(handle, int64_t(bytes.size())));
  FillHandle(procedures, handle, bytes);
}

StHostHandle::StHostHandle(const VDHandleProcs& procedures, std::span<const uint8_t> bytes)
    : StHostHandle(procedures, procedures.New(int64_t(bytes.size()))) {
  if (!handle_) NanoTrellis::ThrowBadAlloc();
  FillHandle(procedures, handle_, bytes);
}
