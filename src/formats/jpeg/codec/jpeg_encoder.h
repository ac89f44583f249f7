#pragma once

#include <array>
#include <cstdint>
#include <span>
#include <vector>

#include "formats/jpeg/codec/jpeg_codec.h"
#include "formats/jpeg/codec/jpeg_entropy.h"
#include "formats/jpeg/codec/jpeg_quantization.h"
#include "foundation/parallel.h"

struct SamplePlane;

struct JpegSettings {
  QuantScale quantization;
  bool subsampled = false;            // colour at half the size in both directions
  bool optimized = false;             // Huffman tables made for the picture
  int progressive_level = 0;          // 0 sequential, 1 to 3 progressive with more steps each
  float modulation_range = 0;         // how much coarser blocks get where the modulation plane is 0
  std::vector<JpegSegment> segments;  // marker segments behind the start of the file
};

// Rows of a picture, one plane a component; behind them the modulation plane, or null.
struct JpegRows {
  std::array<const uint8_t*, 3> planes{};
  const uint8_t* modulation = nullptr;
  ptrdiff_t row_bytes = 0;
};

// Makes a JPEG file of a grey (1 component) or RGB (3 components) picture. The picture is handed over in strips,
// which may come in any order and from several threads at once; then Finish gives the file's bytes.
class JpegEncoder {
 public:
  JpegEncoder(int width, int height, int components, JpegSettings settings);

  int StripCount() const { return (height_ + StripHeight() - 1) / StripHeight(); }
  int StripHeight() const { return kBlockSize * sampling_; }
  // `rows` are the StripHeight rows from row strip * StripHeight on; the last strip may be lower.
  void EncodeStrip(int strip, const JpegRows& rows);

  std::vector<uint8_t> Finish(const ParallelWatch& watch = {});  // which may throw to give up

 private:
  void EncodePiece(const SamplePlane& plane, size_t component, int strip, int left, int height, const JpegRows& rows);
  void FillOutsideBlocks();

  // What can be coded side by side: some rows of the sequential scan, or a whole progressive one.
  struct ScanPiece {
    const JpegScan* scan;
    McuRows rows;
  };
  std::vector<ScanPiece> CutScans(std::span<const JpegScan> scans) const;
  template <class Sink>
  void CodePieces(const std::vector<ScanPiece>& pieces, std::vector<Sink>& sinks, const ParallelWatch& watch) const;
  void ChooseTables(const SymbolCounter& counts);
  void WriteFrame(std::vector<uint8_t>& file) const;
  void WriteHuffmanTables(std::vector<uint8_t>& file) const;
  SymbolWriter MakeWriter() const;

  const int width_;
  const int height_;
  const JpegSettings settings_;
  const int sampling_;  // luminance blocks of an MCU in either direction
  std::vector<QuantTable> quant_tables_;
  std::vector<BlockQuantizer> quantizers_;
  JpegComponents components_;
  std::vector<HuffmanTable> dc_tables_;
  std::vector<HuffmanTable> ac_tables_;
};
