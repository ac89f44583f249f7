#pragma once

#include <algorithm>
#include <cstdint>
#include <optional>
#include <span>
#include <stdexcept>
#include <vector>

#include "foundation/rounding.h"
#include "platform/memory.h"

// What the encoder and the decoder of JPEG files share: the picture's geometry, its coefficients, their failure.

inline constexpr int kBlockSize = 8;
inline constexpr int kBlockArea = 64;
inline constexpr int kMaxJpegSide = 65535;  // sizes have 16 bits in a file
inline constexpr int kMaxJpegComponents = 4;
inline constexpr int kMaxMcuBlocks = 10;

// A picture that can't be coded, or a file that is damaged or of an unknown kind.
class JpegError : public std::runtime_error {
 public:
  using std::runtime_error::runtime_error;
};

inline void CheckJpeg(bool good, const char* fault) {
  if (!good) throw JpegError(fault);
}

// What the components of a picture stand for.
enum class JpegColors : uint8_t { kAsStored, kYCbCr, kYCCK };

// The same for so many components, from what a file or a caller has said about it, if anything.
inline JpegColors ResolveColors(std::optional<JpegColors> stated, size_t components) {
  if (!stated) return components == 3 ? JpegColors::kYCbCr : JpegColors::kAsStored;
  CheckJpeg(*stated <= JpegColors::kYCbCr || (*stated == JpegColors::kYCCK && components == 4), "kind of colours");
  if (*stated == JpegColors::kAsStored || components < 3) return JpegColors::kAsStored;
  return components == 3 ? JpegColors::kYCbCr : JpegColors::kYCCK;
}

inline constexpr int kMaxShare = 4;

// How many blocks of a component an MCU holds.
struct McuShare {
  int columns = 1;
  int rows = 1;

  int Count() const { return columns * rows; }

  // Widens the largest share of a picture by that of a further component, which must be a possible one.
  void Include(McuShare share) {
    CheckJpeg(std::min(share.columns, share.rows) >= 1 && std::max(share.columns, share.rows) <= kMaxShare,
              "sampling of a component");
    *this = {std::max(columns, share.columns), std::max(rows, share.rows)};
  }

  friend bool operator==(const McuShare&, const McuShare&) = default;
};

// The quantised coefficients of one component: blocks in rows, 64 coefficients each in zigzag order.
// The planes cover whole MCUs, so they may hold more blocks than the component has of its own.
struct CoefficientPlane {
  int own_columns = 0;  // blocks that hold samples of the picture
  int own_rows = 0;
  int columns = 0;
  int rows = 0;
  std::vector<int16_t, platform::ClearedAllocator<int16_t>> coefficients;

  CoefficientPlane() = default;
  // `largest` is the share of the components that hold a sample for each pixel.
  CoefficientPlane(int width, int height, McuShare share, McuShare largest)
      : own_columns(DivideUp(DivideUp(width * share.columns, largest.columns), kBlockSize)),
        own_rows(DivideUp(DivideUp(height * share.rows, largest.rows), kBlockSize)),
        columns(DivideUp(width, kBlockSize * largest.columns) * share.columns),
        rows(DivideUp(height, kBlockSize * largest.rows) * share.rows),
        coefficients(size_t(columns) * size_t(rows) * kBlockArea) {}

  int16_t* Block(int row, int column) {
    return coefficients.data() + (size_t(row) * size_t(columns) + size_t(column)) * kBlockArea;
  }
  const int16_t* Block(int row, int column) const { return const_cast<CoefficientPlane*>(this)->Block(row, column); }
};

enum class JpegMarker : uint16_t {
  kStart = 0xFFD8,
  kEnd = 0xFFD9,
  kScan = 0xFFDA,
  kQuantTables = 0xFFDB,
  kHuffmanTables = 0xFFC4,
  kRestartInterval = 0xFFDD,
  kRestart0 = 0xFFD0,
  kRestart7 = 0xFFD7,
  kBaselineFrame = 0xFFC0,
  kExtendedFrame = 0xFFC1,
  kProgressiveFrame = 0xFFC2,
  kApp0 = 0xFFE0,
  kApp1 = 0xFFE1,
  kApp2 = 0xFFE2,
  kApp3 = 0xFFE3,
  kApp12 = 0xFFEC,
  kApp13 = 0xFFED,
  kApp14 = 0xFFEE,
  kApp15 = 0xFFEF,
  kComment = 0xFFFE,
};

// A whole marker segment as the file holds it: FF, the code, the length, the content.
using JpegSegment = std::vector<uint8_t>;

// The same in a file that is being read.
struct JpegSegmentContent {
  JpegMarker marker;
  std::span<const uint8_t> content;
};

// Whether one of the four bytes is FF, which begins a marker unless 00 follows.
constexpr bool HasFf(uint32_t word) {
  const uint32_t inverted = ~word;  // an FF is now a zero byte
  return ((inverted - 0x01010101u) & ~inverted & 0x80808080u) != 0;
}
