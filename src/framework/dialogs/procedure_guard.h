#pragma once

#include <memory>

#include "framework/core/error_reporter.h"

// Surrounds the body of every procedure that the dialog manager calls. No exception may reach the manager: a failure
// is shown at the next turn of the periodicals, and the answer is false or 0.
template <class Body>
auto GuardProcedure(Body&& body) noexcept -> decltype(body()) {
  try {
    return body();
  } catch (...) {
    UDeferredErrorReporter().ReportCurrentException();
    return decltype(body())();
  }
}

// Whoever is told of a change may close the dialog and so delete the object that told them. An object with a Lifetime
// can find out:
//
//   const auto life = lifetime_.Watch();
//   BroadcastMessage(…);
//   if (life.expired()) return;
class Lifetime {
 public:
  std::weak_ptr<const void> Watch() const { return token_; }

 private:
  const std::shared_ptr<const void> token_ = std::make_shared<char>();
};
