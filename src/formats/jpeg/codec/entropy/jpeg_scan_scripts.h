#pragma once

#include <cstdint>
#include <vector>

// One pass over the coefficients: which components, which part of the zigzag order, which bits of each coefficient.
struct JpegScan {
  uint8_t first_component;
  uint8_t components;
  uint8_t first_coefficient;
  uint8_t last_coefficient;
  uint8_t already_sent;  // bits of earlier scans: 0, or the bit above `lowest_bit`
  uint8_t lowest_bit;
  uint8_t ac_table;
  bool mark_end;  // a preview can be shown from here: the file says where this scan ends
};

inline constexpr int kMaxProgressiveLevel = 4;

// The scans of a file. Level 0 is the one scan of a sequential file; the levels from 1 on are progressive, and raise a
// JpegError for two components.
std::vector<JpegScan> MakeScanScript(int components, int level);
