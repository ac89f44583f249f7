/*
 * Keeps a list of the living CTossable objects, which enter and leave it in their constructor and
 * destructor, and lets TossAll() go through it. The mutex is held throughout, so other threads
 * can't make or destroy such objects meanwhile.
 */
#include "foundation/memory/purgeable.h"

#include <algorithm>
#include <mutex>
#include <new>
#include <vector>

namespace {

struct Registry {
  std::recursive_mutex mutex;  // tossing may destroy other objects of the registry
  std::vector<CTossable*> objects;
  bool tossing = false;
};

Registry& GetRegistry() {
  static Registry registry;
  return registry;
}

}  // namespace

CTossable::CTossable() {
  Registry& registry = GetRegistry();
  const std::lock_guard lock(registry.mutex);
  registry.objects.push_back(this);
}

CTossable::~CTossable() {
  Registry& registry = GetRegistry();
  const std::lock_guard lock(registry.mutex);
  std::erase(registry.objects, this);
}

void TossAll() {
  Registry& registry = GetRegistry();
  const std::lock_guard lock(registry.mutex);
  // Reached when a Toss() calls TossAll() itself.
  if (registry.tossing) return;
  registry.tossing = true;
  // A copy, since Toss() may change the list. Each pointer is looked up in the list before use.
  const std::vector<CTossable*> objects = registry.objects;
  for (CTossable* object : objects) {
    const bool alive = std::find(registry.objects.begin(), registry.objects.end(), object) != registry.objects.end();
    try {
      if (alive && object->IsTossable()) object->Toss();
    } catch (...) {  // what the others can free is still worth having
    }
  }
  registry.tossing = false;
}

void TossAndThrowBadAlloc() {
  TossAll();
  throw std::bad_alloc();
}
