#include "formats/png/png_writer.h"

#include <zlib.h>

#include <algorithm>
#include <array>
#include <limits>
#include <vector>

#include "formats/png/parallel_deflate.h"
#include "formats/png/png_filter.h"
#include "foundation/parallel.h"
#include "foundation/png/png_scanlines.h"
#include "foundation/rounding.h"
#include "foundation/text/encoding_mapper.h"

using platform::PngFilter;

namespace {

using Bytes = std::vector<uint8_t>;

void Append(Bytes& bytes, std::string_view text) { bytes.insert(bytes.end(), text.begin(), text.end()); }

// Copies the pixels of one pass out of a whole row.
void TakePixels(const uint8_t* row, const PngScanline& line, size_t pixel_bytes, uint8_t* pixels) {
  const size_t step = size_t(line.pass->column_step) * pixel_bytes;
  const uint8_t* from = row + size_t(line.pass->first_column) * pixel_bytes;
  for (int32_t i = 0; i < line.pixels; ++i, from += step, pixels += pixel_bytes) std::copy_n(from, pixel_bytes, pixels);
}

// Some rows in different forms of the same size: each filter for all rows, and for each row the one that suits it. The
// latter are good for photographs, but hide how drawings repeat themselves: what compresses best shows only when it is
// tried.
class FilteredPiece {
 public:
  FilteredPiece(size_t size, size_t pixel_bytes) : pixel_bytes_(pixel_bytes), mixed_(size) {
    for (Bytes& rows : filtered_) rows.resize(size);
  }

  void AddRow(std::span<const uint8_t> row, const uint8_t* above) {
    const Bytes* closest = nullptr;
    uint64_t least = std::numeric_limits<uint64_t>::max();
    for (size_t i = 0; i < filtered_.size(); ++i) {
      uint8_t* const filtered = filtered_[i].data() + size_;
      FilterRow(PngFilter(i), row, above, pixel_bytes_, filtered);
      const uint64_t sum = SumMagnitudes({filtered + 1, row.size()});
      if (sum >= least) continue;
      least = sum;
      closest = &filtered_[i];
    }
    std::copy_n(closest->begin() + ptrdiff_t(size_), 1 + row.size(), mixed_.begin() + ptrdiff_t(size_));
    size_ += 1 + row.size();
  }

  const Bytes& FindSmallest() const {
    const Bytes* smallest = &mixed_;
    size_t least = EstimateCompression(mixed_);
    for (const Bytes& rows : filtered_) {
      const size_t size = EstimateCompression(rows);
      if (size >= least) continue;
      least = size;
      smallest = &rows;
    }
    return *smallest;
  }

 private:
  size_t pixel_bytes_;
  std::array<Bytes, 5> filtered_;  // in the order of PngFilter
  Bytes mixed_;
  size_t size_ = 0;
};

// Makes the filtered rows that the file compresses, some at a time.
class ScanlineMaker {
 public:
  ScanlineMaker(const PngPicture& picture, const PngWriter::RowSource& source)
      : picture_(picture), source_(source), row_bytes_(size_t(picture.width) * picture.GetPixelBytes()) {}

  // Appends the rows `lines` to `data`, each with its filter's number in front.
  void Append(std::span<const PngScanline> lines, Bytes& data, const ParallelWatch& watch) {
    std::vector<size_t> starts{data.size()};
    for (const PngScanline& line : lines) starts.push_back(starts.back() + 1 + GetBytes(line));
    data.resize(starts.back());
    // Each piece reads the row above its first one again, so that it needs nothing of the others.
    constexpr size_t kPieceRows = 32;
    const auto make_piece = [&](int64_t piece) {
      const size_t first = size_t(piece) * kPieceRows, end = std::min(first + kPieceRows, lines.size());
      const std::span<uint8_t> out(data.data() + starts[first], data.data() + starts[end]);
      const std::span<const PngScanline> rows = lines.subspan(first, end - first);
      if (picture_.color_type == PngColorType::kPalette) {
        CopyRows(rows, out);
      } else {
        FilterRows(rows, first > 0 ? lines[first - 1] : before_, out);
      }
    };
    ParallelRows(int64_t(DivideUp(lines.size(), kPieceRows)), int64_t(kPieceRows * row_bytes_), make_piece, watch);
    before_ = lines.back();
  }

 private:
  size_t GetBytes(const PngScanline& line) const { return size_t(line.pixels) * picture_.GetPixelBytes(); }

  // Indexes have no neighbours to learn from.
  void CopyRows(std::span<const PngScanline> lines, std::span<uint8_t> out) const {
    Bytes whole_row(row_bytes_), row(row_bytes_);
    for (const PngScanline& line : lines) {
      ReadLine(line, whole_row, row);
      out[0] = uint8_t(PngFilter::kNone);
      std::copy_n(row.data(), GetBytes(line), out.data() + 1);
      out = out.subspan(1 + GetBytes(line));
    }
  }

