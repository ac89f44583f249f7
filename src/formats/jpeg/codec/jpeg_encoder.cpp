#include "formats/jpeg/codec/jpeg_encoder.h"

#include <algorithm>
#include <cmath>
#include <cstring>

#include "formats/jpeg/codec/entropy/jpeg_table_choice.h"
#include "formats/jpeg/codec/jpeg_dct.h"
#include "formats/jpeg/codec/jpeg_file_bytes.h"
#include "foundation/rounding.h"

namespace {

constexpr int kMaxBaselineSlots = 2;
constexpr int kMaxRestartInterval = 65535;

// Colour can keep its fractions where it is as wide as the picture or half as wide, and black as wide as luminance
// then.
bool CanBePrecise(const SampleLayout& layout) {
  const std::vector<McuShare>& shares = layout.shares;
  if (layout.colors == JpegColors::kAsStored || shares[1].columns != 1 || shares[2].columns != 1) return false;
  return shares[0].columns == 1 || (shares[0].columns == 2 && (shares.size() == 3 || shares[3].columns == 2));
}

int CountMcuBlocks(const SampleLayout& layout) {
  int blocks = 0;
  for (const McuShare share : layout.shares) blocks += share.Count();
  return blocks;
}

int CheckSide(int side) {
  CheckJpeg(side >= 1 && side <= kMaxJpegSide, "picture size");
  return side;
}

SampleLayout MakeLayout(int components, const JpegSettings& settings) {
  CheckJpeg(components >= 1 && components <= kMaxJpegComponents, "number of components");
  SampleLayout layout;
  layout.colors = ResolveColors(settings.colors, size_t(components));
  layout.shares.assign(settings.sampling.begin(), settings.sampling.begin() + components);
  for (const McuShare share : layout.shares) layout.largest.Include(share);
  CheckJpeg(CountMcuBlocks(layout) <= kMaxMcuBlocks, "size of an MCU");
  if (components == 1) layout.largest = layout.shares[0] = {};  // alone it is coded block by block, whatever it states
  layout.blended = settings.blend_chroma;
  layout.precise = settings.precise_chroma && CanBePrecise(layout);
  return layout;
}

void TransformBlock(const SamplePlane& plane, int top, int left, float coarseness, const BlockQuantizer& quantizer,
                    int16_t* coefficients) {
  alignas(32) float block[kBlockArea];
  for (int y = 0; y < kBlockSize; ++y)
    std::memcpy(block + y * kBlockSize, plane.Row(top + y) + left, kBlockSize * sizeof(float));
  ForwardDct(block);
  quantizer.Quantize(block, coarseness, coefficients);
}

SymbolWriter MakeWriter(const HuffmanTables& tables) {
  SymbolWriter writer;
  for (size_t i = 0; i < tables.dc.size(); ++i) writer.dc[i] = HuffmanCodes(tables.dc[i]);
  for (size_t i = 0; i < tables.ac.size(); ++i) writer.ac[i] = HuffmanCodes(tables.ac[i]);
  return writer;
}

// All in one segment, by which the host knows our files.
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
    : width_(CheckSide(width)),
      height_(CheckSide(height)),
      settings_(std::move(settings)),
      layout_(MakeLayout(components, settings_)),
      scans_(MakeScanScript(components, settings_.progressive_level)),
      strips_(StripCount(), DivideUp(width, kBlockSize * layout_.largest.columns)) {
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
    components_.push_back({share, is_minor, slot});
    if (!IsSequential()) components_.back().blocks = CoefficientPlane(width_, height_, share, layout_.largest);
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
#if defined(__x86_64__)
  // The same code once more, for registers of twice the width. With target_clones the thread sanitiser wouldn't start.
  const auto transform_wide = [&]() __attribute__((target("avx2"), flatten)) { TransformStrip(strip, rows); };
  if (__builtin_cpu_supports("avx2")) return transform_wide();
#endif
  TransformStrip(strip, rows);
}

void JpegEncoder::TransformStrip(int strip, const JpegRows& rows) {
  const int height = std::min(StripHeight(), height_ - strip * StripHeight());
  const int mcu_width = kBlockSize * layout_.largest.columns;
  SamplePiece piece(layout_);
  StripPacker packer(IsSequential() ? size_t(strips_.GetMcuColumns() * CountMcuBlocks(layout_)) : 0);
  for (int left = 0; left < width_; left += piece.GetMaxWidth()) {
    const int width = std::min(piece.GetMaxWidth(), width_ - left);
    piece.Fill(rows, left, width, height);
    for (int x = 0; x < width; x += mcu_width) {
      const int mcu = (left + x) / mcu_width;
      const McuBlocks blocks =
          TransformMcu(piece, x / mcu_width, rows.modulation ? GetMcuCoarseness(rows, strip, mcu) : 1.0f);
      if (IsSequential()) {
        for (int i = 0; i < CountMcuBlocks(layout_); ++i) packer.Add(blocks[i].data());
      } else {
        KeepMcu(strip, mcu, blocks);
      }
    }
  }
  if (IsSequential()) strips_.Set(strip, packer.GetNumbers());
}

// The coefficients of an MCU of the piece, in the order of the file.
JpegEncoder::McuBlocks JpegEncoder::TransformMcu(const SamplePiece& piece, int mcu, float coarseness) const {
  McuBlocks blocks;
  auto block = blocks.begin();
  int16_t value = 0;
  for (size_t i = 0; i < components_.size(); ++i) {
    const auto& [share, quant_table, huffman_slot, plane] = components_[i];
    for (int y = 0; y < share.rows; ++y)
      for (int x = 0; x < share.columns; ++x, ++block) {
        const int top = y * kBlockSize, left = (mcu * share.columns + x) * kBlockSize;
        if (top < piece[i].height && left < piece[i].width) {
          TransformBlock(piece[i], top, left, coarseness, quantizers_[quant_table], block->data());
        } else {  // Beyond the picture the value before is repeated, which takes one short code.
          *block = {value};
        }
        value = block->front();
      }
  }
  return blocks;
}

void JpegEncoder::KeepMcu(int row, int column, const McuBlocks& blocks) {
  auto block = blocks.begin();
  for (JpegComponent& component : components_)
    for (int y = 0; y < component.share.rows; ++y)
      for (int x = 0; x < component.share.columns; ++x, ++block)
        std::ranges::copy(*block,
                          component.blocks.Block(row * component.share.rows + y, column * component.share.columns + x));
}

// 1 where the modulation samples of an MCU are all 255.
float JpegEncoder::GetMcuCoarseness(const JpegRows& rows, int strip, int mcu) const {
  const int mcu_width = kBlockSize * layout_.largest.columns;
  const int left = mcu * mcu_width, right = std::min(left + mcu_width, width_);
  const int height = std::min(StripHeight(), height_ - strip * StripHeight());
  int sum = 0;
  for (int y = 0; y < height; ++y)
    for (int x = left; x < right; ++x) sum += rows.modulation[y * rows.row_bytes + x];
  const float mean = float(sum) / float(height * (right - left) * 255);
  return std::pow(settings_.modulation_coarseness, 1 - mean);
}

McuGrid JpegEncoder::GetGrid(const JpegScan& scan) const {
  return IsSequential() ? McuGrid(strips_.GetMcuColumns(), StripCount()) : McuGrid(components_, scan);
}

std::vector<JpegEncoder::ScanPiece> JpegEncoder::CutScans() const {
  constexpr int kPieceRows = 16;
  const int interval = settings_.restart_interval;
  std::vector<ScanPiece> pieces;
  for (const JpegScan& scan : scans_) {
    const McuGrid grid = GetGrid(scan);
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
  const int count = GetGrid(*piece.scan).Count();
  if (IsSequential()) {
    CodeSequentialScan(components_, strips_, settings_.restart_interval, piece.range, sink);
  } else {
    const int interval = settings_.restart_interval > 0 ? settings_.restart_interval : count;
    for (int first = piece.range.first; first < piece.range.end; first += interval) {
      if (first > 0) sink.PutRestart(first / interval);
      CodeProgressiveScan(components_, *piece.scan, {first, std::min(first + interval, piece.range.end)}, sink);
    }
  }
  sink.FinishPart(piece.range.end == count || settings_.restart_interval > 0);
}

template <class Sink>
void JpegEncoder::CodePieces(const std::vector<ScanPiece>& pieces, std::vector<Sink>& sinks,
                             const ParallelWatch& watch) const {
  ParallelForWatched(
      int64_t(pieces.size()), [&](int64_t i) { CodePiece(pieces[size_t(i)], sinks[size_t(i)]); }, watch,
      int64_t{width_} * height_);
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

// All that stands before the scans.
JpegFileBytes JpegEncoder::MakeHead(const HuffmanTables& tables, std::vector<JpegExtension::ScanMark> marks) const {
  JpegFileBytes head;
  head.PutMarker(JpegMarker::kStart);
  for (const JpegSegment& segment : settings_.segments) head.Append(segment);
  if (settings_.has_extension) {
    JpegExtension extension;
    if (layout_.blended) extension.flags |= JpegExtension::kBlendedChroma;
    if (layout_.precise) extension.flags |= JpegExtension::kPreciseChroma;
    extension.colors = layout_.colors;
    extension.text = settings_.extension_text;
    extension.marks = std::move(marks);
    head.Append(MakeExtensionSegment(extension));
  }
  WriteQuantTables(head, quant_tables_);
  WriteFrame(head);
  WriteRestartInterval(head, settings_.restart_interval);
  WriteHuffmanTables(head, tables);
  return head;
}

std::vector<uint8_t> JpegEncoder::Finish(const ParallelWatch& watch) {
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
  if (IsSequential() && settings_.restart_interval == 0)
    for (size_t i = 1; i < pieces.size(); ++i) writers[i].StartBehind(writers[i - 1], counters[i - 1]);
  CodePieces(pieces, writers, watch_half(1));
  return PutTogether(pieces, writers, tables);
}

std::vector<uint8_t> JpegEncoder::PutTogether(const std::vector<ScanPiece>& pieces,
                                              const std::vector<SymbolWriter>& writers,
                                              const HuffmanTables& tables) const {
  // The head says where some scans end, and is as long before that is known.
  std::vector<JpegExtension::ScanMark> marks;
  for (size_t i = 0; i < scans_.size(); ++i)
    if (scans_[i].mark_end) marks.push_back({uint8_t(i), 0});
  JpegFileBytes file = MakeHead(tables, marks);

  constexpr size_t kMaxScanHeader = 16, kMaxJoint = 1, kEnd = 2;
  size_t size = file.bytes.size() + scans_.size() * kMaxScanHeader + kEnd;
  for (const SymbolWriter& writer : writers) size += writer.CountBytes() + kMaxJoint;
  file.bytes.reserve(size);

  auto mark = marks.begin();
  size_t piece = 0;
  for (const JpegScan& scan : scans_) {
    WriteScanHeader(file, scan);
    for (; piece < pieces.size() && pieces[piece].scan == &scan; ++piece) writers[piece].AppendTo(file.bytes);
    if (scan.mark_end) mark++->end = uint32_t(file.bytes.size());
  }
  file.PutMarker(JpegMarker::kEnd);
  std::ranges::copy(MakeHead(tables, marks).bytes, file.bytes.begin());
  return std::move(file.bytes);
}
