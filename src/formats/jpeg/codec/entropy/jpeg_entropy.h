#pragma once

#include <algorithm>
#include <cstdint>
#include <vector>

#include "formats/jpeg/codec/entropy/jpeg_scan_scripts.h"
#include "formats/jpeg/codec/entropy/jpeg_symbol_sinks.h"
#include "formats/jpeg/codec/jpeg_codec.h"
#include "foundation/parallel.h"

inline constexpr int kZeroRun = 0xF0;  // the symbol for sixteen zeros

// One component of a picture on its way into the file.
struct JpegComponent {
  McuShare share;
  int quant_table = 0;
  int huffman_slot = 0;  // for DC coefficients, and for the others in a sequential scan
  CoefficientPlane blocks;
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

// Walk some MCUs of a scan, giving their symbols to `sink`: a SymbolCounter or a SymbolWriter. They begin afresh, as at
// the start of the scan or behind a restart marker; those of a sequential scan may instead follow on from the MCU
// before.
template <class Sink>
void CodeSequentialScan(const JpegComponents& components, const JpegScan& scan, McuRange range, bool follows_on,
                        Sink& sink);
template <class Sink>
void CodeProgressiveScan(const JpegComponents& components, const JpegScan& scan, McuRange range, Sink& sink);

// Calls `code(component, index, block)` for the blocks of a scan of all components, in the order of the file.
template <class Code>
void ForEachInterleavedBlock(const JpegComponents& components, const JpegScan& scan, McuRange range, Code code) {
  McuGrid(components, scan).ForEach(range, [&](int row, int column) {
    for (size_t i = 0; i < components.size(); ++i) {
      const McuShare share = components[i].share;
      for (int y = 0; y < share.rows; ++y)
        for (int x = 0; x < share.columns; ++x)
          code(components[i], i, components[i].blocks.Block(row * share.rows + y, column * share.columns + x));
    }
  });
}
