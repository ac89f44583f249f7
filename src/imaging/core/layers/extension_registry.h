#pragma once

#include <cstddef>
#include <functional>
#include <memory>
#include <vector>

// Makers of the objects that go along with every layer or image on behalf of other folders. All of them are registered
// at start-up, before the first owner is made.
template <class Owner, class Extension>
class ExtensionRegistry {
 public:
  using Maker = std::function<std::unique_ptr<Extension>(Owner& owner)>;

  // The place of the extension in the list of every owner.
  size_t Register(Maker maker) {
    makers_.push_back(std::move(maker));
    return makers_.size() - 1;
  }
  const std::vector<Maker>& GetMakers() const { return makers_; }

 private:
  std::vector<Maker> makers_;
};

// The extensions of one owner, each at the place that its registration gave it.
template <class Owner, class Extension>
class ExtensionList {
 public:
  // A maker gets an owner that is still being built: it may look at it, but finds no extension there yet.
  void Create(Owner& owner, const ExtensionRegistry<Owner, Extension>& registry) {
    std::vector<std::unique_ptr<Extension>> made;
    for (const auto& maker : registry.GetMakers()) made.push_back(maker(owner));
    extensions_ = std::move(made);
  }
  void CloneFrom(Owner& owner, const ExtensionList& other) {
    std::vector<std::unique_ptr<Extension>> made;
    for (const auto& extension : other) made.push_back(extension->Clone(owner));
    extensions_ = std::move(made);
  }
  void AssignFrom(const ExtensionList& other) {
    for (size_t slot = 0; slot < other.extensions_.size(); ++slot)
      if (Extension* extension = Get(slot)) extension->Assign(*other.extensions_[slot]);
  }

  Extension* Get(size_t slot) const { return slot < extensions_.size() ? extensions_[slot].get() : nullptr; }
  auto begin() const { return extensions_.begin(); }
  auto end() const { return extensions_.end(); }

 private:
  std::vector<std::unique_ptr<Extension>> extensions_;
};
