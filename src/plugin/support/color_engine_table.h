#pragma once

#include <array>
#include <exception>

#include "api/support_library.h"

class SupportLibrary;

class ZMFException : public std::exception {
 public:
  explicit ZMFException(const char* message) : message_(message) {}  // a text that lives for ever
  const char* what() const noexcept override { return message_; }

 private:
  const char* message_;
};

// The procedures of the maker's colour engine, which the support library offers: looked up once, then called by their
// numbers. Our own conversions don't go through it, so that they are the same in every editor: see
// platform/colors/color_engine.h.
class CQRV {
 public:
  static constexpr size_t kCount = 123;
  using Table = std::array<ZUZProc, kCount>;

  explicit CQRV(const SupportLibrary& library) : library_(library) {}  // which must outlive it
  static CQRV& Instance();

  // Raises a ZMFException without the library, and its CZUZError when a procedure is missing; the next call tries
  // again.
  const Table& EnsureInitialized();

 private:
  const SupportLibrary& library_;
  Table table_{};
  bool is_bound_ = false;
};

bool BindQRVProcs(const SupportLibrary& library, CQRV::Table& table);
