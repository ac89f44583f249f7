#pragma once

#include <utility>

// Gives a variable its value back at the end of a block, however the block ends.
template <class T>
class StValueRestorer {
 public:
  explicit StValueRestorer(T& place) : place_(place), saved_(place) {}
  StValueRestorer(T& place, T meanwhile) : place_(place), saved_(std::exchange(place, std::move(meanwhile))) {}
  ~StValueRestorer() { place_ = std::move(saved_); }
  StValueRestorer(const StValueRestorer&) = delete;
  StValueRestorer& operator=(const StValueRestorer&) = delete;

 private:
  T& place_;
  T saved_;
};
