#pragma once

#include <atomic>
#include <cstdint>
#include <utility>

// A value whose copies share one body until one of them is written to. Copying costs one atomic increment. A shared
// body never changes: Write() gives its handle a body of its own first. One handle belongs to one thread at a time;
// handles that share a body may live on different threads.
//
// A default-constructed handle holds a default-constructed body. A handle that was moved from is empty: it may only be
// destroyed or assigned to.
template <class Body>
class SharedHandle {
 public:
  SharedHandle() : SharedHandle(std::in_place) {}
  template <class... Args>
  explicit SharedHandle(std::in_place_t, Args&&... args) : counted_(new Counted(std::forward<Args>(args)...)) {}
  SharedHandle(const SharedHandle& other) noexcept : counted_(other.counted_) {
    if (counted_) counted_->count.fetch_add(1, std::memory_order_relaxed);
  }
  SharedHandle(SharedHandle&& other) noexcept : counted_(std::exchange(other.counted_, nullptr)) {}
  SharedHandle& operator=(SharedHandle other) noexcept {
    std::swap(counted_, other.counted_);
    return *this;
  }
  ~SharedHandle() {
    if (counted_ && counted_->count.fetch_sub(1, std::memory_order_acq_rel) == 1) delete counted_;
  }

  const Body& Read() const { return counted_->body; }
  const Body& operator*() const { return counted_->body; }
  const Body* operator->() const { return &counted_->body; }

  // The body for writing; copied first when other handles share it.
  Body& Write() {
    if (IsShared()) *this = SharedHandle(std::in_place, std::as_const(counted_->body));
    return counted_->body;
  }

  bool IsShared() const { return counted_->count.load(std::memory_order_acquire) != 1; }
  bool SharesBodyWith(const SharedHandle& other) const { return counted_ == other.counted_; }

 private:
  struct Counted {
    template <class... Args>
    explicit Counted(Args&&... args) : body(std::forward<Args>(args)...) {}

    std::atomic<uint32_t> count{1};
    Body body;
  };

  Counted* counted_;
};
