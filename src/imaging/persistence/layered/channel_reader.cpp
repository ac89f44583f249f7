/*
 * Decodes raw and PackBits rows of 8, 16 or 32 bits and stores them as samples of 8 bits.
 * ReadStrips() is the loop that the readers share: it checks the sizes, fills one strip of rows
 * after the other and hands each to a callback, which narrows and stores it. LayerChannelReader
 * writes strips straight to its layer, except for the colours of 32-bit RGB that need toning.
 * Those are staged until all three are there, and reach the layer only through Finish(), which
 * must follow the last channel.
 */
#include "imaging/persistence/layered/channel_reader.h"

#include <numeric>

#include "foundation/regions/grect_tile_iterator.h"
#include "foundation/streams/read_stream.h"
#include "imaging/persistence/layered/channel_record.h"
#include "imaging/pixels/storage/stored_rows.h"
#include "imaging/pixels/storage/unknown_format.h"
#include "imaging/pixels/tiles/channel_buffer.h"
#include "imaging/pixels/tiles/image_tile.h"
#include "imaging/suites/bit_rows.h"
#include "imaging/suites/file/packbits.h"
#include "imaging/suites/sample_math.h"

namespace Tamarind {
namespace {

constexpr int kFloatDepth = 32;
constexpr uint32_t kFull16InFiles = 65535;

enum class DamagedRows { kFail, kKeep };

// A row of tiles, with samples as the file has them.
struct Strip {
  GRect rect;
  uint8_t* base;
  ptrdiff_t row_bytes;

  // Converts in place, over the strip's own bytes, and returns a buffer on the same memory. So it
  // may be called once for a strip, and the result holds only until the callback returns.
  ChannelBuffer NarrowTo8Bit(int depth) const {
    ConvertRowsTo8Bit(depth, rect, base, row_bytes, kFull16InFiles);
    return {rect, base, row_bytes};
  }
};

// The table counts from the top of the rectangle: with a top of -10, row -8 has entry 2. Inline
// sizes stand right in front of their row, so this must be called once for each row, in order,
// just before its bytes are read.
uint16_t GetPackedSize(SReadStream& stream, const StoredChannel& stored, int32_t y) {
  return stored.compression == ChannelCompression::kPacked ? stored.row_sizes[size_t(y - stored.rect.top)]
                                                           : stream.ReadUShort();
}

void UnpackRow(std::span<const uint8_t> packed, std::span<uint8_t> row, DamagedRows damaged) {
  // The buffer still has the rows of the strip before, which would otherwise show behind the place
  // where decoding stopped.
  if (damaged == DamagedRows::kKeep) std::ranges::fill(row, 0);
  const uint8_t* source = packed.data();
  const bool whole =
      FileSuite::PackBitsDecodeRows(&source, row.data(), 1, int32_t(row.size()), 0, source + packed.size());
  if (!whole && damaged == DamagedRows::kFail) ThrowUnknownLayeredFormat();
}

// Whole rows of tiles, so that a channel notices those of one value.
void ReadStrips(SReadStream& stream, int depth, const StoredChannel& stored, DamagedRows damaged,
                const std::function<void(const Strip&)>& take) {
  NanoTrellis::Require(depth == 8 || depth == 16 || depth == kFloatDepth);
  // Comes before the buffers are made, so that a size the file can't hold fails without a large
  // allocation.
  RequireRoomForPixels(stream, stored.rect);
  const size_t row_bytes = PackedRowBytes(stored.rect.Width(), depth);
  // UnpackRow() passes the row's size on as an int32_t.
  if (row_bytes > INT32_MAX) ThrowUnknownLayeredFormat();
  std::vector<uint8_t> rows(row_bytes * size_t(std::min(stored.rect.Height(), Channel::kTileSize)));
  // Twice the row is enough even for the worst case, a single byte that packs to two. Row sizes
  // have 16 bits, so more than UINT16_MAX is never needed. A row of 200 bytes may thus take up to
  // 400 packed ones; a larger size fails below.
  std::vector<uint8_t> packed(std::min<size_t>(2 * row_bytes, UINT16_MAX));
  for (GRectTileIterator strip(stored.rect, stored.rect.Width(), Channel::kTileSize); strip.More(); strip.Next()) {
    for (int32_t y = (*strip).top; y < (*strip).bottom; ++y) {
      const std::span row = std::span(rows).subspan(size_t(y - (*strip).top) * row_bytes, row_bytes);
      if (stored.compression == ChannelCompression::kRaw) {
        stream.ReadBytes(row);
        continue;
      }
      const size_t size = GetPackedSize(stream, stored, y);
      if (size > packed.size()) ThrowUnknownLayeredFormat();
      stream.ReadBytes({packed.data(), size});
      UnpackRow({packed.data(), size}, row, damaged);
    }
    // The next strip overwrites the same memory, so the callback must be done with it when it
    // returns.
    take({*strip, rows.data(), ptrdiff_t(row_bytes)});
  }
}

// Floats of the machine, made from big-endian ones that lie one behind the other.
class FloatPlane {
 public:
  // Copies the samples, so the memory at `stored` is free again afterwards; callers let
  // NarrowInto() write its bytes over it.
  FloatPlane(const GRect& rect, const uint8_t* stored) : rect_(rect), samples_(size_t(rect.Area())) {
    for (size_t i = 0; i < samples_.size(); ++i) samples_[i] = std::bit_cast<float>(LoadBig<uint32_t>(stored + 4 * i));
  }

