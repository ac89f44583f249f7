#include "formats/jpeg/codec/jpeg_decoder.h"

#include <algorithm>

#include "formats/jpeg/codec/jpeg_scan_decoder.h"

namespace {

constexpr uint8_t kNothingSent = 255;
constexpr int kMaxLowestBit = 11;

void Check(bool good, const char* fault) {
  if (!good) throw JpegError(fault);
}

HuffmanTable ReadHuffmanTable(SReadStream& content, SymbolKind kind) {
  HuffmanTable table;
  content.ReadBytes(table.counts);
  size_t count = 0;
  for (const uint8_t n : table.counts) count += n;
  table.symbols = content.ReadBlock(count);
  for (const uint8_t symbol : table.symbols)
    Check(kind == SymbolKind::kDc ? symbol <= kMaxDcSize : (symbol & 15) <= kMaxAcSize, "size of a coefficient");
  return table;
}

}  // namespace

JpegDecoder::JpegDecoder(std::span<const uint8_t> file) : file_(file), stream_(file, std::endian::big) {
  Check(ReadMarker() == JpegMarker::kStart, "not a JPEG file");
  Check(FindScan(), "no picture");
  Check(!states_.empty(), "a scan without a frame");
  picture_.colors = GetColors();
}

JpegMarker JpegDecoder::ReadMarker() {
  constexpr int kMaxGarbage = 10000;
  for (int skipped = 0; skipped <= kMaxGarbage; ++skipped) {
    if (stream_.ReadByte() != 0xFF) continue;
    while (stream_.PeekByte() == 0xFF) stream_.ReadByte();  // filling
    if (const uint8_t code = stream_.ReadByte(); code != 0) return JpegMarker(0xFF00 | code);
  }
  throw JpegError("no marker");
}

bool JpegDecoder::FindScan() {
  for (;;) {
    const JpegMarker marker = ReadMarker();
    if (marker == JpegMarker::kScan) return true;
    if (marker == JpegMarker::kEnd) return false;
    if (marker < JpegMarker::kRestart0 || marker > JpegMarker::kRestart7) ReadSegment(marker);
  }
}

void JpegDecoder::ReadSegment(JpegMarker marker) {
  const uint16_t length = stream_.ReadUShort();
  Check(length >= 2, "length of a segment");
  const uint64_t start = stream_.GetPosition();
  stream_.Skip(length - 2u);
  const std::span<const uint8_t> bytes = file_.subspan(start, length - 2u);
  SReadStream content(bytes, std::endian::big);
  switch (marker) {
    case JpegMarker::kBaselineFrame:
    case JpegMarker::kExtendedFrame:
    case JpegMarker::kProgressiveFrame:
      progressive_ = marker == JpegMarker::kProgressiveFrame;
      return ReadFrame(content);
    case JpegMarker::kQuantTables:
      return ReadQuantTables(content);
    case JpegMarker::kHuffmanTables:
      return ReadHuffmanTables(content);
    case JpegMarker::kRestartInterval:
      restart_interval_ = content.ReadUShort();
      return;
    default:
      Check((marker >= JpegMarker::kApp0 && marker <= JpegMarker::kApp15) || marker == JpegMarker::kComment,
            "unknown kind of file");
  }
  constexpr size_t kColorsAt = 11;  // behind name, version and flags
  if (marker == JpegMarker::kApp14 && bytes.size() > kColorsAt &&
      std::equal(kJpegExtensionName.begin(), kJpegExtensionName.end(), bytes.begin())) {
    stated_colors_ = bytes[kColorsAt];
  } else {
    segments_.push_back({marker, bytes});
  }
}

void JpegDecoder::ReadFrame(SReadStream& content) {
  Check(states_.empty(), "a second frame");
  Check(content.ReadByte() == 8, "bits of a sample");
  picture_.height = content.ReadUShort();
  picture_.width = content.ReadUShort();
  Check(picture_.width > 0 && picture_.height > 0, "picture size");
  const int count = content.ReadByte();
  Check(count >= 1 && count <= 4, "number of components");
  for (int i = 0; i < count; ++i) {
    ComponentState state{content.ReadByte(), 0, {}};
    const uint8_t share = content.ReadByte();
    picture_.components.push_back({{share >> 4, share & 15}, {}, {}});
    state.quant_table = content.ReadByte();
    state.missing_bits.fill(kNothingSent);
    states_.push_back(state);
  }
  AllocatePlanes();
}

void JpegDecoder::AllocatePlanes() {
  McuShare& largest = picture_.largest;
  int64_t mcu_blocks = 0;
  for (const JpegPicture::Component& component : picture_.components) {
    const McuShare share = component.share;
    Check(share.columns >= 1 && share.columns <= 4 && share.rows >= 1 && share.rows <= 4, "sampling of a component");
    largest = {std::max(largest.columns, share.columns), std::max(largest.rows, share.rows)};
    mcu_blocks += share.columns * share.rows;
  }
  // Each block takes a bit at least: a short file that promises a huge picture needs no memory to fail.
  const int64_t mcus = int64_t(DivideUp(picture_.width, kBlockSize * largest.columns)) *
                       DivideUp(picture_.height, kBlockSize * largest.rows);
  Check(mcus * mcu_blocks / 8 <= int64_t(file_.size()), "picture larger than its file");
  for (JpegPicture::Component& component : picture_.components)
    component.blocks = CoefficientPlane(picture_.width, picture_.height, component.share, largest);
}

