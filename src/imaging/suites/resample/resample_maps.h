// Takes each pixel from the place that a map names for it.
//
// A map has a coordinate, or a pair of them, for each pixel of the destination, row by row: uint32_t or int64_t with 16
// bits of fraction. Along each axis the source has the positions from `origin` up to `limit`, and its address is that
// of the origin. All steps are in bytes; the channels of a pixel follow each other. Unless `linear`, the nearest pixel
// is taken. Nothing is read beyond the limits.
#pragma once

#include <cstddef>
#include <cstdint>

namespace ResampleSuite {

// Pixels that are mapped outside stay as they are.
template <class Coordinate, class Sample>
void MapAxisPixels(const Coordinate* map, const Sample* source, Sample* destination, int32_t rows, int32_t columns,
                   int32_t channels, ptrdiff_t source_row_bytes, ptrdiff_t source_step, ptrdiff_t destination_row_bytes,
                   ptrdiff_t destination_step, int32_t origin, int32_t limit, bool linear);
template <class Coordinate, class Sample>
void MapPlanePixels(const Coordinate* map, const Sample* source, Sample* destination, int32_t rows, int32_t columns,
                    int32_t channels, ptrdiff_t u_step, ptrdiff_t v_step, ptrdiff_t destination_row_bytes,
                    ptrdiff_t destination_step, int32_t u_origin, int32_t u_limit, int32_t v_origin, int32_t v_limit,
                    bool linear);

enum class Outside { kSkipped, kClamped };

// These map one channel of bytes.
template <Outside kOutside>
void MapAxis8(const uint32_t* map, const uint8_t* source, uint8_t* destination, int32_t rows, int32_t columns,
              ptrdiff_t source_row_bytes, ptrdiff_t source_step, ptrdiff_t destination_row_bytes,
              ptrdiff_t destination_step, int32_t origin, int32_t limit, bool linear);
template <Outside kOutside>
void MapPlane8(const uint32_t* map, const uint8_t* source, uint8_t* destination, int32_t rows, int32_t columns,
               ptrdiff_t u_step, ptrdiff_t v_step, ptrdiff_t destination_row_bytes, ptrdiff_t destination_step,
               int32_t u_origin, int32_t u_limit, int32_t v_origin, int32_t v_limit, bool linear);

}  // namespace ResampleSuite
