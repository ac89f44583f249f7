#pragma once

#include <algorithm>
#include <cstddef>
#include <vector>

// An ordered array of pointers that may change, and even be destroyed, while somebody walks it. A walk meets every
// entry that is there when its turn comes, once: entries added behind it too, removed ones no more.
//
//   for (TLiveArray<SListener>::Walk walk(listeners); SListener* listener = walk.Next();) …
template <class T>
class TLiveArray {
 public:
  class Walk;

  TLiveArray() = default;
  ~TLiveArray() {
    for (Walk* walk : walks_) walk->array_ = nullptr;
  }
  TLiveArray(const TLiveArray&) = delete;
  TLiveArray& operator=(const TLiveArray&) = delete;

  size_t Count() const { return entries_.size(); }
  T* operator[](size_t index) const { return entries_[index]; }

  // The index of the first entry that is `entry`, or Count() when it isn't listed.
  size_t Find(const T* entry) const { return std::find(entries_.begin(), entries_.end(), entry) - entries_.begin(); }
  bool Contains(const T* entry) const { return Find(entry) < Count(); }

  void Append(T* entry) { entries_.push_back(entry); }

  void Insert(size_t index, T* entry) {
    entries_.insert(entries_.begin() + index, entry);
    for (Walk* walk : walks_) walk->next_ += walk->next_ > index;
  }

  void RemoveAt(size_t index) {
    entries_.erase(entries_.begin() + index);
    for (Walk* walk : walks_) walk->next_ -= walk->next_ > index;
  }

  // Removes the first entry that is `entry`; false when it isn't listed.
  bool Remove(const T* entry) {
    const size_t index = Find(entry);
    if (index == Count()) return false;
    RemoveAt(index);
    return true;
  }

 private:
  std::vector<T*> entries_;
  std::vector<Walk*> walks_;  // those under way
};

// One pass over a live array, from its first entry on.
template <class T>
class TLiveArray<T>::Walk {
 public:
  explicit Walk(TLiveArray& array) : array_(&array) { array.walks_.push_back(this); }
  ~Walk() {
    if (array_) std::erase(array_->walks_, this);
  }
  Walk(const Walk&) = delete;
  Walk& operator=(const Walk&) = delete;

  // The next entry, or null at the end and once the array is gone.
  T* Next() { return array_ && next_ < array_->Count() ? array_->entries_[next_++] : nullptr; }

 private:
  friend class TLiveArray;

  TLiveArray* array_;
  size_t next_ = 0;  // index of the entry that Next() will return
};
