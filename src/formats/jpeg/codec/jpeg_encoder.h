#pragma once

#include <cstdint>
#include <vector>

#include "formats/jpeg/codec/entropy/jpeg_entropy.h"
#include "formats/jpeg/codec/jpeg_extension.h"
#include "formats/jpeg/codec/jpeg_samples.h"
#include "formats/jpeg/codec/jpeg_settings.h"
#include "foundation/parallel.h"
#include "foundation/rounding.h"

struct HuffmanTables;
struct JpegFileBytes;

// Makes a JPEG file of a picture with one to four components: grey, RGB, the four inks, or any others that are stored
// as they are. The picture is handed over in strips, which may come in any order and from several threads at once; then
// Finish gives the file's bytes. Settings that no file can have raise a JpegError.
class JpegEncoder {
 public:
  JpegEncoder(int width, int height, int components, JpegSettings settings);

  int StripCount() const { return DivideUp(height_, StripHeight()); }
  int StripHeight() const { return kBlockSize * layout_.largest.rows; }
  // `rows` are the StripHeight rows from row strip * StripHeight on; the last strip may be lower.
  void EncodeStrip(int strip, const JpegRows& rows);

  std::vector<uint8_t> Finish(const ParallelWatch& watch = {});  // which may throw to give up

 private:
  // What can be coded side by side: some rows of a sequential scan, some restart intervals, or a whole progressive
  // scan.
  struct ScanPiece {
    const JpegScan* scan;
    McuRange range;
  };

  bool IsSequential() const { return settings_.progressive_level == 0; }
  void AddComponents();
  void AddQuantTables();

  void TransformStrip(int strip, const JpegRows& rows);
  using McuBlocks = std::array<std::array<int16_t, kBlockArea>, kMaxMcuBlocks>;
  McuBlocks TransformMcu(const SamplePiece& piece, int mcu, float coarseness) const;
  void KeepMcu(int row, int column, const McuBlocks& blocks);
  float GetMcuCoarseness(const JpegRows& rows, int strip, int mcu) const;

  McuGrid GetGrid(const JpegScan& scan) const;
  std::vector<ScanPiece> CutScans() const;
  template <class Sink>
  void CodePiece(const ScanPiece& piece, Sink& sink) const;
  template <class Sink>
  void CodePieces(const std::vector<ScanPiece>& pieces, std::vector<Sink>& sinks, const ParallelWatch& watch) const;

  void WriteFrame(JpegFileBytes& file) const;
  void WriteScanHeader(JpegFileBytes& file, const JpegScan& scan) const;
  JpegFileBytes MakeHead(const HuffmanTables& tables, std::vector<JpegExtension::ScanMark> marks) const;
  std::vector<uint8_t> PutTogether(const std::vector<ScanPiece>& pieces, const std::vector<SymbolWriter>& writers,
                                   const HuffmanTables& tables) const;

  const int width_;
  const int height_;
  const JpegSettings settings_;
  const SampleLayout layout_;
  const std::vector<JpegScan> scans_;
  std::vector<QuantTable> quant_tables_;
  std::vector<BlockQuantizer> quantizers_;
  JpegComponents components_;
  PackedStrips strips_;  // of a sequential file
};
