#pragma once

#include <array>
#include <cstdint>
#include <stdexcept>
#include <vector>

// What the encoder and the decoder of JPEG files share: the picture's geometry, its coefficients, their failure.

inline constexpr int kBlockSize = 8;
inline constexpr int kBlockArea = 64;
inline constexpr int kMaxJpegSide = 65535;  // sizes have 16 bits in a file

// A picture that can't be coded, or a file that is damaged or of an unknown kind.
class JpegError : public std::runtime_error {
 public:
  using std::runtime_error::runtime_error;
};

// The quantised coefficients of one component: blocks in rows, 64 coefficients each in zigzag order.
// The planes cover whole MCUs, so they may hold more blocks than the component has of its own.
struct CoefficientPlane {
  int own_columns = 0;  // blocks that hold samples of the picture
  int own_rows = 0;
  int columns = 0;
  int rows = 0;
  std::vector<int16_t> coefficients;

  CoefficientPlane() = default;
  CoefficientPlane(int own_columns, int own_rows, int columns, int rows)
      : own_columns(own_columns),
        own_rows(own_rows),
        columns(columns),
        rows(rows),
        coefficients(size_t(columns) * size_t(rows) * kBlockArea) {}

  int16_t* Block(int row, int column) {
    return coefficients.data() + (size_t(row) * size_t(columns) + size_t(column)) * kBlockArea;
  }
  const int16_t* Block(int row, int column) const { return const_cast<CoefficientPlane*>(this)->Block(row, column); }
};

// A whole marker segment as the file holds it: FF, the code, the length, the content.
using JpegSegment = std::vector<uint8_t>;
