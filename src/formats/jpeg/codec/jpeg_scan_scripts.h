#pragma once

#include <cstdint>
#include <span>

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

namespace jpeg_scripts {

// Sharp at once, in bands.
inline constexpr JpegScan kGray1[] = {
    {0, 1, 0, 0, 0, 0, 0, true}, {0, 1, 1, 5, 0, 0, 0, true}, {0, 1, 6, 63, 0, 0, 1, true}};
inline constexpr JpegScan kColor1[] = {{0, 3, 0, 0, 0, 0, 0, false},  {1, 1, 1, 5, 0, 0, 0, false},
                                       {2, 1, 1, 5, 0, 0, 0, true},   {0, 1, 1, 5, 0, 0, 0, true},
                                       {1, 1, 6, 63, 0, 0, 2, false}, {2, 1, 6, 63, 0, 0, 2, false},
                                       {0, 1, 6, 63, 0, 0, 1, true}};

// The lowest bit of the AC coefficients comes last.
inline constexpr JpegScan kGray2[] = {{0, 1, 0, 0, 0, 0, 0, true},
                                      {0, 1, 1, 5, 0, 1, 0, true},
                                      {0, 1, 6, 63, 0, 1, 1, true},
                                      {0, 1, 1, 63, 1, 0, 2, true}};
inline constexpr JpegScan kColor2[] = {{0, 3, 0, 0, 0, 0, 0, false},  {1, 1, 1, 5, 0, 1, 0, false},
                                       {2, 1, 1, 5, 0, 1, 0, false},  {0, 1, 1, 5, 0, 1, 0, true},
                                       {1, 1, 6, 63, 0, 1, 2, false}, {2, 1, 6, 63, 0, 1, 2, false},
                                       {0, 1, 6, 63, 0, 1, 1, true},  {1, 1, 1, 63, 1, 0, 3, false},
                                       {2, 1, 1, 63, 1, 0, 3, false}, {0, 1, 1, 63, 1, 0, 3, true}};

// The two lowest bits come in scans of their own.
inline constexpr JpegScan kGray3[] = {{0, 1, 0, 0, 0, 1, 0, false}, {0, 1, 1, 5, 0, 2, 0, true},
                                      {0, 1, 6, 63, 0, 2, 1, true}, {0, 1, 1, 63, 2, 1, 2, false},
                                      {0, 1, 0, 0, 1, 0, 0, true},  {0, 1, 1, 63, 1, 0, 2, true}};
inline constexpr JpegScan kColor3[] = {
    {0, 3, 0, 0, 0, 1, 0, false},  {0, 1, 1, 5, 0, 2, 0, false},  {1, 1, 1, 5, 0, 2, 0, false},
    {2, 1, 1, 5, 0, 2, 0, true},   {1, 1, 6, 63, 0, 2, 2, false}, {2, 1, 6, 63, 0, 2, 2, false},
    {0, 1, 6, 63, 0, 2, 1, true},  {0, 1, 1, 63, 2, 1, 3, false}, {1, 1, 1, 63, 2, 1, 3, false},
    {2, 1, 1, 63, 2, 1, 3, false}, {0, 3, 0, 0, 1, 0, 0, true},   {0, 1, 1, 63, 1, 0, 3, false},
    {1, 1, 1, 63, 1, 0, 3, false}, {2, 1, 1, 63, 1, 0, 3, true}};

}  // namespace jpeg_scripts

inline constexpr int kMaxProgressiveLevel = 3;

// The scans of a progressive file: more and finer steps with each level from 1 to 3.
inline std::span<const JpegScan> ProgressiveScans(int components, int level) {
  using namespace jpeg_scripts;
  const bool gray = components == 1;
  switch (level) {
    case 1:
      return gray ? std::span<const JpegScan>(kGray1) : kColor1;
    case 2:
      return gray ? std::span<const JpegScan>(kGray2) : kColor2;
    default:
      return gray ? std::span<const JpegScan>(kGray3) : kColor3;
  }
}
