#include "foundation/initializer.h"

#include <algorithm>
#include <exception>

#include "foundation/exceptions.h"

namespace {
SInitStatusListener* status_listener = nullptr;
}

InitializerList::Ticket InitializerList::Add(SInitializer initializer) {
  const auto behind = std::find_if(initializers_.begin(), initializers_.end(),
                                   [&](const SInitializer& other) { return other.priority < initializer.priority; });
  return initializers_.insert(behind, {std::move(initializer), Ticket(++added_)})->ticket;
}

void InitializerList::Remove(Ticket ticket) {
  std::erase_if(initializers_, [&](const Entry& entry) { return entry.ticket == ticket; });
}

void InitializerList::StartUp() {
  if (starts_ == 0) {
    for (size_t i = 0; i < initializers_.size(); ++i) {
      try {
        if (initializers_[i].initialize) initializers_[i].initialize();
      } catch (...) {
        const std::exception_ptr failure = std::current_exception();
        try {
          TerminateFirst(i);
        } catch (...) {  // the failed start is what the caller must hear of
        }
        std::rethrow_exception(failure);
      }
    }
  }
  ++starts_;
}

void InitializerList::ShutDown() {
  NanoTrellis::Require(starts_ > 0);
  if (--starts_ == 0) TerminateFirst(initializers_.size());
}

void InitializerList::TerminateFirst(size_t count) {
  std::exception_ptr first_failure;
  while (count-- > 0) {
    try {
      if (initializers_[count].terminate) initializers_[count].terminate();
    } catch (...) {
      if (!first_failure) first_failure = std::current_exception();
    }
  }
  if (first_failure) std::rethrow_exception(first_failure);
}

SInitStatusListener::SInitStatusListener() {
  NanoTrellis::Require(!status_listener);
  status_listener = this;
}

SInitStatusListener::~SInitStatusListener() { status_listener = nullptr; }

void SInitStatusListener::Send(uint32_t status) {
  if (status_listener) status_listener->ReceiveStatus(status);
}