  void FilterRows(std::span<const PngScanline> lines, PngScanline line_above, std::span<uint8_t> out) const {
    FilteredPiece piece(out.size(), picture_.GetPixelBytes());
    Bytes whole_row(row_bytes_), row(row_bytes_), above(row_bytes_);
    if (line_above.pass == lines.front().pass) ReadLine(line_above, whole_row, above);
    for (const PngScanline& line : lines) {
      if (line_above.pass != line.pass) std::fill(above.begin(), above.end(), uint8_t(0));
      ReadLine(line, whole_row, row);
      piece.AddRow(std::span(row).first(GetBytes(line)), above.data());
      row.swap(above);
      line_above = line;
    }
    std::ranges::copy(piece.FindSmallest(), out.begin());
  }

  void ReadLine(const PngScanline& line, Bytes& whole_row, Bytes& pixels) const {
    if (!picture_.interlaced) return source_(line.row, pixels.data());
    source_(line.row, whole_row.data());
    TakePixels(whole_row.data(), line, picture_.GetPixelBytes(), pixels.data());
  }

  const PngPicture& picture_;
  const PngWriter::RowSource& source_;
  size_t row_bytes_;
  PngScanline before_{};  // the last row made so far
};

}  // namespace

void PngWriter::WriteHeader(const PngPicture& picture) {
  out_.WriteBytes(kPngSignature);
  uint8_t header[13] = {};
  StoreBig(header, picture.width);
  StoreBig(header + 4, picture.height);
  header[8] = 8;  // bits a sample
  header[9] = uint8_t(picture.color_type);
  header[12] = picture.interlaced;
  WriteChunk("IHDR", header);
}

void PngWriter::WriteResolution(uint32_t pixels_per_meter) {
  uint8_t data[9] = {};
  StoreBig(data, pixels_per_meter);
  StoreBig(data + 4, pixels_per_meter);
  data[8] = 1;  // the unit is the metre
  WriteChunk("pHYs", data);
}

void PngWriter::WriteChunk(std::string_view type, std::span<const uint8_t> data) {
  out_.WriteCount(data.size());
  out_.WriteCString(type);
  out_.WriteBytes(data);
  const uLong type_checksum = crc32(0, reinterpret_cast<const Bytef*>(type.data()), uInt(type.size()));
  out_.WriteLong(int32_t(uint32_t(data.empty() ? type_checksum : crc32_z(type_checksum, data.data(), data.size()))));
}

void PngWriter::WriteText(std::string_view keyword, const NanoTrellis::UnicodeString& text) {
  // Readers take this chunk for Latin-1. Whatever that could get wrong is in the international text alone.
  if (text.IsEmpty() || !std::ranges::all_of(text.UTF16(), [](char16_t unit) { return unit < 0x80; })) return;
  Bytes data;
  Append(data, keyword);
  data.push_back(0);
  Append(data, text.UTF8());
  WriteChunk("tEXt", data);
}

void PngWriter::WriteInternationalText(std::string_view keyword, std::string_view utf8) {
  if (utf8.empty()) return;
  Bytes data;
  Append(data, keyword);
  data.insert(data.end(), 5, 0);  // uncompressed, without language and translated keyword
  Append(data, utf8);
  WriteChunk("iTXt", data);
}

void PngWriter::WritePalette(std::span<const NativeQuad> colors) {
  Bytes data;
  for (const NativeQuad& color : colors) data.insert(data.end(), {color.red, color.green, color.blue});
  WriteChunk("PLTE", data);
}

void PngWriter::WriteTransparentIndex(int index) {
  Bytes alpha(size_t(index) + 1, 255);
  alpha.back() = 0;
  WriteChunk("tRNS", alpha);
}

void PngWriter::WritePixels(const PngPicture& picture, const RowSource& source, LProgressScope& progress) {
  const std::vector<PngScanline> lines = ListScanlines(picture.width, picture.height, picture.interlaced);
  constexpr size_t kBatchBytes = 16 * ParallelDeflate::kBlockSize;  // enough for all cores, little enough to keep
  const size_t line_bytes = size_t(picture.width) * picture.GetPixelBytes() + 1;
  const size_t batch_lines = std::max<size_t>(1, kBatchBytes / line_bytes);

  ScanlineMaker maker(picture, source);
  ParallelDeflate deflate(int64_t{picture.width} * picture.height);
  Bytes data;
  for (size_t first = 0; first < lines.size(); first += batch_lines) {
    const size_t count = std::min(batch_lines, lines.size() - first);
    const bool last = first + count == lines.size();
    const auto report = [&](double done) {
      progress.SetProgress((double(first) + done * double(count)) / double(lines.size()));
    };
    maker.Append(std::span(lines).subspan(first, count), data, [&](double) { report(0); });
    const size_t ready = last ? data.size() : data.size() / ParallelDeflate::kBlockSize * ParallelDeflate::kBlockSize;
    if (ready > 0 || last) deflate.Add(std::span(data).first(ready), last, report);
    data.erase(data.begin(), data.begin() + ptrdiff_t(ready));
    report(1);
  }
  WriteChunk("IDAT", deflate.TakeStream());
}
