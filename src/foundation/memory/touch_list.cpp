/*
 * Links objects into lists through pointers in the objects themselves and frees memory from the
 * head on. Touch() moves a node to either end and so decides how soon its turn comes.
 */
#include "foundation/memory/touch_list.h"

#include <algorithm>
#include <vector>

namespace {

// A snapshot, so that purging may unlink nodes during a walk. Purging one object must not destroy
// another one in it.
std::vector<LPurgeable*> ListPurgeables(const TouchList& list) {
  std::vector<LPurgeable*> objects;
  for (LTouchableNode* node = list.GetHead(); node; node = node->GetNext())
    if (auto* const object = dynamic_cast<LPurgeable*>(node)) objects.push_back(object);
  return objects;
}

size_t PurgeAndCount(LPurgeable& object) {
  // Asked first, since a purged object may report 0.
  const size_t size = object.GetPurgeableSize();
  object.PurgeNow();
  return size;
}

}  // namespace

void TouchList::Clear() {
  while (head_) head_->SetList(nullptr);
}

TouchList& GetTouchList(StandardTouchList which) {
  thread_local TouchList lists[3];
  return lists[size_t(which)];
}

void LTouchableNode::SetList(TouchList* list) {
  // Read before Unlink() clears it. Unlink() in turn needs the old list_, so the new one is set
  // after it.
  const bool was_linked = is_linked_;
  Unlink();
  list_ = list;
  if (was_linked) LinkAtTail();
}

void LTouchableNode::Touch(End end) {
  Unlink();
  if (!list_) return;
  // Unlink() left both links null; the one that stays null makes this node the new head or tail
  // below.
  if (end == End::kHead) {
    next_ = list_->head_;
  } else {
    previous_ = list_->tail_;
  }
  (previous_ ? previous_->next_ : list_->head_) = this;
  (next_ ? next_->previous_ : list_->tail_) = this;
  is_linked_ = true;
}

void LTouchableNode::Unlink() {
  if (!is_linked_) return;
  (previous_ ? previous_->next_ : list_->head_) = next_;
  (next_ ? next_->previous_ : list_->tail_) = previous_;
  previous_ = next_ = nullptr;
  is_linked_ = false;
}

size_t PurgeTouchList(TouchList& list, size_t bytes) {
  const std::vector<LPurgeable*> objects = ListPurgeables(list);
  const auto enough =
      std::ranges::find_if(objects, [&](const LPurgeable* object) { return object->GetPurgeableSize() >= bytes; });
  // One object that is enough alone spares the others. With sizes 10, 50 and 200, a wish for 40
  // purges just the 50; a wish for 250 purges the three in turn.
  if (enough != objects.end()) return PurgeAndCount(**enough);
  size_t purged = 0;
  for (LPurgeable* object : objects)
    if (purged < bytes) purged += PurgeAndCount(*object);
  return purged;
}

VMBlock FindAndPurgeBySize(TouchList& list, size_t size) {
  for (LPurgeable* object : ListPurgeables(list)) {
    if (object->GetPurgeableSize() != size) continue;
    // An object that gives no block is passed over for the next of the same size.
    if (const VMBlock block = object->DetachHandle()) return block;
  }
  return nullptr;
}

size_t SumPurgeableSizes(const TouchList& list) {
  size_t sum = 0;
  for (const LPurgeable* object : ListPurgeables(list)) sum += object->GetPurgeableSize();
  return sum;
}
