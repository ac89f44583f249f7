#include "formats/jpeg/codec/jpeg_encoder.h"

#include <algorithm>
#include <cstring>
#include <span>
#include <string_view>

#include "formats/jpeg/codec/jpeg_dct.h"
#include "formats/jpeg/codec/jpeg_samples.h"
#include "formats/jpeg/codec/jpeg_scan_scripts.h"
#include "foundation/parallel.h"

namespace {

using Bytes = std::vector<uint8_t>;

void Put16(Bytes& bytes, size_t value) {
  bytes.push_back(uint8_t(value >> 8));
  bytes.push_back(uint8_t(value));
}

void Put32(Bytes& bytes, size_t value) {
  Put16(bytes, value >> 16);
  Put16(bytes, value);
}

void Append(Bytes& bytes, std::span<const uint8_t> more) { bytes.insert(bytes.end(), more.begin(), more.end()); }

void PutMarker(Bytes& bytes, JpegMarker marker) { Put16(bytes, size_t(marker)); }

// The first of the built-in tables that suit a scale.
int DcTableSet(float scale) { return scale >= 1.453125f ? 0 : scale >= 0.75f ? 2 : scale >= 0.125f ? 4 : 6; }
int AcTableSet(float scale) { return scale < 0.03125f ? 8 : DcTableSet(scale); }

// How much finer than its neighbours a block is kept: 1 where its modulation samples are all 255.
float BlockGain(const JpegRows& rows, int top, int left, int height, int width, float range) {
  const int bottom = std::min(top + kBlockSize, height), right = std::min(left + kBlockSize, width);
  int sum = 0;
  for (int y = top; y < bottom; ++y)
    for (int x = left; x < right; ++x) sum += rows.modulation[y * rows.row_bytes + x];
  const float mean = float(sum) / float((bottom - top) * (right - left) * 255);
  return 1 / (1 + (1 - mean) * range);
}

// Offsets of the ends of marked scans, so that a reader can stop at a good preview. They count from the file's start.
struct ScanMark {
  uint8_t scan;
  size_t end;
};

// The record of marked scans: its kind, length and count, then all scan numbers, then all offsets.
Bytes MakeScanMarkRecord(const std::vector<ScanMark>& marks) {
  Bytes record;
  if (marks.size() < 2) return record;
  constexpr uint8_t kKind = 3;
  record.push_back(kKind);
  Put16(record, 5 * marks.size() + 1);
  record.push_back(uint8_t(marks.size()));
  for (const ScanMark& mark : marks) record.push_back(mark.scan);
  for (const ScanMark& mark : marks) Put32(record, mark.end);
  return record;
}

void WriteExtensionSegment(Bytes& file, bool color_transform, const Bytes& record) {
  PutMarker(file, JpegMarker::kApp14);
  Put16(file, 14 + record.size());
  for (char c : kJpegExtensionName) file.push_back(uint8_t(c));
  Put16(file, 100);         // version
  Put32(file, 0xC0000000);  // colour was averaged, and with more than 8 bits
  file.push_back(color_transform);
  Append(file, record);
}

void WriteScanHeader(Bytes& file, const JpegComponents& components, const JpegScan& scan, bool sequential) {
  PutMarker(file, JpegMarker::kScan);
  Put16(file, 6 + 2 * scan.components);
  file.push_back(scan.components);
  for (int i = scan.first_component; i < scan.first_component + scan.components; ++i) {
    const int ac_table = sequential ? components[i].ac_table : scan.ac_table;
    file.push_back(uint8_t(i + 1));
    file.push_back(uint8_t((scan.first_coefficient == 0 ? components[i].dc_table << 4 : 0) | ac_table));
  }
  file.push_back(scan.first_coefficient);
  file.push_back(scan.last_coefficient);
  file.push_back(uint8_t(scan.already_sent << 4 | scan.lowest_bit));
}

}  // namespace

JpegEncoder::JpegEncoder(int width, int height, int components, JpegSettings settings)
    : width_(width),
      height_(height),
      settings_(std::move(settings)),
      sampling_(settings_.subsampled && components == 3 ? 2 : 1) {
  if (width < 1 || height < 1 || width > kMaxJpegSide || height > kMaxJpegSide) throw JpegError("picture size");
  if (components != 1 && components != 3) throw JpegError("number of components");

  quant_tables_.push_back(MakeLuminanceTable(settings_.quantization));
  if (components == 3) quant_tables_.push_back(MakeChrominanceTable(settings_.quantization, sampling_ == 2));
  for (const QuantTable& table : quant_tables_) quantizers_.emplace_back(table);

  const McuShare largest = {sampling_, sampling_};
  components_.push_back({sampling_, 0, 0, CoefficientPlane(width, height, largest, largest)});
  for (int i = 1; i < components; ++i)
    components_.push_back({1, 1, 1, CoefficientPlane(width, height, {1, 1}, largest)});
}

