#pragma once

#include <array>
#include <cstdint>
#include <vector>

inline constexpr std::array<uint8_t, 8> kPngSignature = {0x89, 'P', 'N', 'G', '\r', '\n', 0x1A, '\n'};

// One of the seven pictures that an interlaced PNG file holds one after the other, each finer than those before.
struct PngPass {
  int32_t first_column;
  int32_t first_row;
  int32_t column_step;
  int32_t row_step;
};

inline constexpr std::array<PngPass, 7> kInterlacedPasses = {
    {{0, 0, 8, 8}, {4, 0, 8, 8}, {0, 4, 4, 8}, {2, 0, 4, 4}, {0, 2, 2, 4}, {1, 0, 2, 2}, {0, 1, 1, 2}}};
inline constexpr PngPass kWholePicture = {0, 0, 1, 1};

// A row of one pass, in the order of the file.
struct PngScanline {
  const PngPass* pass;
  int32_t row;     // of the picture
  int32_t pixels;  // how many of its pixels belong to the pass
};

// All rows of the file. Passes without pixels have none.
inline std::vector<PngScanline> ListScanlines(int32_t width, int32_t height, bool interlaced) {
  std::vector<PngScanline> lines;
  const auto add_pass = [&](const PngPass& pass) {
    if (width <= pass.first_column) return;
    const int32_t pixels = (width - pass.first_column - 1) / pass.column_step + 1;
    for (int32_t row = pass.first_row; row < height; row += pass.row_step) lines.push_back({&pass, row, pixels});
  };
  if (!interlaced) {
    add_pass(kWholePicture);
  } else {
    for (const PngPass& pass : kInterlacedPasses) add_pass(pass);
  }
  return lines;
}
