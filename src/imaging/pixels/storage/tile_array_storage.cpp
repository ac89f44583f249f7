// The record of a tile array: a version, a length, the bounds, and a slot for each channel that there might be.
#include <numeric>
#include <vector>

#include "foundation/regions/grect_tile_iterator.h"
#include "foundation/streams/write_stream.h"
#include "imaging/pixels/storage/bounded_record.h"
#include "imaging/pixels/storage/stored_rows.h"
#include "imaging/pixels/tiles/image_tile_array.h"
#include "imaging/suites/file/packbits.h"

namespace Tamarind {
namespace {

constexpr int32_t kVersion = 3;
constexpr uint32_t kBoundsBytes = 16;
constexpr int kColorSlots = 24;       // behind them come the slots of a user mask and of alpha
constexpr int32_t kBandRows = 16384;  // each band of rows says for itself whether it is packed
constexpr uint8_t kRaw = 0, kPacked = 1;

template <class Visit>
void ForEachRow(const Channel& channel, const GRect& band, Visit visit) {
  std::vector<uint8_t> row(size_t(band.Width()));
  for (int32_t y = band.top; y < band.bottom; ++y) {
    // The default edge mode fails outside the channel, so the band has to lie within its bounds.
    channel.ReadPixels({band.left, y, band.right, y + 1}, row.data(), 0);
    visit(row);
  }
}

void WriteBand(SWriteStream& stream, const Channel& channel, const GRect& band) {
  // The table of sizes goes ahead of the packed rows, so a first pass only measures them and a
  // second one packs them again. Only the sizes are kept in between, not a whole packed band.
  std::vector<uint32_t> sizes;
  ForEachRow(channel, band, [&](std::span<const uint8_t> row) { sizes.push_back(GetPackedRowSize(row)); });
  if (std::accumulate(sizes.begin(), sizes.end(), int64_t{0}) >= band.Area()) {
    stream.WriteByte(kRaw);
    return ForEachRow(channel, band, [&](std::span<const uint8_t> row) { stream.WriteBytes(row); });
  }
  stream.WriteByte(kPacked);
  // Sixteen bits are enough: a row has at most 30000 pixels, and PackBits adds one byte per 128 at
  // worst, which makes 30235.
  for (const uint32_t size : sizes) stream.WriteShort(int16_t(size));
  ForEachRow(channel, band, [&](std::span<const uint8_t> row) { WritePackedRow(stream, row); });
}

void WriteChannelSlot(SWriteStream& stream, const Channel* channel) {
  // An empty slot is this zero alone, without a length behind it.
  stream.WriteLong(channel != nullptr);
  if (!channel) return;
  StWriteLengthMarker length(stream);
  const GRect& bounds = channel->GetBounds();
  stream.WriteLong(8);
  WriteStoredRect(stream, bounds, EdgeOrder::kTopFirst);
  stream.WriteShort(8);
  // Bands have the full width. A channel of 20000 rows gives one of 16384 and one of 3616, each
  // with its own method byte.
  for (GRectTileIterator band(bounds, bounds.Width(), kBandRows); band.More(); band.Next())
    WriteBand(stream, *channel, *band);
  length.Close();
}

void ReadPackedRow(SReadStream& stream, uint16_t size, std::span<uint8_t> row) {
  const std::vector<uint8_t> packed = stream.ReadBlock(size);
  const uint8_t* source = packed.data();
  // The decoder gets the end of the packed bytes as its limit, and a row that it can't decode
  // fails the whole read.
  if (!FileSuite::PackBitsDecodeRows(&source, row.data(), 1, int32_t(row.size()), 0, source + size))
    ThrowUnknownLayeredFormat();
}

void ReadBand(SReadStream& stream, int depth, const GRect& band, Channel& channel) {
  const uint8_t method = stream.ReadByte();
  if (method != kRaw && method != kPacked) ThrowUnknownLayeredFormat();
  // The sizes of all rows in the band come before the first row, so they are read in one go. A raw
  // band has no such table.
  std::vector<uint16_t> sizes(method == kPacked ? size_t(band.Height()) : 0);
  for (uint16_t& size : sizes) size = stream.ReadUShort();

  // A row of tiles at a time, so that the channel notices those of one value.
  const size_t row_bytes = size_t(band.Width() * depth / 8);
  std::vector<uint8_t> pixels;
  for (GRectTileIterator strip(band, band.Width(), Channel::kTileSize); strip.More(); strip.Next()) {
    pixels.clear();
    for (int32_t y = (*strip).top; y < (*strip).bottom; ++y) {
      pixels.resize(pixels.size() + row_bytes);
      // Taken anew for each row, because the resize above may have moved the memory.
      const std::span row = std::span(pixels).last(row_bytes);
      // The table counts from the top of the band, not from that of the strip.
      method == kPacked ? ReadPackedRow(stream, sizes[size_t(y - band.top)], row) : stream.ReadBytes(row);
    }
    // Narrowing leaves each row where it starts, so the same `row_bytes` holds for the write
    // below. At 16 bits and a width of 100, rows stay 200 bytes apart with pixels in the first
    // 100.
    ConvertRowsTo8Bit(depth, *strip, pixels.data(), ptrdiff_t(row_bytes));
    channel.WritePixels(*strip, pixels.data(), ptrdiff_t(row_bytes));
  }
}

void ReadChannelData(SReadStream& stream, Channel& channel) {
  const GRect bounds = channel.GetBounds();
  const int32_t depth = stream.ReadLong();
  if (depth != 8 && depth != 16 && depth != 32) ThrowUnknownLayeredFormat();
  // The slot repeats what is known already: its rectangle must be that of the whole array, and the
  // depth comes a second time as a short. Any mismatch fails before pixels are read.
  if (ReadStoredRect(stream, EdgeOrder::kTopFirst) != bounds || stream.ReadShort() != depth)
    ThrowUnknownLayeredFormat();
  for (GRectTileIterator band(bounds, bounds.Width(), kBandRows); band.More(); band.Next())
    ReadBand(stream, depth, *band, channel);
}

// Answers whether the slot holds a channel. Without one to put it in, it is skipped.
bool ReadChannelSlot(SReadStream& stream, Channel* channel) {
  if (stream.ReadLong() == 0) return false;
  const uint32_t length = stream.ReadULong();
  if (channel) {
    ReadBoundedRecord(stream, length, [&](SReadStream& slot) { ReadChannelData(slot, *channel); });
  } else {
    // The length lets the reader pass over a slot without understanding what is in it.
    stream.Skip(length);
  }
  return true;
}

// The length of what follows; 0 for an array without pixels.
uint32_t ReadHeader(SReadStream& stream) {
  if (stream.ReadLong() != kVersion) ThrowUnknownLayeredFormat();
  const uint32_t length = stream.ReadULong();
  // A record with pixels starts with its bounds, so a length from 1 to 15 can't be right.
  if (length != 0 && length < kBoundsBytes) ThrowUnknownLayeredFormat();
  return length;
}

}  // namespace

void ImageTileArray::Write(SWriteStream& stream) const {
  // The same test as in Read(), so that nothing is written that reading would refuse. It also
  // keeps rows short enough for the 16-bit sizes in WriteBand().
  NanoTrellis::Require(AreSoundBounds(GetBounds()));
  stream.WriteLong(kVersion);
  StWriteLengthMarker length(stream);
  if (!GetBounds().IsEmpty()) {
    WriteStoredRect(stream, GetBounds(), EdgeOrder::kTopFirst);
    stream.WriteLong(kColorSlots);
    // Every slot is written, used or not. With three colour channels, slots 0 to 2 hold data, 3 to
    // 23 are zeros, then come an empty user mask and alpha.
    for (int i = 0; i < kColorSlots; ++i)
      WriteChannelSlot(stream, i < GetColorChannelCount() ? &GetChannel(i) : nullptr);
    WriteChannelSlot(stream, nullptr);
    WriteChannelSlot(stream, HasAlpha() ? &GetChannel(kAlphaChannel) : nullptr);
  }
  length.Close();
}

// The result is built apart and assigned at the end, so a failure on the way leaves this array as
// it was. The colour space isn't in the record: it is taken from this array and decides how many
// colour slots are kept.
void ImageTileArray::Read(SReadStream& stream) {
  *this = ReadBoundedRecord(stream, ReadHeader(stream), [this](SReadStream& record) {
    const GRect bounds = record.GetLength() == 0 ? GRect{} : ReadStoredRect(record, EdgeOrder::kTopFirst);
    if (!AreSoundBounds(bounds)) ThrowUnknownLayeredFormat();
    ImageTileArray read(bounds, space_, 255, 0, true);
    if (bounds.IsEmpty()) return read;
    // The record states its own number of slots. Those beyond the colour channels of this space
    // are skipped, and channels without a filled slot keep the value they were made with.
    for (uint32_t i = 0, slots = record.ReadCount(4); i < slots; ++i) {
      ReadChannelSlot(record, i < uint32_t(GetColorChannelCount()) ? &read.GetChannel(int(i)) : nullptr);
    }
    ReadChannelSlot(record, nullptr);
    if (ReadChannelSlot(record, &read.GetChannel(kAlphaChannel))) return read;
    // Whether there is alpha shows only at the last slot, after the colours have been read into an
    // array made with it. Without alpha they are handed to an array that has none.
    ImageTileArray opaque(bounds, space_, 255, 0, false);
    for (int i = 0; i < GetColorChannelCount(); ++i) opaque.SetChannel(read.GetChannel(i), i);
    return opaque;
  });
}

// Shares the header check with Read(), so a record of another version fails here too instead of
// being skipped.
void SkipTileArrayRecord(SReadStream& stream) { stream.Skip(ReadHeader(stream)); }

}  // namespace Tamarind