  PlaneRows<float> GetRows() { return {samples_.data(), rect_.Width() * ptrdiff_t{sizeof(float)}}; }
  ChannelBuffer NarrowInto(uint8_t* memory) const {
    std::ranges::transform(samples_, memory, SampleFloatTo8);
    return {rect_, memory, rect_.Width()};
  }

 private:
  GRect rect_;
  std::vector<float> samples_;
};

ChannelBuffer ToneGray(const Strip& strip, const HDRToningSettings& toning) {
  FloatPlane plane(strip.rect, strip.base);
  ToneHDRPlane({FilterSuite::ReadOnly(plane.GetRows()), plane.GetRows(), strip.rect.Height(), strip.rect.Width()},
               toning);
  return plane.NarrowInto(strip.base);
}

// Where the floats of a part of the rectangle lie in a plane of bytes.
GRect ToStaged(const GRect& part, const GRect& rect) {
  const GRect moved = part.MovedBy(GPoint{} - rect.Origin());
  return {.left = 4 * moved.left, .top = moved.top, .right = 4 * moved.right, .bottom = moved.bottom};
}

}  // namespace

std::optional<ChannelCompression> ReadCompression(SReadStream& stream) {
  const auto compression = ChannelCompression(stream.ReadShort());
  if (compression < ChannelCompression::kRaw || compression > ChannelCompression::kPackedInline) return std::nullopt;
  return compression;
}

std::vector<uint16_t> ReadRowSizes(SReadStream& stream, ChannelCompression compression, uint64_t rows) {
  if (compression != ChannelCompression::kPacked) return {};
  // Each entry has two bytes. Dividing what remains, instead of doubling `rows`, can't overflow,
  // and the check comes before the table is allocated.
  if (rows > stream.GetRemaining() / 2) ThrowUnknownLayeredFormat();
  std::vector<uint16_t> sizes(rows);
  for (uint16_t& size : sizes) size = stream.ReadUShort();
  return sizes;
}

void RequireRoomForPixels(SReadStream& stream, const GRect& rect, uint32_t channels) {
  if (rect.IsEmpty()) return;
  // A packet of two bytes stands for 128 at the most.
  const uint64_t least_row = std::min<uint64_t>(uint64_t(rect.Width()), 2 * ((uint64_t(rect.Width()) + 127) / 128));
  if (least_row * uint64_t(rect.Height()) > stream.GetLength() / channels) ThrowUnknownLayeredFormat();
}

void LayerChannelReader::ReadChannelRowsIntoLayer(const StoredChannel& stored, int channel) {
  // Alpha and masks have negative numbers and aren't toned; they are only narrowed, like the
  // colours of modes other than RGB and grayscale.
  const bool is_toned = file_.depth == kFloatDepth && channel >= 0 && !file_.toning.IsIdentity();
  if (is_toned && file_.mode == ImageMode::kRGB) return Stage(stored, channel);
  ReadStrips(stream_, file_.depth, stored, DamagedRows::kFail, [&](const Strip& strip) {
    ChannelBuffer pixels = is_toned && file_.mode == ImageMode::kGrayscale ? ToneGray(strip, file_.toning)
                                                                           : strip.NarrowTo8Bit(file_.depth);
    WriteToLayer(pixels, channel);
  });
}

void LayerChannelReader::Finish() {
  if (!staged_rect_.IsEmpty()) ToneHDRIntoLayer();
}

void LayerChannelReader::Stage(const StoredChannel& stored, int channel) {
  ReadStrips(stream_, kFloatDepth, stored, DamagedRows::kFail, [&](const Strip& strip) {
    // The first strip makes all three planes for its rectangle, so the colours must share one
    // rectangle, and `channel` must be 0 to 2. A channel without strips leaves staged_rect_ empty,
    // by which Finish() knows that there is nothing to tone.
    if (staged_rect_.IsEmpty()) staged_.fill(Channel(ToStaged(stored.rect, stored.rect)));
    staged_rect_ = stored.rect;
    staged_[size_t(channel)].WritePixels(ToStaged(strip.rect, stored.rect), strip.base, strip.row_bytes);
  });
}

void LayerChannelReader::ToneHDRIntoLayer() {
  const GRect chunk = GetChunkRect(staged_rect_);
  // Room for the floats of the largest piece. Each load overwrites the one before, which
  // FloatPlane has already copied, and the narrowed samples go through the same memory below.
  std::vector<uint8_t> bytes(4 * size_t(chunk.Area()));
  for (GRectTileIterator piece(staged_rect_, chunk.Width(), chunk.Height()); piece.More(); piece.Next()) {
    const auto load = [&](const Channel& staged) {
      const GRect part = ToStaged(*piece, staged_rect_);
      staged.ReadPixels(part, bytes.data(), part.Width());
      return FloatPlane(*piece, bytes.data());
    };
    std::array planes{load(staged_[0]), load(staged_[1]), load(staged_[2])};
    ToneHDRPixelsInPlace({planes[0].GetRows(), planes[1].GetRows(), planes[2].GetRows()}, (*piece).Height(),
                         (*piece).Width(), file_.toning, GetLuminanceWeights());
    for (size_t channel = 0; channel < planes.size(); ++channel) {
      ChannelBuffer pixels = planes[channel].NarrowInto(bytes.data());
      layer_.SetChannelBuffer(pixels, int(channel));
    }
  }
}

void LayerChannelReader::WriteToLayer(ChannelBuffer& strip, int channel) {
  if (channel < 0 || file_.mode != ImageMode::kIndexed) {
    const bool is_gray = file_.mode == ImageMode::kGrayscale;
    return layer_.SetChannelBuffer(strip, channel, is_gray ? ChannelValues::kGray : ChannelValues::kOfChannel);
  }
  if (layer_.GetLayerType() == LayerType::kIndexed)
    return layer_.SetChannelBuffer(strip, channel, ChannelValues::kIndexes);

  // The indexes need a copy of their own, because the loop below fills `strip` with one colour
  // after the other.
  Channel indexes(strip.GetBounds());
  indexes.WriteBuffer(strip);
  const IndexedLayer colors(indexes, file_.palette);
  // If the file has transparency of its own, the loop leaves alpha out so as not to overwrite it
  // with the palette's.
  for (int color = has_transparency_ ? 0 : kAlphaChannel; color < colors.GetColorSpace()->GetChannelCount(); ++color) {
    colors.GetChannelBuffer(strip, color);
    layer_.SetChannelBuffer(strip, color);
  }
}

Channel ReadChannelRows(SReadStream& stream, int depth, const StoredChannel& stored) {
  Channel channel(stored.rect);
  ReadStrips(stream, depth, stored, DamagedRows::kKeep, [&](const Strip& strip) {
    ChannelBuffer pixels = strip.NarrowTo8Bit(depth);
    channel.WriteBuffer(pixels);
  });
  return channel;
}

void SkipChannelRows(SReadStream& stream, int depth, const StoredChannel& stored) {
  switch (stored.compression) {
    case ChannelCompression::kRaw:
      return stream.Skip(PackedRowBytes(stored.rect.Width(), depth) * uint64_t(stored.rect.Height()));
    case ChannelCompression::kPacked:
      // The table itself has been read already, so only the rows are skipped. The start value
      // makes the sum one of 64 bits.
      return stream.Skip(std::accumulate(stored.row_sizes.begin(), stored.row_sizes.end(), uint64_t{0}));
    case ChannelCompression::kPackedInline:
      // Nothing tells the whole length, so the way leads from one row's size to the next.
      for (int32_t y = stored.rect.top; y < stored.rect.bottom; ++y) stream.Skip(stream.ReadUShort());
  }
}

}  // namespace Tamarind
