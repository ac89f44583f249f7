#pragma once

#include <cstdint>
#include <vector>

#include "formats/jpeg/codec/jpeg_codec.h"
#include "formats/jpeg/codec/jpeg_scan_scripts.h"
#include "formats/jpeg/codec/jpeg_symbol_sinks.h"

// One component of a picture on its way into the file.
struct JpegComponent {
  int sampling = 1;  // blocks of an MCU in either direction
  int dc_table = 0;
  int ac_table = 0;  // of a sequential scan
  CoefficientPlane blocks;
};

using JpegComponents = std::vector<JpegComponent>;

// Some rows of MCUs, up to `end`.
struct McuRows {
  int first;
  int end;
};

inline int CountMcuRows(const JpegComponents& components) {
  return components.front().blocks.rows / components.front().sampling;
}

// Walk one scan, giving its symbols to `sink`: a SymbolCounter or a SymbolWriter. A sequential scan can be walked in
// pieces, whose symbols follow on from each other.
template <class Sink>
void CodeSequentialScan(const JpegComponents& components, McuRows rows, Sink& sink);
template <class Sink>
void CodeProgressiveScan(const JpegComponents& components, const JpegScan& scan, Sink& sink);

// Calls `code(component, index, block)` for each block of an interleaved scan in the order of the file.
template <class Code>
void ForEachInterleavedBlock(const JpegComponents& components, McuRows rows, Code code) {
  const int mcu_columns = components.front().blocks.columns / components.front().sampling;
  for (int mcu_row = rows.first; mcu_row < rows.end; ++mcu_row)
    for (int mcu_column = 0; mcu_column < mcu_columns; ++mcu_column)
      for (size_t i = 0; i < components.size(); ++i) {
        const int n = components[i].sampling;
        for (int y = 0; y < n; ++y)
          for (int x = 0; x < n; ++x)
            code(components[i], i, components[i].blocks.Block(mcu_row * n + y, mcu_column * n + x));
      }
}
