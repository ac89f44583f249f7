#include "api/memory_procedures.h"

#include <atomic>
#include <new>

#include "host/suites/procedures.h"
#include "host/suites/session.h"

namespace {

std::atomic<int> held_objects = 0;

// Even an empty handle has an address.
Bytes MakeBytes(int64_t size) {
  Bytes bytes;
  bytes.reserve(size_t(size) + 1);
  bytes.resize(size_t(size));
  return bytes;
}

VDHandle New(int64_t size) {
  VDHandle handle = nullptr;
  Guard([&] { handle = MakeHandle(MakeBytes(size)); });
  return handle;
}

void Dispose(VDHandle handle) {
  if (handle == nullptr) return;
  CountHeldObject(-1);
  delete handle;
}

int64_t GetSize(VDHandle handle) { return handle == nullptr ? 0 : int64_t(handle->bytes.size()); }

VDError SetSize(VDHandle handle, int64_t size) {
  if (handle == nullptr || size < 0 || handle->locks > 0) return kVDErrorBadParameter;
  return Guard([&] { handle->bytes.resize(size_t(size)); });
}

void* Lock(VDHandle handle) {
  ++handle->locks;
  return handle->bytes.data();
}

void Unlock(VDHandle handle) { --handle->locks; }

VDError Allocate(int64_t size, VDBuffer* buffer) {
  *buffer = reinterpret_cast<VDBuffer>(size < 0 ? nullptr : ::operator new(size_t(size), std::nothrow));
  if (*buffer == nullptr) return kVDErrorMemoryFull;
  CountHeldObject(1);
  return kVDNoError;
}

void* LockBuffer(VDBuffer buffer) { return buffer; }
void UnlockBuffer(VDBuffer) {}

void Free(VDBuffer buffer) {
  if (buffer == nullptr) return;
  CountHeldObject(-1);
  ::operator delete(buffer);
}

}  // namespace

VDHandle MakeHandle(Bytes bytes) {
  VDHandle handle = new VDHandleBody{.bytes = std::move(bytes)};
  CountHeldObject(1);
  return handle;
}

int CountHeldObjects() { return held_objects; }
void CountHeldObject(int change) { held_objects += change; }

const VDHandleProcs kHandleProcs = {kSizeOf<VDHandleProcs>, 1, New, Dispose, GetSize, SetSize, Lock, Unlock};
const VDBufferProcs kBufferProcs = {kSizeOf<VDBufferProcs>, 1, Allocate, LockBuffer, UnlockBuffer, Free};
