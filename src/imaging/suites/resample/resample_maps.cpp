/*
 * Fills each destination pixel from the place in the source that a map names, along one axis or in
 * a plane. The map holds positions with 16 bits of fraction, packed in pixel order: one for each
 * pixel, or a pair of u and v. `Axis` turns a position into an index and a fraction, or into
 * nothing, and `Interpolate` reads one or two samples there. A pixel without a place stays
 * unchanged.
 */
#include "imaging/suites/resample/resample_maps.h"

#include <optional>
#include <type_traits>

#include "imaging/suites/instantiate.h"
#include "imaging/suites/plane_desc.h"
#include "imaging/suites/sample_math.h"

namespace ResampleSuite {
namespace {

struct Place {
  ptrdiff_t index;
  uint8_t fraction;  // towards the next; that isn't read when this is 0
};

// The samples from `origin` up to, but not including, `limit`. Indices count from `origin`, so the
// source pointer must point at that sample.
struct Axis {
  int32_t origin;
  int32_t limit;
  bool linear;
  Outside outside = Outside::kSkipped;

  template <class Coordinate>
  std::optional<Place> Find(Coordinate coordinate) const {
    // The difference wraps round in the map's own width, so that 32 bits serve origins below 0 too.
    using Unsigned = std::make_unsigned_t<Coordinate>;
    // An empty range has no sample to clamp to, and `last` would wrap round.
    if (limit <= origin) return std::nullopt;
    const auto last = uint64_t(int64_t{limit} - origin - 1) << 16;
    // With origin 0, the coordinate 1.5 (98304) becomes 65536 without interpolation, which is
    // index 1. With it, 98176 remains, which is index 1 and fraction 127.
    const Unsigned from_origin = Unsigned(coordinate) - (Unsigned(origin) << 16) - (linear ? 128 : 32768);
    uint64_t position = from_origin;
    // A position just below the origin has wrapped to a very large number, so one comparison
    // serves both sides. A position equal to `last` has fraction 0, so the sample after the range
    // is never read.
    if (position > last) {
      if (outside == Outside::kSkipped) return std::nullopt;
      // Read as signed, a position below the origin is negative and goes to the first sample; one
      // beyond the end goes to the last.
      position = std::make_signed_t<Coordinate>(from_origin) < 0 ? 0 : last;
    }
    return Place{ptrdiff_t(position >> 16), uint8_t(linear ? position >> 8 : 0)};
  }
};

template <class Read>
auto Interpolate(Place place, const Read& read) {
  const auto first = read(place.index);
  if (place.fraction == 0) return first;
  const auto second = read(place.index + 1);
  using Sample = decltype(read(0));
  if constexpr (sizeof(Sample) == 1) return Lerp8(first, second, place.fraction);
  // The fraction counts 255ths, so 255 yields `second` itself. Between 100 and 200, a fraction of
  // 127 gives 100 + 12700 / 255 = 149 for whole numbers.
  return Sample(first + (second - first) * place.fraction / 255);
}

template <class Coordinate, class Sample>
void MapAlongAxis(const Coordinate* map, VPlaneDesc<const Sample> source, VPlaneDesc<Sample> destination,
                  int32_t channels, Axis axis) {
  for (ptrdiff_t row = 0; row < destination.rows; ++row) {
    for (ptrdiff_t i = 0; i < destination.columns; ++i) {
      // The map moves on for skipped pixels too, as it has an entry for each one.
      const std::optional<Place> place = axis.Find(*map++);
      for (ptrdiff_t k = 0; place && k < channels; ++k) {
        (&destination.At(row, i))[k] =
            Interpolate(*place, [&](ptrdiff_t index) { return (&source.At(row, index))[k]; });
      }
    }
  }
}

// The source's rows are its u axis.
template <class Coordinate, class Sample>
void MapInPlane(const Coordinate* map, VPlaneDesc<const Sample> source, VPlaneDesc<Sample> destination,
                int32_t channels, Axis u_axis, Axis v_axis) {
  for (ptrdiff_t row = 0; row < destination.rows; ++row) {
    for (ptrdiff_t i = 0; i < destination.columns; ++i, map += 2) {
      // Both must be found, or the pixel stays as it is.
      const std::optional<Place> u = u_axis.Find(map[0]), v = v_axis.Find(map[1]);
      for (ptrdiff_t k = 0; u && v && k < channels; ++k) {
        (&destination.At(row, i))[k] = Interpolate(*u, [&](ptrdiff_t u_index) {
          // Interpolates along v within one u; the outer call then blends two such results, so up
          // to four samples are read for each channel.
          return Interpolate(*v, [&](ptrdiff_t v_index) { return (&source.At(u_index, v_index))[k]; });
        });
      }
    }
  }
}

// Sets only the steps, which is all that `At` needs. Rows and columns stay 0, so `IsEmpty` and
// `AtWrapped` are of no use here; `Axis` keeps the indices in range.
template <class Sample>
VPlaneDesc<const Sample> Stepped(const Sample* base, ptrdiff_t row_bytes, ptrdiff_t column_bytes) {
  return {.base = base, .row_bytes = row_bytes, .column_bytes = column_bytes};
}

}  // namespace

template <class Coordinate, class Sample>
void MapAxisPixels(const Coordinate* map, const Sample* source, Sample* destination, int32_t rows, int32_t columns,
                   int32_t channels, ptrdiff_t source_row_bytes, ptrdiff_t source_step, ptrdiff_t destination_row_bytes,
                   ptrdiff_t destination_step, int32_t origin, int32_t limit, bool linear) {
  MapAlongAxis(map, Stepped(source, source_row_bytes, source_step),
               {destination, rows, destination_row_bytes, columns, destination_step}, channels,
               {origin, limit, linear});
}

template <class Coordinate, class Sample>
void MapPlanePixels(const Coordinate* map, const Sample* source, Sample* destination, int32_t rows, int32_t columns,
                    int32_t channels, ptrdiff_t u_step, ptrdiff_t v_step, ptrdiff_t destination_row_bytes,
                    ptrdiff_t destination_step, int32_t u_origin, int32_t u_limit, int32_t v_origin, int32_t v_limit,
                    bool linear) {
  // `u_step` takes the place of the row bytes, so the two steps alone decide which direction of
  // the source is u.
  MapInPlane(map, Stepped(source, u_step, v_step),
             {destination, rows, destination_row_bytes, columns, destination_step}, channels,
             {u_origin, u_limit, linear}, {v_origin, v_limit, linear});
}

// For one channel and 32-bit maps. Unlike `MapAxisPixels`, which skips what lies outside the
// range, this leaves that choice to `kOutside`.
template <Outside kOutside>
void MapAxis8(const uint32_t* map, const uint8_t* source, uint8_t* destination, int32_t rows, int32_t columns,
              ptrdiff_t source_row_bytes, ptrdiff_t source_step, ptrdiff_t destination_row_bytes,
              ptrdiff_t destination_step, int32_t origin, int32_t limit, bool linear) {
  MapAlongAxis(map, Stepped(source, source_row_bytes, source_step),
               {destination, rows, destination_row_bytes, columns, destination_step}, 1,
               {origin, limit, linear, kOutside});
}

template <Outside kOutside>
void MapPlane8(const uint32_t* map, const uint8_t* source, uint8_t* destination, int32_t rows, int32_t columns,
               ptrdiff_t u_step, ptrdiff_t v_step, ptrdiff_t destination_row_bytes, ptrdiff_t destination_step,
               int32_t u_origin, int32_t u_limit, int32_t v_origin, int32_t v_limit, bool linear) {
  MapInPlane(map, Stepped(source, u_step, v_step),
             {destination, rows, destination_row_bytes, columns, destination_step}, 1,
             {u_origin, u_limit, linear, kOutside}, {v_origin, v_limit, linear, kOutside});
}

INSTANTIATE_PROCEDURE(MapAxisPixels<uint32_t, uint8_t>);
INSTANTIATE_PROCEDURE(MapAxisPixels<int64_t, uint8_t>);
INSTANTIATE_PROCEDURE(MapAxisPixels<int64_t, uint16_t>);
INSTANTIATE_PROCEDURE(MapPlanePixels<uint32_t, uint8_t>);
INSTANTIATE_PROCEDURE(MapPlanePixels<int64_t, uint8_t>);
INSTANTIATE_PROCEDURE(MapPlanePixels<int64_t, uint16_t>);
INSTANTIATE_PROCEDURE(MapAxis8<Outside::kSkipped>);
INSTANTIATE_PROCEDURE(MapAxis8<Outside::kClamped>);
INSTANTIATE_PROCEDURE(MapPlane8<Outside::kSkipped>);
INSTANTIATE_PROCEDURE(MapPlane8<Outside::kClamped>);

}  // namespace ResampleSuite
