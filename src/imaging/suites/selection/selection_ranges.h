// Makes masks from colours: by their nearness to a sampled colour, or by tables that say how much of each bin belongs.
//
// What a Set procedure chooses is the process's, so these loops belong to one thread. Without tables they do nothing.
// All source planes share their row bytes; in the premultiplied forms the last one is the alpha.
#pragma once

#include <array>
#include <cstddef>
#include <cstdint>

namespace SelectionSuite {

// --- Colour ranges

// Colours within `tolerance` of the seed belong fully, those up to `feather` further out in part. A fourth plane (a
// mask, mostly) belongs from 1 to twice `fourth`. With a positive count, the range in which the sample differs most
// from the seed ends at the sample. The arguments are 8-bit at both depths.
template <size_t kPlanes>
using RangeSetter = void(const std::array<uint8_t, kPlanes>& seed, uint8_t fourth, int32_t tolerance, int32_t feather,
                         const std::array<uint8_t, kPlanes>& sample, int32_t sample_count);
extern RangeSetter<1>&SetGrayRange8, &SetGrayRange16;
extern RangeSetter<3>&SetColorRange8, &SetColorRange16;
extern RangeSetter<3>&SetColorRangeNoDiff8, &SetColorRangeNoDiff16;  // the channels' differences don't count
extern RangeSetter<4>&SetColorRangePremultiplied8, &SetColorRangePremultiplied16;

// How much each pixel belongs to the ranges. A null fourth plane is full.
template <class Sample, size_t kPlanes>
using RangeLoop = void(const std::array<const Sample*, kPlanes>& planes, const Sample* fourth, Sample* destination,
                       int32_t rows, int32_t columns, ptrdiff_t source_row_bytes, ptrdiff_t destination_row_bytes);
extern RangeLoop<uint8_t, 1>& GrayRange8;
extern RangeLoop<uint8_t, 3>&ColorRange8, &ColorRangeNoDiff8;
extern RangeLoop<uint8_t, 4>& ColorRangePremultiplied8;
extern RangeLoop<uint16_t, 1>& GrayRange16;
extern RangeLoop<uint16_t, 3>&ColorRange16, &ColorRangeNoDiff16;
extern RangeLoop<uint16_t, 4>& ColorRangePremultiplied16;

// --- Tables

using LookupTable = std::array<uint8_t, 256>;

// One for each histogram of the `ColorStatistics`.
using ColorLookupTables = std::array<LookupTable, 6>;
void SetLookupTables(const ColorLookupTables* tables);

template <class Sample, size_t kPlanes, class Result = uint8_t>
using PixelLoop = void(const std::array<const Sample*, kPlanes>& planes, Result* destination, int32_t rows,
                       int32_t columns, ptrdiff_t source_row_bytes, ptrdiff_t destination_row_bytes);

// The least that the tables say of a pixel.
extern PixelLoop<uint8_t, 1>& OneChannelLookup8;
extern PixelLoop<uint8_t, 2>&TwoChannelLookupMin8, &OneChannelLookupPremultiplied8;
extern PixelLoop<uint8_t, 3>&ColorLookupMin8, &TwoChannelLookupMinPremultiplied8;
extern PixelLoop<uint8_t, 4>& ColorLookupMinPremultiplied8;
extern PixelLoop<uint16_t, 1>& OneChannelLookup16;
extern PixelLoop<uint16_t, 2>&TwoChannelLookupMin16, &OneChannelLookupPremultiplied16;
extern PixelLoop<uint16_t, 3>&ColorLookupMin16, &TwoChannelLookupMinPremultiplied16;
extern PixelLoop<uint16_t, 4>& ColorLookupMinPremultiplied16;

// Channels are numbered 0 to 57.
void SetRangeTable(int16_t channel, const LookupTable* table);

// Lowers the destination to what the channel's table says of the source.
template <class Sample>
using MinWithTableLoop = void(const Sample* source, uint8_t* destination, int16_t channel, int32_t rows,
                              int32_t columns, ptrdiff_t source_row_bytes, ptrdiff_t destination_row_bytes);
extern MinWithTableLoop<uint8_t>& MinWithTable8;
extern MinWithTableLoop<uint16_t>& MinWithTable16;

// The least of three planes, each through its own curve of 256 entries, or of 4097 at 16 bits.
template <class Sample>
using CurveMinLoop = void(const std::array<const Sample*, 3>& planes, Sample* destination,
                          const std::array<const Sample*, 3>& curves, int32_t rows, int32_t columns,
                          ptrdiff_t source_row_bytes, ptrdiff_t destination_row_bytes);
extern CurveMinLoop<uint8_t>& LookupMin3Planes8;
extern CurveMinLoop<uint16_t>& LookupMin3Planes16;

// --- Others

// How far the first channel lies above both others (reds, say), or below them (cyans).
extern PixelLoop<uint8_t, 3>&ChannelExcess8, &ChannelDeficit8;
extern PixelLoop<uint16_t, 3, uint16_t>&ChannelExcess16, &ChannelDeficit16;

// Takes the matte colour out of partly transparent pixels.
template <class Sample, size_t kPlanes>
using RemoveMatteLoop = void(const std::array<Sample*, kPlanes>& planes, const Sample* alpha,
                             const std::array<Sample, kPlanes>& matte, int32_t rows, int32_t columns,
                             ptrdiff_t row_bytes, ptrdiff_t alpha_row_bytes);
extern RemoveMatteLoop<uint8_t, 1>& RemoveMatte1x8;
extern RemoveMatteLoop<uint8_t, 3>& RemoveMatte3x8;
extern RemoveMatteLoop<uint8_t, 4>& RemoveMatte4x8;
extern RemoveMatteLoop<uint16_t, 1>& RemoveMatte1x16;
extern RemoveMatteLoop<uint16_t, 3>& RemoveMatte3x16;
extern RemoveMatteLoop<uint16_t, 4>& RemoveMatte4x16;

// Stretches `low` to `high` over the whole scale where the mask isn't selected.
void RampOutsideMask8(const uint8_t* mask, uint8_t* plane, int32_t rows, int32_t columns, ptrdiff_t mask_row_bytes,
                      ptrdiff_t row_bytes, uint8_t low, uint8_t high);

// For clients that say when they have finished; there is nothing to release.
inline void EndColorRange() {}
inline void EndLookupTables() {}
inline void EndRangeTable() {}

}  // namespace SelectionSuite
