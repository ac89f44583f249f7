/*
 * Runs work so that an exception ends as an error code instead of leaving the thread.
 */
#include "messaging/endpoints/guarded_thread.h"

#include <new>
#include <system_error>

namespace Tanager {

int32_t RunGuarded(const std::function<void()>& work) noexcept {
  try {
    work();
    return 0;
  } catch (const std::bad_alloc&) {
    return kErrorOutOfMemory;
  } catch (...) {
    return kErrorException;
  }
}

bool Thread::Start(std::function<void()> body) {
  // Assigning to a std::thread that is still joinable would terminate the program, so the earlier
  // run is joined first.
  WaitForEnd();
  try {
    thread_ = std::thread([this, body = std::move(body)] { error_code_ = RunGuarded(body); });
    return true;
  } catch (const std::system_error&) {
    error_code_ = kErrorNoThread;
    return false;
  }
}

void Thread::WaitForEnd() {
  if (thread_.joinable()) thread_.join();
}

}  // namespace Tanager
