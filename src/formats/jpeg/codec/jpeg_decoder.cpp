#include "formats/jpeg/codec/jpeg_decoder.h"

#include <algorithm>

#include "formats/jpeg/codec/entropy/jpeg_scan_decoder.h"
#include "foundation/rounding.h"

namespace {

constexpr uint8_t kNothingSent = 255;
constexpr int kMaxLowestBit = 11;

HuffmanTable ReadHuffmanTable(SReadStream& content, SymbolKind kind) {
  HuffmanTable table;
  content.ReadBytes(table.counts);
  size_t count = 0;
  for (const uint8_t n : table.counts) count += n;
  table.symbols = content.ReadBlock(count);
  CheckSymbols(table, kind);
  return table;
}

}  // namespace

JpegDecoder::JpegDecoder(std::span<const uint8_t> file) : file_(file), stream_(file, std::endian::big) {
  CheckJpeg(ReadMarker() == JpegMarker::kStart, "not a JPEG file");
  CheckJpeg(FindScan(), "no picture");
  CheckJpeg(!states_.empty(), "a scan without a frame");
  picture_.colors = ResolveColors(extension_ ? std::optional(extension_->colors) : std::nullopt, states_.size());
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
  CheckJpeg(length >= 2, "length of a segment");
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
      CheckJpeg((marker >= JpegMarker::kApp0 && marker <= JpegMarker::kApp15) || marker == JpegMarker::kComment,
                "unknown kind of file");
  }
  if (std::optional<JpegExtension> extension =
          marker == JpegMarker::kApp14 ? ReadExtensionSegment(bytes) : std::nullopt) {
    CheckJpeg(!has_begun_scans_, "colours that are stated too late");
    extension_ = std::move(extension);
  } else {
    segments_.push_back({marker, bytes});
  }
}

void JpegDecoder::ReadFrame(SReadStream& content) {
  CheckJpeg(states_.empty(), "a second frame");
  CheckJpeg(content.ReadByte() == 8, "bits of a sample");
  picture_.height = content.ReadUShort();
  picture_.width = content.ReadUShort();
  CheckJpeg(picture_.width > 0 && picture_.height > 0, "picture size");
  const int count = content.ReadByte();
  CheckJpeg(count >= 1 && count <= kMaxJpegComponents, "number of components");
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
    largest.Include(share);
    mcu_blocks += share.columns * share.rows;
  }
  // Each block takes a bit at least: a short file that promises a huge picture needs no memory to fail.
  const int64_t mcus = int64_t(DivideUp(picture_.width, kBlockSize * largest.columns)) *
                       DivideUp(picture_.height, kBlockSize * largest.rows);
  CheckJpeg(mcus * mcu_blocks / 8 <= int64_t(file_.size()), "picture larger than its file");
  for (JpegPicture::Component& component : picture_.components)
    component.blocks = CoefficientPlane(picture_.width, picture_.height, component.share, largest);
}

void JpegDecoder::ReadQuantTables(SReadStream& content) {
  while (content.GetRemaining() > 0) {
    const uint8_t kind = content.ReadByte();
    CheckJpeg((kind & 15) < quant_tables_.size(), "number of a quantisation table");
    QuantSteps& steps = quant_tables_[kind & 15].emplace();
    for (uint16_t& step : steps) {
      step = kind >> 4 ? content.ReadUShort() : content.ReadByte();
      CheckJpeg(step > 0, "a quantisation step of 0");
    }
  }
}

void JpegDecoder::ReadHuffmanTables(SReadStream& content) {
  while (content.GetRemaining() > 0) {
    const uint8_t kind = content.ReadByte();
    CheckJpeg(kind >> 4 <= 1 && (kind & 15) < dc_tables_.size(), "number of a Huffman table");
    const bool dc = kind >> 4 == 0;
    (dc ? dc_tables_ : ac_tables_)[kind & 15] =
        HuffmanDecoder(ReadHuffmanTable(content, dc ? SymbolKind::kDc : SymbolKind::kAc));
  }
}

JpegScanHeader JpegDecoder::ReadScanHeader() {
  const uint16_t length = stream_.ReadUShort();
  CheckJpeg(length >= 2, "length of a segment");
  const std::vector<uint8_t> bytes = stream_.ReadBlock(length - 2u);
  SReadStream content(bytes, std::endian::big);
  JpegScanHeader scan;
  scan.progressive = progressive_;
  scan.restart_interval = restart_interval_;

  const int count = content.ReadByte();
  CheckJpeg(count >= 1 && count <= int(states_.size()), "number of components");
  std::vector<size_t> components;
  for (int i = 0; i < count; ++i) {
    const uint8_t id = content.ReadByte(), tables = content.ReadByte();
    const auto found = std::ranges::find(states_, id, &ComponentState::id);
    CheckJpeg(found != states_.end() && tables >> 4 < 4 && (tables & 15) < 4, "components of a scan");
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
    CheckJpeg(scan.first_coefficient <= scan.last_coefficient && scan.last_coefficient < kBlockArea &&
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
    CheckJpeg(state.quant_table < quant_tables_.size() && quant_tables_[state.quant_table], "no quantisation table");
    dequantizer.emplace(*quant_tables_[state.quant_table]);
  }
  for (int i = scan.first_coefficient; i <= scan.last_coefficient; ++i) {
    CheckJpeg(state.missing_bits[i] > scan.lowest_bit, "a scan that brings nothing new");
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
  has_begun_scans_ = true;
  do {
    JpegScanHeader scan = ReadScanHeader();
    const uint8_t* end = DecodeScan(scan, file_.subspan(stream_.GetPosition()), report_position);
    stream_.SetPosition(uint64_t(end - file_.data()));
  } while (!IsComplete() && FindScan());
}
