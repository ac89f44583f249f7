#include "formats/jpeg/codec/jpeg_encoder.h"

#include <algorithm>
#include <cstring>
#include <span>

#include "formats/jpeg/codec/entropy/jpeg_table_choice.h"
#include "formats/jpeg/codec/jpeg_dct.h"
#include "formats/jpeg/codec/jpeg_file_bytes.h"
#include "foundation/rounding.h"

namespace {

constexpr int kMaxMcuBlocks = 10;
constexpr int kMaxBaselineSlots = 2;
constexpr int kMaxRestartInterval = 65535;

// Colour can keep its fractions where it is as wide as the picture or half as wide, and black as wide as luminance
// then.
bool CanBePrecise(const SampleLayout& layout) {
  const std::vector<McuShare>& shares = layout.shares;
  if (layout.colors == JpegColors::kAsStored || shares[1].columns != 1 || shares[2].columns != 1) return false;
  return shares[0].columns == 1 || (shares[0].columns == 2 && (shares.size() == 3 || shares[3].columns == 2));
}

SampleLayout MakeLayout(int components, const JpegSettings& settings) {
  CheckJpeg(components >= 1 && components <= kMaxJpegComponents, "number of components");
  SampleLayout layout;
  layout.colors = ResolveColors(settings.colors, size_t(components));
  layout.shares.assign(settings.sampling.begin(), settings.sampling.begin() + components);
  int blocks = 0;
  for (const McuShare share : layout.shares) {
    layout.largest.Include(share);
    blocks += share.columns * share.rows;
  }
  CheckJpeg(blocks <= kMaxMcuBlocks, "size of an MCU");
  if (components == 1) layout.largest = layout.shares[0] = {};  // alone it is coded block by block, whatever it states
  layout.blended = settings.blend_chroma;
  layout.precise = settings.precise_chroma && CanBePrecise(layout);
  return layout;
}

// Blocks of an MCU that lie beyond the picture repeat the value before them, which takes one short code.
void FillOutsideBlocks(JpegComponent& component) {
  CoefficientPlane& plane = component.blocks;
  const int mcu_columns = component.share.columns;
  for (int row = 0; row < plane.rows; ++row)
    for (int column = row < plane.own_rows ? plane.own_columns : 0; column < plane.columns; ++column) {
      const bool first_in_row = column % mcu_columns == 0;
      *plane.Block(row, column) =
          first_in_row ? *plane.Block(row - 1, column + mcu_columns - 1) : *plane.Block(row, column - 1);
    }
}

SymbolWriter MakeWriter(const HuffmanTables& tables) {
  SymbolWriter writer;
  for (size_t i = 0; i < tables.dc.size(); ++i) writer.dc[i] = HuffmanCodes(tables.dc[i]);
  for (size_t i = 0; i < tables.ac.size(); ++i) writer.ac[i] = HuffmanCodes(tables.ac[i]);
  return writer;
}

void WriteQuantTables(JpegFileBytes& file, const std::vector<QuantTable>& tables) {
  JpegFileBytes content;
  for (size_t i = 0; i < tables.size(); ++i) {
    content.Put8(i);
    content.Append(tables[i].written);
  }
  file.PutSegment(JpegMarker::kQuantTables, content);
}

void WriteHuffmanTables(JpegFileBytes& file, const HuffmanTables& tables) {
  JpegFileBytes content;
  for (const auto* of_kind : {&tables.dc, &tables.ac})
    for (size_t i = 0; i < of_kind->size(); ++i) {
      content.Put8(i + (of_kind == &tables.ac ? 16 : 0));
      content.Append((*of_kind)[i].counts);
      content.Append((*of_kind)[i].symbols);
    }
  file.PutSegment(JpegMarker::kHuffmanTables, content);
}

void WriteRestartInterval(JpegFileBytes& file, int interval) {
  if (interval == 0) return;
  JpegFileBytes content;
  content.Put16(size_t(interval));
  file.PutSegment(JpegMarker::kRestartInterval, content);
}

}  // namespace

JpegEncoder::JpegEncoder(int width, int height, int components, JpegSettings settings)
    : width_(width),
      height_(height),
      settings_(std::move(settings)),
      layout_(MakeLayout(components, settings_)),
      scans_(MakeScanScript(components, settings_.progressive_level)) {
  CheckJpeg(std::min(width, height) >= 1 && std::max(width, height) <= kMaxJpegSide, "picture size");
  CheckJpeg(settings_.restart_interval >= 0 && settings_.restart_interval <= kMaxRestartInterval, "restart interval");
  AddComponents();
  AddQuantTables();
}

