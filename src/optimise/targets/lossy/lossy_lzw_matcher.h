#pragma once

#include <cstdint>
#include <span>
#include <vector>

#include "formats/gif/lzw_codes.h"
#include "foundation/values/native_quad.h"

// Knows which runs of palette entries the encoder of a GIF will find in its table, while the entries are still being
// chosen: a pixel that goes on with a known run costs no code of its own.
class CLossyLzwMatcher {
 public:
  // `colors` are those that pixels are compared with, one for each entry; `root_bits` is for the palette of the file.
  CLossyLzwMatcher(std::span<const NativeQuad> colors, int root_bits);

  // The entry nearest to the colour among those with which the current run can go on; -1 when none is nearer than
  // `tolerance`, a squared distance as CNearestColorCache measures it. Transparent entries don't count, but where the
  // file writes one in place of the entry `hole` (-1 for none), which the frame before shows there.
  int FindContinuation(NativeQuad color, int64_t tolerance, int hole) const;
  bool CanContinueWith(int entry) const { return current_ != kNone && FindChild(entry) != kNone; }

  void Take(int entry);  // by the next pixel

  // After the last pixel: the bytes that the encoder will write for all of them, with the blocks around its codes.
  int64_t FinishCount();

 private:
  static constexpr int32_t kNone = -1;

  // A run that the encoder knows: that of its parent and one entry more.
  struct Run {
    int32_t entry;
    int32_t last_child = kNone;
    int32_t elder_sibling = kNone;
  };

  void Clear();
  int32_t FindChild(int entry) const;
  void AddChild(int entry);

  std::vector<NativeQuad> colors_;
  LzwCodeWidth codes_;
  std::vector<Run> runs_;  // those of one entry first
  int32_t current_ = kNone;
  int64_t bits_ = 0;
};
