#pragma once

#include <algorithm>
#include <cstddef>
#include <cstdint>
#include <functional>
#include <map>
#include <memory>
#include <typeinfo>
#include <vector>

#include "foundation/exceptions.h"

// Makers of the objects that go along with every layer or image on behalf of other folders. They are registered at
// start-up, before the first owner is made. Each has a slot, by which its object is found in every owner; within a
// slot, a kind of owner can have a maker of its own.
template <class Owner, class Extension, class Kind = int32_t>
class ExtensionRegistry {
 public:
  using Maker = std::function<std::unique_ptr<Extension>(Owner& owner)>;

  // Answers the slot: the first one that is free.
  size_t Register(Maker maker) {
    size_t slot = 0;
    while (slot < slots_.size() && !IsFree(slot)) ++slot;
    if (slot == slots_.size()) slots_.emplace_back();
    slots_[slot].maker = std::move(maker);
    return slot;
  }
  void RegisterForKind(size_t slot, Kind kind, Maker maker) { slots_.at(slot).by_kind[kind] = std::move(maker); }
  // Owners keep the extensions that they have. A slot is free again when all its makers are gone.
  void Unregister(size_t slot) { slots_.at(slot).maker = nullptr; }
  void UnregisterForKind(size_t slot, Kind kind) { slots_.at(slot).by_kind.erase(kind); }

  size_t GetSlotCount() const { return slots_.size(); }
  bool IsFree(size_t slot) const { return !slots_[slot].maker && slots_[slot].by_kind.empty(); }

  // Fails when the slot has nothing for this kind of owner.
  std::unique_ptr<Extension> Make(size_t slot, Owner& owner, Kind kind) const {
    const auto own = slots_[slot].by_kind.find(kind);
    const Maker& maker = own != slots_[slot].by_kind.end() ? own->second : slots_[slot].maker;
    std::unique_ptr<Extension> made = maker ? maker(owner) : nullptr;
    if (!made) NanoTrellis::ThrowNullPointerException();
    return made;
  }

 private:
  struct Slot {
    Maker maker;
    std::map<Kind, Maker> by_kind;
  };

  std::vector<Slot> slots_;
};

// The extensions of one owner, in the order of their slots.
template <class Owner, class Extension>
class ExtensionList {
 public:
  struct Entry {
    size_t slot;
    std::unique_ptr<Extension> extension;

    Extension* operator->() const { return extension.get(); }
    Extension& operator*() const { return *extension; }
  };

  // A maker gets an owner that is still being built: it may look at it, but finds no extension there yet.
  template <class Kind>
  void Create(Owner& owner, const ExtensionRegistry<Owner, Extension, Kind>& registry, Kind kind = {}) {
    std::vector<Entry> made;
    made.reserve(registry.GetSlotCount());
    for (size_t slot = 0; slot < registry.GetSlotCount(); ++slot)
      if (!registry.IsFree(slot)) made.push_back({slot, registry.Make(slot, owner, kind)});
    entries_ = std::move(made);
  }
  void CloneFrom(Owner& owner, const ExtensionList& other) {
    std::vector<Entry> made;
    made.reserve(other.entries_.size());
    for (const Entry& entry : other) made.push_back({entry.slot, entry->Clone(owner)});
    entries_ = std::move(made);
  }
  // Owners of different kinds may hold different classes in a slot, which is then left alone.
  void AssignFrom(const ExtensionList& other) {
    for (const Entry& entry : other) {
      const Extension& source = *entry;
      Extension* own = Get(entry.slot);
      if (own && typeid(*own) == typeid(source)) own->Assign(source);
    }
  }

  Extension* Get(size_t slot) const {
    const auto found = std::ranges::find(entries_, slot, &Entry::slot);
    return found == entries_.end() ? nullptr : found->extension.get();
  }
  auto begin() const { return entries_.begin(); }
  auto end() const { return entries_.end(); }

 private:
  std::vector<Entry> entries_;
};