void JpegEncoder::AddComponents() {
  for (int i = 0; i < int(layout_.shares.size()); ++i) {
    const McuShare share = layout_.shares[i];
    const bool is_minor = layout_.colors == JpegColors::kAsStored ? share != layout_.largest : i == 1 || i == 2;
    const int slot = settings_.tables == JpegTables::kOptimizedSeparately ? i : is_minor;
    CheckJpeg(slot < kMaxBaselineSlots || settings_.extended || !IsSequential(), "more tables than the baseline has");
    components_.push_back({share, is_minor, slot, CoefficientPlane(width_, height_, share, layout_.largest)});
  }
}

void JpegEncoder::AddQuantTables() {
  const size_t count = std::ranges::any_of(components_, &JpegComponent::quant_table) ? 2 : 1;
  const std::vector<QuantSteps>& own = settings_.own_steps;
  CheckJpeg(own.empty() || own.size() >= count, "too few quantisation tables");
  for (size_t i = 0; i < count; ++i) {
    const QuantKind kind = i == 0 ? QuantKind::kLuminance : QuantKind::kChrominance;
    const QuantSteps steps =
        own.empty() ? ScaleSteps(kind, settings_.quantization, layout_.largest != McuShare{}) : own[i];
    quant_tables_.push_back(SoftenSteps(kind, steps, settings_.quantization.softening));
    quantizers_.emplace_back(quant_tables_.back());
  }
}

void JpegEncoder::EncodeStrip(int strip, const JpegRows& rows) {
  const int height = std::min(StripHeight(), height_ - strip * StripHeight());
  SamplePiece piece(layout_);
  for (int left = 0; left < width_; left += piece.GetMaxWidth()) {
    piece.Fill(rows, left, std::min(piece.GetMaxWidth(), width_ - left), height);
    for (size_t i = 0; i < components_.size(); ++i) EncodePiece(piece[i], i, strip, left, rows);
  }
}

void JpegEncoder::EncodePiece(const SamplePlane& plane, size_t index, int strip, int left, const JpegRows& rows) {
  JpegComponent& component = components_[index];
  const BlockQuantizer& quantizer = quantizers_[component.quant_table];
  const McuShare share = component.share;
  const int first_mcu = left / (kBlockSize * layout_.largest.columns);
  for (int top = 0; top < plane.height; top += kBlockSize) {
    int16_t* out = component.blocks.Block(strip * share.rows + top / kBlockSize, first_mcu * share.columns);
    for (int x = 0; x < plane.width; x += kBlockSize, out += kBlockArea) {
      alignas(32) float block[kBlockArea];
      for (int y = 0; y < kBlockSize; ++y)
        std::memcpy(block + y * kBlockSize, plane.Row(top + y) + x, kBlockSize * sizeof(float));
      ForwardDct(block);
      const float gain = rows.modulation ? GetMcuGain(rows, strip, first_mcu + x / kBlockSize / share.columns) : 1.0f;
      quantizer.Quantize(block, gain, out);
    }
  }
}

// How finely an MCU is kept: 1 where its modulation samples are all 255.
float JpegEncoder::GetMcuGain(const JpegRows& rows, int strip, int mcu) const {
  const int mcu_width = kBlockSize * layout_.largest.columns;
  const int left = mcu * mcu_width, right = std::min(left + mcu_width, width_);
  const int height = std::min(StripHeight(), height_ - strip * StripHeight());
  int sum = 0;
  for (int y = 0; y < height; ++y)
    for (int x = left; x < right; ++x) sum += rows.modulation[y * rows.row_bytes + x];
  const float mean = float(sum) / float(height * (right - left) * 255);
  return 1 / (1 + (1 - mean) * settings_.modulation_range);
}

std::vector<JpegEncoder::ScanPiece> JpegEncoder::CutScans() const {
  constexpr int kPieceRows = 16;
  const int interval = settings_.restart_interval;
  std::vector<ScanPiece> pieces;
  for (const JpegScan& scan : scans_) {
    const McuGrid grid(components_, scan);
    const int some_rows = kPieceRows * grid.columns;
    const int size = interval > 0     ? DivideUp(some_rows, interval) * interval
                     : IsSequential() ? some_rows
                                      : grid.Count();
    for (int first = 0; first < grid.Count(); first += size)
      pieces.push_back({&scan, {first, std::min(first + size, grid.Count())}});
  }
  return pieces;
}

template <class Sink>
void JpegEncoder::CodePiece(const ScanPiece& piece, Sink& sink) const {
  const int count = McuGrid(components_, *piece.scan).Count();
  const bool restarts = settings_.restart_interval > 0;
  const int interval = restarts ? settings_.restart_interval : count;
  for (int first = piece.range.first; first < piece.range.end; first += interval) {
    const McuRange range = {first, std::min(first + interval, piece.range.end)};
    if (IsSequential()) {
      CodeSequentialScan(components_, *piece.scan, range, first > 0 && !restarts, sink);
    } else {
      CodeProgressiveScan(components_, *piece.scan, range, sink);
    }
    if (restarts && range.end < count) sink.PutRestart(first / interval);
  }
}

