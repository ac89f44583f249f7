#pragma once

#include <algorithm>
#include <cstdint>
#include <vector>

#include "formats/jpeg/codec/entropy/jpeg_packed_strips.h"
#include "formats/jpeg/codec/entropy/jpeg_scan_scripts.h"
#include "formats/jpeg/codec/entropy/jpeg_symbol_sinks.h"
#include "formats/jpeg/codec/jpeg_codec.h"
#include "foundation/parallel.h"

inline constexpr int kZeroRun = 0xF0;  // the symbol for sixteen zeros

// One component of a picture on its way into the file.
struct JpegComponent {
  McuShare share;
  int quant_table = 0;
  int huffman_slot = 0;       // for DC coefficients, and for the others in a sequential scan
  CoefficientPlane blocks{};  // only of a progressive file
};

using JpegComponents = std::vector<JpegComponent>;

// Some MCUs of a scan up to `end`, counted in the order of the file.
struct McuRange {
  int first;
  int end;
};

// The MCUs of a scan lie in rows. A component that comes alone has MCUs of one block, and none beyond the picture.
struct McuGrid {
  int columns;
  int rows;

  McuGrid(int across, int down) : columns(across), rows(down) {}
  McuGrid(const JpegComponents& components, const JpegScan& scan) {
    const JpegComponent& first = components[scan.first_component];
    columns = scan.components == 1 ? first.blocks.own_columns : first.blocks.columns / first.share.columns;
    rows = scan.components == 1 ? first.blocks.own_rows : first.blocks.rows / first.share.rows;
  }

  int Count() const { return columns * rows; }

  // Calls `visit(row, column)` for each MCU of the range.
  template <class Visit>
  void ForEach(McuRange range, Visit visit) const {
    for (int row = range.first / columns; row * columns < range.end; ++row) {
      EndPieceIfGivenUp();
      const int end = std::min(columns, range.end - row * columns);
      for (int column = std::max(0, range.first - row * columns); column < end; ++column) visit(row, column);
    }
  }
};

// Give the symbols of some MCUs of a scan to `sink`: a SymbolCounter or a SymbolWriter. A sequential scan has all
// components. Its range begins with an interval when there are restart markers, and with a strip when there are none.
template <class Sink>
void CodeSequentialScan(const JpegComponents& components, const PackedStrips& strips, int restart_interval,
                        McuRange range, Sink& sink);
// Here the range is a whole scan or interval.
template <class Sink>
void CodeProgressiveScan(const JpegComponents& components, const JpegScan& scan, McuRange range, Sink& sink);
