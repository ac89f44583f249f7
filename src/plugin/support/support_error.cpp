#include "plugin/support/support_error.h"

#include <new>
#include <utility>

#include "plugin/support/support_library.h"

using support_interfaces::kError;

namespace ZUZ_T_NMT {

CZUZError::CZUZError(const SupportLibrary& library, ZUZErrorRef error)
    : library_(&library), error_(error), stops_(library.CountStops()) {}

CZUZError::CZUZError(const CZUZError& other)
    : std::exception(other), library_(other.library_), error_(other.error_), stops_(other.stops_) {
  if (IsValid()) library_->Get<ZUZErrorCountProc>(kError, "AddRef")(error_);
}

CZUZError& CZUZError::operator=(CZUZError other) noexcept {
  std::swap(library_, other.library_);
  std::swap(error_, other.error_);
  std::swap(stops_, other.stops_);
  return *this;
}

CZUZError::~CZUZError() {
  if (IsValid()) library_->Get<ZUZErrorCountProc>(kError, "Release")(error_);
}

bool CZUZError::IsValid() const { return error_ && library_->CountStops() == stops_; }

const char* CZUZError::what() const noexcept {
  return IsValid() ? library_->Get<ZUZErrorTextProc>(kError, "GetErrorMessage")(error_) : "Invalid CZUZError";
}

bool CZUZError::Is(std::string_view component, int32_t id) const {
  return IsValid() && library_->Get<ZUZErrorTextProc>(kError, "GetComponent")(error_) == component &&
         library_->Get<ZUZErrorGetIDProc>(kError, "GetID")(error_) == id;
}

void CZUZError::Raise() const {
  constexpr int32_t kOutOfMemory = 1;
  if (Is("ZMF", kOutOfMemory)) throw std::bad_alloc();
  throw *this;
}

}  // namespace ZUZ_T_NMT