void JpegEncoder::EncodeStrip(int strip, const JpegRows& rows) {
  const int height = std::min(StripHeight(), height_ - strip * StripHeight());
  SamplePiece piece;
  for (int left = 0; left < width_; left += SamplePiece::kMaxWidth) {
    piece.Fill(rows, left, std::min(SamplePiece::kMaxWidth, width_ - left), height, int(components_.size()),
               sampling_ == 2);
    for (size_t i = 0; i < components_.size(); ++i) EncodePiece(piece[i], i, strip, left, height, rows);
  }
}

void JpegEncoder::EncodePiece(const SamplePlane& plane, size_t index, int strip, int left, int height,
                              const JpegRows& rows) {
  JpegComponent& component = components_[index];
  const BlockQuantizer& quantizer = quantizers_[std::min<size_t>(index, 1)];
  const int first_column = left * component.sampling / (kBlockSize * sampling_);
  for (int top = 0; top < plane.height; top += kBlockSize) {
    int16_t* out = component.blocks.Block(strip * component.sampling + top / kBlockSize, first_column);
    for (int x = 0; x < plane.width; x += kBlockSize, out += kBlockArea) {
      alignas(32) float block[kBlockArea];
      for (int y = 0; y < kBlockSize; ++y)
        std::memcpy(block + y * kBlockSize, plane.Row(top + y) + x, kBlockSize * sizeof(float));
      ForwardDct(block);
      const bool modulated = rows.modulation && sampling_ == 1;
      const float gain = modulated ? BlockGain(rows, top, left + x, height, width_, settings_.modulation_range) : 1.0f;
      quantizer.Quantize(block, gain, out);
    }
  }
}

// Blocks of an MCU that lie beyond the picture repeat the value before them, which takes one short code.
void JpegEncoder::FillOutsideBlocks() {
  CoefficientPlane& plane = components_[0].blocks;
  for (int row = 0; row < plane.rows; ++row)
    for (int column = row < plane.own_rows ? plane.own_columns : 0; column < plane.columns; ++column) {
      const bool first_in_row = column % sampling_ == 0;
      const int16_t* before =
          first_in_row ? plane.Block(row - 1, column + sampling_ - 1) : plane.Block(row, column - 1);
      int16_t* block = plane.Block(row, column);
      std::fill_n(block, kBlockArea, int16_t(0));
      block[0] = before[0];
    }
}

SymbolWriter JpegEncoder::MakeWriter() const {
  SymbolWriter writer;
  for (size_t i = 0; i < dc_tables_.size(); ++i) writer.dc[i] = HuffmanCodes(dc_tables_[i]);
  for (size_t i = 0; i < ac_tables_.size(); ++i) writer.ac[i] = HuffmanCodes(ac_tables_[i]);
  return writer;
}

// The built-in tables lack codes for large values where they aren't expected; such a picture gets its own tables.
void JpegEncoder::ChooseTables(const SymbolCounter& counts) {
  const int dc_slots = components_.size() > 1 ? 2 : 1;
  const auto used = [](const SymbolCounts& slot) {
    return std::any_of(slot.begin(), slot.end(), [](uint32_t n) { return n > 0; });
  };
  int ac_slots = kMaxHuffmanSlots;
  while (ac_slots > 0 && !used(counts.ac[ac_slots - 1])) --ac_slots;

  const auto choose = [&](SymbolKind kind, int slots, int set, const auto& all_counts) {
    std::vector<HuffmanTable> tables;
    for (int i = 0; i < slots; ++i) {
      const bool built_in = !settings_.optimized && settings_.progressive_level == 0 &&
                            HuffmanCodes(BuiltInTable(kind, set + i)).Covers(all_counts[i]);
      tables.push_back(built_in ? BuiltInTable(kind, set + i) : MakeOptimalTable(all_counts[i], kind));
    }
    return tables;
  };
  const float scale = settings_.quantization.scale;
  dc_tables_ = choose(SymbolKind::kDc, dc_slots, DcTableSet(scale), counts.dc);
  ac_tables_ = choose(SymbolKind::kAc, ac_slots, AcTableSet(scale), counts.ac);
}

