#pragma once

#include <atomic>
#include <cstdint>
#include <functional>
#include <thread>

namespace Tanager {

inline constexpr int32_t kErrorNoThread = 32;
inline constexpr int32_t kErrorOutOfMemory = -28;
inline constexpr int32_t kErrorException = -29;

// Answers 0, or the code of the exception that ended the work and goes no further.
int32_t RunGuarded(const std::function<void()>& work) noexcept;

// A thread whose failure is a code. Its body calls nothing of the framework or the editor.
class Thread {
 public:
  Thread() = default;
  ~Thread() { WaitForEnd(); }

  bool Start(std::function<void()> body);  // after the end of the one before
  void WaitForEnd();
  int32_t GetErrorCode() const { return error_code_; }

 private:
  std::thread thread_;
  std::atomic<int32_t> error_code_ = 0;
};

}  // namespace Tanager