template <class Sink>
void JpegEncoder::CodePieces(const std::vector<ScanPiece>& pieces, std::vector<Sink>& sinks,
                             const ParallelWatch& watch) const {
  ParallelForWatched(
      int64_t(pieces.size()), [&](int64_t i) { CodePiece(pieces[size_t(i)], sinks[size_t(i)]); }, watch);
}

void JpegEncoder::WriteFrame(JpegFileBytes& file) const {
  JpegFileBytes content;
  content.Put8(8);  // bits of a sample
  content.Put16(size_t(height_));
  content.Put16(size_t(width_));
  content.Put8(components_.size());
  for (size_t i = 0; i < components_.size(); ++i) {
    content.Put8(i + 1);
    content.Put8(size_t(settings_.sampling[i].columns << 4 | settings_.sampling[i].rows));
    content.Put8(size_t(components_[i].quant_table));
  }
  const JpegMarker sequential = settings_.extended ? JpegMarker::kExtendedFrame : JpegMarker::kBaselineFrame;
  file.PutSegment(IsSequential() ? sequential : JpegMarker::kProgressiveFrame, content);
}

void JpegEncoder::WriteScanHeader(JpegFileBytes& file, const JpegScan& scan) const {
  JpegFileBytes content;
  content.Put8(scan.components);
  for (size_t i = scan.first_component; i < size_t(scan.first_component + scan.components); ++i) {
    const int slot = components_[i].huffman_slot;
    content.Put8(i + 1);
    content.Put8(size_t((scan.first_coefficient == 0 ? slot << 4 : 0) | (IsSequential() ? slot : scan.ac_table)));
  }
  content.Put8(scan.first_coefficient);
  content.Put8(scan.last_coefficient);
  content.Put8(size_t(scan.already_sent << 4 | scan.lowest_bit));
  file.PutSegment(JpegMarker::kScan, content);
}

// All that stands before the tables. The marks count from its end.
void JpegEncoder::WriteHead(JpegFileBytes& file, std::vector<JpegExtension::ScanMark> marks) const {
  file.PutMarker(JpegMarker::kStart);
  for (const JpegSegment& segment : settings_.segments) file.Append(segment);
  if (!settings_.has_extension) return;
  JpegExtension extension;
  if (layout_.blended) extension.flags |= JpegExtension::kBlendedChroma;
  if (layout_.precise) extension.flags |= JpegExtension::kPreciseChroma;
  extension.colors = layout_.colors;
  extension.text = settings_.extension_text;
  extension.marks = std::move(marks);
  const size_t head_size = file.bytes.size() + MakeExtensionSegment(extension).size();
  for (JpegExtension::ScanMark& mark : extension.marks) mark.end += uint32_t(head_size);
  file.Append(MakeExtensionSegment(extension));
}

std::vector<uint8_t> JpegEncoder::Finish(const ParallelWatch& watch) {
  for (JpegComponent& component : components_) FillOutsideBlocks(component);
  const std::vector<ScanPiece> pieces = CutScans();
  const auto watch_half = [&](int half) {
    return watch ? [&watch, half](double done) { watch((half + done) / 2); } : ParallelWatch();
  };
  std::vector<SymbolCounter> counters(pieces.size());
  CodePieces(pieces, counters, watch_half(0));
  SymbolCounter counts;
  for (const SymbolCounter& counter : counters) counts.Add(counter);
  const HuffmanTables tables = ChooseTables(settings_, counts);
  std::vector<SymbolWriter> writers(pieces.size(), MakeWriter(tables));
  CodePieces(pieces, writers, watch_half(1));

  // The scans are put together before the head, since it says where they end.
  JpegFileBytes body;
  WriteQuantTables(body, quant_tables_);
  WriteFrame(body);
  WriteRestartInterval(body, settings_.restart_interval);
  WriteHuffmanTables(body, tables);
  std::vector<JpegExtension::ScanMark> marks;
  size_t piece = 0;
  for (const JpegScan& scan : scans_) {
    WriteScanHeader(body, scan);
    SymbolWriter& writer = writers[piece];
    while (++piece < pieces.size() && pieces[piece].scan == &scan) writer.Append(writers[piece]);
    body.Append(writer.Finish());
    if (scan.mark_end) marks.push_back({uint8_t(&scan - scans_.data()), uint32_t(body.bytes.size())});
  }
  body.PutMarker(JpegMarker::kEnd);

  JpegFileBytes file;
  WriteHead(file, std::move(marks));
  file.Append(body.bytes);
  return std::move(file.bytes);
}