void JpegDecoder::ReadQuantTables(SReadStream& content) {
  while (content.GetRemaining() > 0) {
    const uint8_t kind = content.ReadByte();
    Check((kind & 15) < quant_tables_.size(), "number of a quantisation table");
    QuantSteps& steps = quant_tables_[kind & 15].emplace();
    for (uint16_t& step : steps) {
      step = kind >> 4 ? content.ReadUShort() : content.ReadByte();
      Check(step > 0, "a quantisation step of 0");
    }
  }
}

void JpegDecoder::ReadHuffmanTables(SReadStream& content) {
  while (content.GetRemaining() > 0) {
    const uint8_t kind = content.ReadByte();
    Check(kind >> 4 <= 1 && (kind & 15) < dc_tables_.size(), "number of a Huffman table");
    const bool dc = kind >> 4 == 0;
    (dc ? dc_tables_ : ac_tables_)[kind & 15] =
        HuffmanDecoder(ReadHuffmanTable(content, dc ? SymbolKind::kDc : SymbolKind::kAc));
  }
}

JpegScanHeader JpegDecoder::ReadScanHeader() {
  const uint16_t length = stream_.ReadUShort();
  Check(length >= 2, "length of a segment");
  const std::vector<uint8_t> bytes = stream_.ReadBlock(length - 2u);
  SReadStream content(bytes, std::endian::big);
  JpegScanHeader scan;
  scan.progressive = progressive_;
  scan.restart_interval = restart_interval_;

  const int count = content.ReadByte();
  Check(count >= 1 && count <= int(states_.size()), "number of components");
  std::vector<size_t> components;
  for (int i = 0; i < count; ++i) {
    const uint8_t id = content.ReadByte(), tables = content.ReadByte();
    const auto found = std::ranges::find(states_, id, &ComponentState::id);
    Check(found != states_.end() && tables >> 4 < 4 && (tables & 15) < 4, "components of a scan");
    components.push_back(size_t(found - states_.begin()));
    JpegPicture::Component& component = picture_.components[components.back()];
    scan.parts.push_back({component.share, &component.blocks, dc_tables_[tables >> 4], ac_tables_[tables & 15]});
  }
  if (progressive_) {
    scan.first_coefficient = content.ReadByte();
    scan.last_coefficient = content.ReadByte();
    const uint8_t bits = content.ReadByte();
    scan.refines = bits >> 4 != 0;
    scan.lowest_bit = bits & 15;
    Check(scan.first_coefficient <= scan.last_coefficient && scan.last_coefficient < kBlockArea &&
              scan.lowest_bit <= kMaxLowestBit &&
              (scan.first_coefficient == 0 ? scan.last_coefficient == 0 : components.size() == 1),
          "coefficients of a scan");
  }
  for (const size_t component : components) AddToScan(component, scan);
  return scan;
}

// A component keeps the steps that its first scan found. Since every scan must bring something new, their number is
// limited, however long the file.
void JpegDecoder::AddToScan(size_t component, const JpegScanHeader& scan) {
  ComponentState& state = states_[component];
  std::optional<BlockDequantizer>& dequantizer = picture_.components[component].dequantizer;
  if (!dequantizer) {
    Check(state.quant_table < quant_tables_.size() && quant_tables_[state.quant_table], "no quantisation table");
    dequantizer.emplace(*quant_tables_[state.quant_table]);
  }
  for (int i = scan.first_coefficient; i <= scan.last_coefficient; ++i) {
    Check(state.missing_bits[i] > scan.lowest_bit, "a scan that brings nothing new");
    state.missing_bits[i] = uint8_t(scan.lowest_bit);
  }
}

bool JpegDecoder::IsComplete() const {
  return std::ranges::all_of(states_, [](const ComponentState& state) {
    return std::ranges::all_of(state.missing_bits, [](uint8_t bits) { return bits == 0; });
  });
}

void JpegDecoder::ReadScans(const std::function<void(double)>& report) {
  const auto report_position = [&](const uint8_t* position) {
    if (report) report(double(position - file_.data()) / double(file_.size()));
  };
  do {
    JpegScanHeader scan = ReadScanHeader();
    const uint8_t* end = DecodeScan(scan, file_.subspan(stream_.GetPosition()), report_position);
    stream_.SetPosition(uint64_t(end - file_.data()));
  } while (!IsComplete() && FindScan());
}

JpegColors JpegDecoder::GetColors() const {
  const size_t count = states_.size();
  if (!stated_colors_) return count == 3 ? JpegColors::kYCbCr : JpegColors::kAsStored;
  switch (*stated_colors_) {
    case 0:
      return JpegColors::kAsStored;
    case 1:
      return count == 3 ? JpegColors::kYCbCr : count == 4 ? JpegColors::kYCCK : JpegColors::kAsStored;
    default:
      Check(*stated_colors_ == 2 && count == 4, "kind of colours");
      return JpegColors::kYCCK;
  }
}
