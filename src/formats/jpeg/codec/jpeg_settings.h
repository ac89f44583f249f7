#pragma once

#include <array>
#include <optional>
#include <string>
#include <vector>

#include "formats/jpeg/codec/entropy/jpeg_huffman.h"
#include "formats/jpeg/codec/jpeg_codec.h"
#include "formats/jpeg/codec/jpeg_quantization.h"

// Where the Huffman tables of a file come from.
enum class JpegTables {
  kReadyMade,           // the caller's, else built-in ones; one that lacks a code of the picture is made for it instead
  kOptimized,           // made for the picture
  kOptimizedSeparately  // the same for each component; more than two of them don't fit a baseline file
};

// Every choice for a JPEG file. Lists of tables begin with that for luminance; the second one serves the colour
// differences, or without them the components that are smaller than the picture.
struct JpegSettings {
  std::optional<JpegColors> colors{};  // what the pixels are turned into; none: YCbCr of three components
  std::array<McuShare, kMaxJpegComponents> sampling{};  // 1 to 4 blocks either way, and up to 10 in all
  bool blend_chroma = true;                             // smaller components hold means instead of picked samples
  bool precise_chroma = true;                           // colour isn't rounded to 8 bits before it is transformed

  QuantScale quantization{};
  std::vector<QuantSteps> own_steps{};  // instead of the scaled base tables; they are softened as well
  float modulation_coarseness = 1;      // of the steps for blocks where the modulation plane is 0

  int progressive_level = 0;  // 0 sequential, 1 to 4 progressive in different steps
  bool extended = false;      // a sequential file doesn't keep to the baseline
  int restart_interval = 0;   // MCUs between two restart markers; 0 for none
  JpegTables tables = JpegTables::kReadyMade;
  std::vector<HuffmanTable> own_dc_tables{};
  std::vector<HuffmanTable> own_ac_tables{};

  std::vector<JpegSegment> segments{};  // marker segments behind the start of the file
  bool has_extension = true;            // the codec's own segment behind them
  std::string extension_text{};
};
