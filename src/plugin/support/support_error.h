#pragma once

#include <cstdint>
#include <exception>
#include <string_view>

#include "api/support_library.h"

class SupportLibrary;

namespace ZUZ_T_NMT {

// A failure of the support library: a counted reference to its error, or to none. One that outlives the library's stop
// no longer calls into it.
class CZUZError : public std::exception {
 public:
  CZUZError() = default;
  CZUZError(const SupportLibrary& library, ZUZErrorRef error);  // takes the reference over
  CZUZError(const CZUZError& other);
  CZUZError& operator=(CZUZError other) noexcept;
  ~CZUZError() override;

  bool IsValid() const;  // whether it holds an error, and the library still has that
  const char* what() const noexcept override;
  bool Is(std::string_view component, int32_t id) const;

  [[noreturn]] void Raise() const;  // itself, or std::bad_alloc when that is what it means

 private:
  const SupportLibrary* library_ = nullptr;
  ZUZErrorRef error_ = nullptr;
  uint32_t stops_ = 0;  // of the library, when it gave the error
};

}  // namespace ZUZ_T_NMT
