/*
 * Measures the rows of a channel and writes them, raw or packed, for a layered file. WriteEntry()
 * gives the length apart from the data, so the length has to be known before any row is written.
 * Measure() therefore runs through the source once to count, and WriteRows() runs through it again
 * to write, both by way of ForEachRow(). The source must give the same pixels each time, or the
 * sizes no longer fit the rows.
 */
#include "imaging/persistence/layered/channel_record.h"

#include <algorithm>
#include <numeric>

#include "foundation/regions/grect_tile_iterator.h"
#include "foundation/streams/read_stream.h"
#include "foundation/streams/write_stream.h"
#include "imaging/pixels/storage/stored_rows.h"
#include "imaging/pixels/tiles/channel_buffer.h"

namespace Tamarind {
namespace {

constexpr int64_t kCompressionWordSize = 2, kRowCountSize = 2;
constexpr int64_t kUnknownLength = -1;

// Aims at strips of up to 1 MiB, in whole tiles where at least one fits. A width of 3000 gives 349
// rows, which are then cut to a multiple of the tile size unless a tile is higher than that. Very
// wide rectangles still get one row.
int32_t GetStripHeight(const GRect& rect) {
  constexpr int32_t kStripBytes = 1 << 20;
  if (rect.Area() <= kStripBytes) return rect.Height();
  const int32_t rows = std::max(1, kStripBytes / rect.Width());
  return rows < Channel::kTileSize ? rows : rows - rows % Channel::kTileSize;
}

}  // namespace

ChannelRecord ChannelRecord::ForLayer(int id, const GRect& rect, Source source, ChannelCompression compression,
                                      LProgressScope& progress) {
  ChannelRecord record;
  record.id_ = id;
  record.rect_ = rect.IsEmpty() ? GRect{} : rect;
  record.source_ = std::move(source);
  // Inline sizes would leave the length open, by which a reader skips the channel.
  record.compression_ = compression == ChannelCompression::kRaw ? compression : ChannelCompression::kPacked;
  record.Measure(progress);
  const std::vector<uint32_t>& counts = record.row_counts_;
  const bool fits_table = std::ranges::all_of(counts, [](uint32_t count) { return count <= UINT16_MAX; });
  // Packed rows that save nothing are written raw. An empty rectangle ends here too, as 0 >= 0,
  // with a length of 2 for the compression word alone.
  if (!fits_table || std::accumulate(counts.begin(), counts.end(), int64_t{0}) >= rect.Area()) record.MakeRaw();
  return record;
}

ChannelRecord ChannelRecord::ForChannel(const Channel& channel, const GRect& rect, ChannelCompression compression,
                                        LProgressScope& progress) {
  ChannelRecord record;
  record.rect_ = rect;
  // The lambda holds its own Channel, so the record doesn't depend on the caller's.
  record.source_ = [channel](ChannelBuffer& strip) { channel.ReadBuffer(strip, EdgeMode::kDefault); };
  record.compression_ = compression;
  record.Measure(progress);
  return record;
}

ChannelRecord ChannelRecord::Read(SReadStream& stream) {
  ChannelRecord record;
  record.id_ = stream.ReadShort();
  record.length_ = stream.ReadLong();
  return record;
}

void ChannelRecord::WriteEntry(SWriteStream& stream) const {
  stream.WriteShort(int16_t(id_));
  stream.WriteCount(uint64_t(length_));
}

void ChannelRecord::Measure(LProgressScope& progress) {
  if (compression_ == ChannelCompression::kPacked) {
    ForEachRow(progress, [&](std::span<const uint8_t> row) { row_counts_.push_back(GetPackedRowSize(row)); });
    // Three rows of 10, 12 and 8 packed bytes give 2 + 3 * 2 + 30 = 38.
    length_ = std::accumulate(row_counts_.begin(), row_counts_.end(),
                              kCompressionWordSize + kRowCountSize * std::ssize(row_counts_));
  } else if (compression_ == ChannelCompression::kRaw) {
    MakeRaw();
  } else {
    // Only ForChannel() can lead here, since ForLayer() replaces inline sizes by a table.
    length_ = kUnknownLength;
  }
  progress.SetProgress(1);
}

void ChannelRecord::MakeRaw() {
  compression_ = ChannelCompression::kRaw;
  // Without counts WriteRowCounts() writes nothing, as raw data has no table.
  row_counts_.clear();
  length_ = kCompressionWordSize + rect_.Area();
}

void ChannelRecord::ForEachRow(LProgressScope& progress,
                               const std::function<void(std::span<const uint8_t>)>& visit) const {
  if (rect_.IsEmpty()) return;
  for (GRectTileIterator strips(rect_, rect_.Width(), GetStripHeight(rect_)); strips.More(); strips.Next()) {
    const GRect& rect = *strips;
    StScratchChannelBuffer strip(rect);
    source_(strip);
    strip.Materialize();
    for (int32_t y = rect.top; y < rect.bottom; ++y) visit({strip.GetAddress({rect.left, y}), size_t(rect.Width())});
    progress.SetProgress(double(rect.bottom - rect_.top) / rect_.Height());
  }
}

void ChannelRecord::WriteRowCounts(SWriteStream& stream) const {
  // The cast keeps the 16 bits: 40000 goes out as -25536, which ReadUShort() reads as 40000 again.
  for (const uint32_t count : row_counts_) stream.WriteShort(int16_t(count));
}

void ChannelRecord::WriteRows(SWriteStream& stream, LProgressScope& progress) const {
  ForEachRow(progress, [&](std::span<const uint8_t> row) {
    // The size must precede its row, so the row is measured here before it is packed.
    if (compression_ == ChannelCompression::kPackedInline) stream.WriteShort(int16_t(GetPackedRowSize(row)));
    compression_ == ChannelCompression::kRaw ? stream.WriteBytes(row) : WritePackedRow(stream, row);
  });
  progress.SetProgress(1);
}

void ChannelRecord::WriteLayerData(SWriteStream& stream, LProgressScope& progress) const {
  stream.WriteShort(int16_t(compression_));
  WriteRowCounts(stream);
  WriteRows(stream, progress);
}

}  // namespace Tamarind
