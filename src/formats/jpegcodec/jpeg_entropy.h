#pragma once

#include <cstdint>
#include <vector>

#include "formats/jpegcodec/jpeg_codec.h"
#include "formats/jpegcodec/jpeg_scan_scripts.h"
#include "formats/jpegcodec/jpeg_symbol_sinks.h"

// One component of a picture on its way into the file.
struct JpegComponent {
  int sampling = 1;  // blocks of an MCU in either direction
  int dc_table = 0;
  int ac_table = 0;  // of a sequential scan
  CoefficientPlane blocks;
};

using JpegComponents = std::vector<JpegComponent>;

// Walk one scan, giving its symbols to `sink`: a SymbolCounter or a SymbolWriter.
template <class Sink>
void CodeSequentialScan(const JpegComponents& components, Sink& sink);
template <class Sink>
void CodeProgressiveScan(const JpegComponents& components, const JpegScan& scan, Sink& sink);

// Calls `code(component, index, block)` for each block of an interleaved scan in the order of the file.
template <class Code>
void ForEachInterleavedBlock(const JpegComponents& components, Code code) {
  const JpegComponent& first = components.front();
  const int mcu_rows = first.blocks.rows / first.sampling, mcu_columns = first.blocks.columns / first.sampling;
  for (int mcu_row = 0; mcu_row < mcu_rows; ++mcu_row)
    for (int mcu_column = 0; mcu_column < mcu_columns; ++mcu_column)
      for (size_t i = 0; i < components.size(); ++i) {
        const int n = components[i].sampling;
        for (int y = 0; y < n; ++y)
          for (int x = 0; x < n; ++x)
            code(components[i], i, components[i].blocks.Block(mcu_row * n + y, mcu_column * n + x));
      }
}
