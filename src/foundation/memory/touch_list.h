#pragma once

#include <cstddef>
#include <cstdint>

#include "foundation/memory/block_allocator.h"

class LTouchableNode;

// Objects in the order of their use, the one used longest ago first, so that memory is purged where it is missed least.
// A list and its nodes belong to one thread.
class TouchList {
 public:
  TouchList() = default;
  ~TouchList() { Clear(); }
  TouchList(const TouchList&) = delete;
  TouchList& operator=(const TouchList&) = delete;

  LTouchableNode* GetHead() const { return head_; }
  void Clear();  // its nodes then belong to no list

 private:
  friend class LTouchableNode;

  LTouchableNode* head_ = nullptr;
  LTouchableNode* tail_ = nullptr;
};

enum class StandardTouchList { kGeneral, kScratch, kSpare };
TouchList& GetTouchList(StandardTouchList which);  // of this thread

// Belongs to a list, and is linked into it or not. Without a list, linking does nothing.
class LTouchableNode {
 public:
  enum class End { kTail, kHead };

  explicit LTouchableNode(TouchList* list = nullptr) : list_(list) {}
  virtual ~LTouchableNode() { Unlink(); }
  LTouchableNode(const LTouchableNode&) = delete;
  LTouchableNode& operator=(const LTouchableNode&) = delete;

  bool IsLinked() const { return is_linked_; }
  LTouchableNode* GetNext() const { return next_; }

  void SetList(TouchList* list);  // a linked node goes to the new list's tail
  void Touch(End end);            // links it there, wherever it was
  void LinkAtHead() { Touch(End::kHead); }
  void LinkAtTail() { Touch(End::kTail); }
  void Relink(bool at_tail) { at_tail ? LinkAtTail() : Unlink(); }
  void Unlink();

 private:
  TouchList* list_;
  bool is_linked_ = false;
  LTouchableNode* previous_ = nullptr;
  LTouchableNode* next_ = nullptr;
};

// Holds memory that it can do without while it is linked.
class LPurgeable : public LTouchableNode {
 public:
  LPurgeable() : LTouchableNode(&GetTouchList(StandardTouchList::kGeneral)) {}

  virtual void Purge() = 0;
  virtual size_t GetPurgeableSize() const = 0;
  virtual VMBlock DetachHandle() { return nullptr; }  // gives its block away, for somebody who needs one of that size

  void PurgeNow() {
    Unlink();
    Purge();
  }
};

// Frees `bytes` or more if it can: by the first object that is enough alone, else from the head on. Answers how many.
constexpr size_t kPurgeEverything = SIZE_MAX;
size_t PurgeTouchList(TouchList& list, size_t bytes);
VMBlock FindAndPurgeBySize(TouchList& list, size_t size);  // null when nobody gives up a block of just that size
size_t SumPurgeableSizes(const TouchList& list);
inline void ClearTouchList(TouchList& list) { list.Clear(); }
