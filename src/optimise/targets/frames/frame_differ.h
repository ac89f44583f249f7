#pragma once

#include <cstdint>
#include <vector>

#include "optimise/targets/indexed_target.h"

// Compares the frames of an animation as the entries of a palette see them, before any of them is quantized.
class CFrameDiffer {
 public:
  explicit CFrameDiffer(const IndexedTargetSource& source);  // which must outlive the object

  enum class Likeness : uint8_t { kDifferent, kSameEntry, kSamePixel };
  // For each pixel of the rectangle, row by row: how it compares with the frame before, which there must be.
  std::vector<Likeness> CompareWithPrevious(const GRect& rect) const;

  // The bounds of the pixels of the rectangle that differ from the frame before; empty when there are none.
  GRect FindChangedBounds(const GRect& rect) const;
  // The bounds of the pixels that may be seen now but not in the next frame, so that they have to be taken away.
  GRect FindVanishingBounds(const GRect& rect) const;

 private:
  Likeness Compare(NativeQuad now, NativeQuad before) const;
  bool Vanishes(NativeQuad now, NativeQuad next) const;
  int FindEntry(NativeQuad pixel) const;  // transparent pixels have one too

  const IndexedTargetSource& source_;
  const MatteSpec matte_;
};
