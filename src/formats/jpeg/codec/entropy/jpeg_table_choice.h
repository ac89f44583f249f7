#pragma once

#include <vector>

#include "formats/jpeg/codec/entropy/jpeg_symbol_sinks.h"
#include "formats/jpeg/codec/jpeg_settings.h"

// The Huffman tables of a file, by slot.
struct HuffmanTables {
  std::vector<HuffmanTable> dc;
  std::vector<HuffmanTable> ac;
};

// Tables with a code for every counted symbol, of the kind that the settings ask for. Raises a JpegError when the
// caller's own are too few or unusable.
HuffmanTables ChooseTables(const JpegSettings& settings, const SymbolCounter& counts);