void JpegEncoder::WriteFrame(Bytes& file) const {
  PutMarker(file, JpegMarker::kQuantTables);
  Put16(file, 2 + quant_tables_.size() * (1 + kBlockArea));
  for (size_t i = 0; i < quant_tables_.size(); ++i) {
    file.push_back(uint8_t(i));
    Append(file, quant_tables_[i].written);
  }
  PutMarker(file, settings_.progressive_level > 0 ? JpegMarker::kProgressiveFrame : JpegMarker::kBaselineFrame);
  Put16(file, 8 + 3 * components_.size());
  file.push_back(8);  // bits of a sample
  Put16(file, size_t(height_));
  Put16(file, size_t(width_));
  file.push_back(uint8_t(components_.size()));
  for (size_t i = 0; i < components_.size(); ++i) {
    file.push_back(uint8_t(i + 1));
    file.push_back(uint8_t(components_[i].sampling * 0x11));
    file.push_back(uint8_t(std::min<size_t>(i, 1)));
  }
}

void JpegEncoder::WriteHuffmanTables(Bytes& file) const {
  size_t length = 2;
  for (const auto* tables : {&dc_tables_, &ac_tables_})
    for (const HuffmanTable& table : *tables) length += 17 + table.symbols.size();
  PutMarker(file, JpegMarker::kHuffmanTables);
  Put16(file, length);
  for (const auto* tables : {&dc_tables_, &ac_tables_})
    for (size_t i = 0; i < tables->size(); ++i) {
      file.push_back(uint8_t(i + (tables == &ac_tables_ ? 16 : 0)));
      Append(file, (*tables)[i].counts);
      Append(file, (*tables)[i].symbols);
    }
}

std::vector<JpegEncoder::ScanPiece> JpegEncoder::CutScans(std::span<const JpegScan> scans) const {
  constexpr int kPieceRows = 16;
  const int rows = CountMcuRows(components_);
  std::vector<ScanPiece> pieces;
  for (const JpegScan& scan : scans) {
    const int piece_rows = settings_.progressive_level == 0 ? kPieceRows : rows;
    for (int first = 0; first < rows; first += piece_rows)
      pieces.push_back({&scan, {first, std::min(first + piece_rows, rows)}});
  }
  return pieces;
}

template <class Sink>
void JpegEncoder::CodePieces(const std::vector<ScanPiece>& pieces, std::vector<Sink>& sinks,
                             const ParallelWatch& watch) const {
  const auto code_piece = [&](int64_t i) {
    const ScanPiece& piece = pieces[size_t(i)];
    if (settings_.progressive_level == 0) {
      CodeSequentialScan(components_, piece.rows, sinks[size_t(i)]);
    } else {
      CodeProgressiveScan(components_, *piece.scan, sinks[size_t(i)]);
    }
  };
  ParallelForWatched(int64_t(pieces.size()), code_piece, watch);
}

std::vector<uint8_t> JpegEncoder::Finish(const ParallelWatch& watch) {
  FillOutsideBlocks();
  const bool sequential = settings_.progressive_level == 0;
  const JpegScan all = {0, uint8_t(components_.size()), 0, kBlockArea - 1, 0, 0, 0, false};
  const std::span<const JpegScan> scans =
      sequential ? std::span(&all, 1) : ProgressiveScans(int(components_.size()), settings_.progressive_level);
  const std::vector<ScanPiece> pieces = CutScans(scans);

  const auto watch_half = [&](int half) {
    return watch ? [&watch, half](double done) { watch((half + done) / 2); } : ParallelWatch();
  };
  std::vector<SymbolCounter> counters(pieces.size());
  CodePieces(pieces, counters, watch_half(0));
  for (size_t i = 1; i < counters.size(); ++i) counters[0].Add(counters[i]);
  ChooseTables(counters[0]);
  std::vector<SymbolWriter> writers(pieces.size(), MakeWriter());
  CodePieces(pieces, writers, watch_half(1));

  // The scans are put together before the header is complete, since it says where they end.
  Bytes body;
  WriteFrame(body);
  WriteHuffmanTables(body);
  std::vector<ScanMark> marks;
  size_t piece = 0;
  for (const JpegScan& scan : scans) {
    WriteScanHeader(body, components_, scan, sequential);
    SymbolWriter& writer = writers[piece];
    while (++piece < pieces.size() && pieces[piece].scan == &scan) writer.Append(writers[piece]);
    Append(body, writer.Finish());
    if (scan.mark_end) marks.push_back({uint8_t(&scan - scans.data()), body.size()});
  }

  Bytes file;
  PutMarker(file, JpegMarker::kStart);
  for (const JpegSegment& segment : settings_.segments) Append(file, segment);
  Bytes extension;
  WriteExtensionSegment(extension, components_.size() == 3, MakeScanMarkRecord(marks));
  for (ScanMark& mark : marks) mark.end += file.size() + extension.size();
  WriteExtensionSegment(file, components_.size() == 3, MakeScanMarkRecord(marks));
  Append(file, body);
  PutMarker(file, JpegMarker::kEnd);
  return file;
}
