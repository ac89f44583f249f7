// The operations of a tile that look at each sample by itself: tables, inversions and counting.
#include "imaging/pixels/tiles/channel_buffer.h"
#include "imaging/pixels/tiles/image_tile.h"
#include "imaging/suites/blend/blend_suite.h"
#include "imaging/suites/memory/memory_suite.h"

namespace Tamarind {
namespace {

constexpr ptrdiff_t kTableSize = 256;

// Maps the first `count` channels; the table of each lies `table_step` bytes behind that of the one before.
void MapChannels(const ImageTile& source, ImageTile& destination, int count, const uint8_t* tables,
                 ptrdiff_t table_step) {
  // LookupRect gets only the source's height and width, so both tiles must be of one size for the
  // destination to be filled exactly.
  RequireSameSize(source.GetBounds(), destination.GetBounds());
  for (int i = 0; i < count; ++i) {
    RequirePlane(source.GetPlane(i));
    // A table_step of 0 gives each channel the same table; with 256, channel 2 reads its own at
    // tables + 512.
    MemorySuite::LookupRect(source.GetPlane(i), destination.GetPlane(i), source.GetHeight(), source.GetWidth(),
                            source.GetRowBytes(), destination.GetRowBytes(), tables + i * table_step);
  }
}

}  // namespace

void ImageTile::ApplyTable(const ImageTile& source, const uint8_t* table) {
  MapChannels(source, *this, channel_count_, table, 0);
}

void ImageTile::ApplyTables(const ImageTile& source, const uint8_t* tables) {
  MapChannels(source, *this, channel_count_, tables, kTableSize);
}

void ImageTile::ApplyTableToLuminance(const ImageTile& source, const uint8_t* table, bool luminance_only) {
  // Without a space_ the table goes to every channel. When only the first is mapped, the others of
  // this tile are not written: they keep what they held and take nothing from the source.
  const bool first_only = luminance_only && space_ && space_->TonesFirstChannelOnly();
  MapChannels(source, *this, first_only ? 1 : channel_count_, table, 0);
}

void ImageTile::MapIndexedThroughTables(const uint8_t* tables, const uint8_t* indexes, int depth,
                                        ptrdiff_t index_row_bytes) {
  if (depth != 8 && depth != 16) return;
  const int step = depth / 8;
  // The last channel first, so that the indexes may be the tile's own first plane.
  for (int i = channel_count_ - 1; i >= 0; --i) {
    const uint8_t* table = tables + i * kTableSize;
    for (int32_t y = 0; y < GetHeight(); ++y) {
      // Of a 16-bit index the second byte counts, hence the start at step - 1: pixel 3 reads byte
      // 7 of the row. The read place never lies before x, so a row looked up in place reads each
      // index before it is overwritten.
      const uint8_t* index = indexes + y * index_row_bytes + (step - 1);
      uint8_t* row = planes_[i] + y * row_bytes_;
      for (int32_t x = 0, width = GetWidth(); x < width; ++x) row[x] = table[index[x * step]];
    }
  }
}

void ImageTile::InvertFrom(const ImageTile& source) {
  RequireSameSize(bounds_, source.bounds_);
  for (int i = 0; i < channel_count_; ++i) {
    RequirePlane(source.GetPlane(i));
    MemorySuite::InvertRect(source.GetPlane(i), planes_[i], GetHeight(), GetWidth(), source.row_bytes_, row_bytes_);
  }
}

void ImageTile::InvertWhereMasked(ChannelBuffer& where) {
  if (where.IsConstant(0)) return;
  // The test for 0 came first, so a constant here is non-zero and the whole tile is inverted, with
  // itself as the source.
  if (where.IsConstant()) return InvertFrom(*this);
  RequireSameSize(bounds_, where.GetBounds());
  where.Materialize();
  for (int i = 0; i < channel_count_; ++i) {
    for (int32_t y = 0; y < GetHeight(); ++y) {
      const uint8_t* flags = where.GetBase() + y * where.GetRowBytes();
      uint8_t* row = planes_[i] + y * row_bytes_;
      // A flag of 1 inverts as fully as one of 255: XOR with 255 turns 200 into 55.
      for (int32_t x = 0, width = GetWidth(); x < width; ++x) row[x] ^= flags[x] != 0 ? 255 : 0;
    }
  }
}

void ImageTile::ModulateMaskByChannel(ChannelBuffer& coverage, int channel, const uint8_t* table,
                                      bool weigh_by_tile_mask) const {
  const uint8_t* plane = GetPlane(channel);
  RequirePlane(plane);
  coverage.Materialize();
  BlendSuite::BlendRangeWeightMasked8(plane, coverage.GetBase(), weigh_by_tile_mask ? GetMask() : nullptr, GetHeight(),
                                      GetWidth(), row_bytes_, coverage.GetRowBytes(), row_bytes_, table);
}

// Adds to bins and count without clearing them, so that several tiles can be counted into the same
// ones; the caller sets the start values. Three channels need 768 bins.
void ImageTile::AccumulateHistogram(std::span<uint32_t> bins, uint32_t& count) const {
  NanoTrellis::Require(bins.size() >= size_t(channel_count_ * kTableSize));
  for (int i = 0; i < channel_count_; ++i) {
    uint32_t* channel_bins = bins.data() + i * kTableSize;
    for (int32_t y = 0; y < GetHeight(); ++y) {
      const uint8_t* row = planes_[i] + y * row_bytes_;
      const uint8_t* alpha = mask_ ? mask_ + y * row_bytes_ : nullptr;
      for (int32_t x = 0, width = GetWidth(); x < width; ++x) channel_bins[row[x]] += !alpha || alpha[x] != 0;
    }
  }
  // Goes up by pixels, not samples, as much as the bins of one channel do: a 128 by 128 tile
  // without a mask adds 16384.
  count +=
      uint32_t(mask_ ? MemorySuite::CountNonZeroRect(GetMask(), GetHeight(), GetWidth(), row_bytes_) : bounds_.Area());
}

}  // namespace Tamarind
