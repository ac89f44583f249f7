#pragma once

#include <cstdint>
#include <vector>

#include "webdoc/slices/slice_list.h"

// Which slices a walk yields. kEvery and kNotSets also take slices of unknown origin.
namespace SliceMask {
inline constexpr uint32_t kUser = 0x0001;
inline constexpr uint32_t kAutomatic = 0x0002;
inline constexpr uint32_t kLayer = 0x0004;
inline constexpr uint32_t kTables = 0x0010;  // whatever their origin
inline constexpr uint32_t kSets = 0x0020;
inline constexpr uint32_t kNotNull = 0x10000;  // leaves out the null slice

inline constexpr uint32_t kEvery = 0xFFFF;
inline constexpr uint32_t kNotSets = kEvery & ~kSets;
inline constexpr uint32_t kUserAndLayer = kUser | kLayer;
}  // namespace SliceMask

// Walks the slices of a list and, as deep as told, of its nested lists: the owner of a list first, then its members,
// also those of an owner that the mask leaves out. The walk sees the list as it was at the beginning, whatever happens
// to it meanwhile.
//
//   for (const Vireo::Slice& slice : SliceIterator(list, SliceDepth::kAll, SliceMask::kNotSets)) …
class SliceIterator {
 public:
  SliceIterator(const Vireo::SliceList& list, SliceDepth depth, uint32_t mask);

  bool Next();  // also goes to the first slice
  const Vireo::Slice& Current() const;

  class Position {
   public:
    explicit Position(SliceIterator& walk) : walk_(walk), more_(walk.Next()) {}
    const Vireo::Slice& operator*() const { return walk_.Current(); }
    Position& operator++() {
      more_ = walk_.Next();
      return *this;
    }
    friend bool operator==(const Position& position, std::default_sentinel_t) { return !position.more_; }

   private:
    SliceIterator& walk_;
    bool more_;
  };
  Position begin() { return Position(*this); }
  std::default_sentinel_t end() const { return {}; }

 private:
  struct Level {
    const std::vector<Vireo::Slice>* slices;
    size_t index;
  };

  void Step();

  Vireo::SliceList list_;  // keeps alive what the levels point to
  SliceDepth depth_;
  uint32_t mask_;
  std::vector<Level> levels_;
  bool started_ = false;
};

// Walks the lists of a list's own tables and sets.
class NestedListIterator {
 public:
  explicit NestedListIterator(const Vireo::SliceList& list)
      : owners_(list, SliceDepth::kOwn, SliceMask::kTables | SliceMask::kSets) {}

  bool Next();  // also goes to the first list
  const Vireo::SliceList& Current() const { return owners_.Current().GetNestedSliceList(); }

 private:
  SliceIterator owners_;
};
