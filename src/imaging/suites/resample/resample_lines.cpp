/*
 * Walks a trapezoid between two edges, finds the pixels of each row that lie between them, and
 * follows a straight line through the source to fill them. The edges move in float; a sampler
 * turns each line into fixed point, one short piece at a time. The clipped walk first checks a
 * span with those same pieces to choose between two samplers. `FillPolygon` shares only the rule
 * for spans and writes a single value.
 */
#include "imaging/suites/resample/resample_lines.h"

#include <algorithm>
#include <cmath>

#include "foundation/rounding.h"
#include "imaging/suites/instantiate.h"
#include "imaging/suites/row_loops.h"
#include "imaging/suites/sample_math.h"

namespace ResampleSuite {
namespace {

// A position in the source, counted in samples, and the step from one pixel to the next.
struct Line {
  float x, y, dx, dy;
};

// A short piece of a line, with 16 bits of fraction.
struct FixedLine {
  explicit FixedLine(const Line& line)
      : x(ToFixed(line.x)), y(ToFixed(line.y)), dx(ToFixed(line.dx)), dy(ToFixed(line.dy)) {}

  // The shift rounds down, so a position of -0.25 gives -1 and is found outside, instead of
  // passing as sample 0.
  int64_t Column(int64_t i) const { return (x + i * dx) >> 16; }
  int64_t Row(int64_t i) const { return (y + i * dy) >> 16; }
  bool IsInside(int64_t i, SourceSize size) const {
    return Row(i) >= 0 && Row(i) < size.rows && Column(i) >= 0 && Column(i) < size.columns;
  }

  static int64_t ToFixed(float value) {
    // Bounds positions and steps alike, so that `x + i * dx` stays well within 64 bits for the
    // fewer than 250 steps of a piece.
    constexpr double kBeyondAllSources = 0x1p48;
    return RoundTo<int64_t>(std::trunc(std::clamp(value * 65536.0 + 0.5, -kBeyondAllSources, kBeyondAllSources)));
  }

  int64_t x, y, dx, dy;
};

// Calls `work(piece, its first pixel, its count)`. Each piece starts anew, so that rounded steps don't add up.
template <class Work>
void ForPieces(Line line, int32_t first, int32_t count, const Work& work) {
  constexpr int32_t kLongestPiece = 250;
  while (count > kLongestPiece) {
    // Halves until the pieces are short enough: 600 pixels become four pieces of 150.
    const int32_t half = count / 2;
    ForPieces(line, first, half, work);
    line.x += float(half) * line.dx;
    line.y += float(half) * line.dy;
    first += half;
    count -= half;
  }
  if (count > 0) work(FixedLine(line), first, count);
}

// The columns whose centres lie between two edges, cut to the allowed range. The arguments are the
// edges less 0.5: edges at 1.2 and 4.5 give 0.7 and 4, hence columns 1 to 4. The count can be 0 or
// negative, so callers must test it.
struct Span {
  Span(double left_center, double right_center, int32_t first_column, int32_t last_column)
      : first(std::max(first_column, RoundToLong(std::ceil(left_center)))),
        count(left_center <= right_center
                  ? int64_t{std::min(last_column, RoundToLong(std::floor(right_center)))} - first + 1
                  : 0) {}

  // Must be declared before `count`, whose initializer reads it.
  int32_t first;
  int64_t count;
};

// Calls `sample(line, address, count)` for each span.
template <class Sample>
void ForSpans(void* destination, PolygonEdge first, PolygonEdge second, int32_t last_column, int32_t rows,
              ptrdiff_t row_bytes, int32_t sample_shift, const Sample& sample) {
  for (ptrdiff_t row = 0; row < rows; ++row) {
    // Chosen anew in each row, so edges that cross simply trade sides.
    const PolygonEdge &left = second.x < first.x ? second : first, &right = second.x < first.x ? first : second;
    if (const Span span(left.x - 0.5f, right.x - 0.5f, 0, last_column); span.count > 0) {
      // `inset` leads from the left edge to the centre of the first pixel, even when columns left
      // of 0 were cut off. With edges at 2 and 6 and `source_x` of 0 and 8, `dx` is 2, and column
      // 2 starts at 0 + 0.5 * 2 = 1. Edges that coincide would divide by 0, hence the 1.
      const float per_pixel = right.x == left.x ? 1 : 1 / (right.x - left.x), inset = float(span.first) + 0.5f - left.x;
      const float dx = (right.source_x - left.source_x) * per_pixel, dy = (right.source_y - left.source_y) * per_pixel;
      sample(Line{left.source_x + inset * dx, left.source_y + inset * dy, dx, dy},
             static_cast<uint8_t*>(destination) + row * row_bytes + (ptrdiff_t{span.first} << sample_shift),
             Saturate<int32_t>(span.count));
    }
    for (PolygonEdge* edge : {&first, &second}) {
      edge->x += edge->x_step;
      edge->source_x += edge->source_x_step;
      edge->source_y += edge->source_y_step;
    }
  }
}

bool MissesAxis(float start, float step, int32_t count, int32_t size) {
  // The line is straight, so if both ends lie beyond the same side, everything between them does
  // too.
  const float end = start + float(count - 1) * step;
  return std::max(start, end) < 0 || std::min(start, end) >= float(size);
}

// Checks the very positions that a sampler will read.
bool StaysInside(const Line& line, int32_t count, SourceSize size) {
  // Using the same pieces gives the same rounding as in `SampleLine`. Within a piece the positions
  // run one way, so its two ends speak for the rest.
  bool is_inside = true;
  ForPieces(line, 0, count, [&](const FixedLine& piece, int32_t, int32_t length) {
    is_inside = is_inside && piece.IsInside(0, size) && piece.IsInside(length - 1, size);
  });
  return is_inside;
}

}  // namespace

template <class Source, class Destination, bool kBounded>
void SampleLine(float x, float y, float dx, float dy, const void* source, void* destination, SourceSize size,
                int32_t count, ptrdiff_t source_row_bytes) {
  const PlaneRows from{static_cast<const Source*>(source), source_row_bytes};
  ForPieces({x, y, dx, dy}, 0, count, [=](const FixedLine piece, int32_t first, int32_t length) {
    Destination* to = static_cast<Destination*>(destination) + first;
    for (int32_t i = 0; i < length; ++i) {
      if (!kBounded || piece.IsInside(i, size))
        to[i] = ConvertSample<Destination>(from.Row(piece.Row(i))[piece.Column(i)]);
    }
  });
}

#define INSTANTIATE(Source, Destination)                         \
  INSTANTIATE_PROCEDURE(SampleLine<Source, Destination, false>); \
  INSTANTIATE_PROCEDURE(SampleLine<Source, Destination, true>)
INSTANTIATE(uint8_t, uint8_t);
INSTANTIATE(uint8_t, uint16_t);
INSTANTIATE(uint16_t, uint8_t);
INSTANTIATE(uint16_t, uint16_t);
INSTANTIATE(float, float);
#undef INSTANTIATE

// Checks no positions itself, so an unbounded sampler may be passed only if all spans stay inside
// the source.
void ScanPolygon(LineSampler* sampler, const void* source, void* destination, SourceSize size, PolygonEdge first,
                 PolygonEdge second, int32_t last_column, int32_t rows, ptrdiff_t source_row_bytes,
                 ptrdiff_t destination_row_bytes, int32_t sample_shift) {
  const auto sample = [=](const Line& line, void* address, int32_t count) {
    sampler(line.x, line.y, line.dx, line.dy, source, address, size, count, source_row_bytes);
  };
  ForSpans(destination, first, second, last_column, rows, destination_row_bytes, sample_shift, sample);
}

void ScanPolygonClipped(LineSampler* unbounded, LineSampler* bounded, const void* source, void* destination,
                        SourceSize size, PolygonEdge first, PolygonEdge second, int32_t last_column, int32_t rows,
                        ptrdiff_t source_row_bytes, ptrdiff_t destination_row_bytes, int32_t sample_shift) {
  const auto sample = [=](const Line& line, void* address, int32_t count) {
    if (MissesAxis(line.x, line.dx, count, size.columns) || MissesAxis(line.y, line.dy, count, size.rows)) return;
    // The test of each pixel is paid for only where a span may leave the source.
    LineSampler* sampler = StaysInside(line, count, size) ? unbounded : bounded;
    sampler(line.x, line.y, line.dx, line.dy, source, address, size, count, source_row_bytes);
  };
  ForSpans(destination, first, second, last_column, rows, destination_row_bytes, sample_shift, sample);
}

template <class Sample>
void FillPolygon(double x1, double x1_step, double x2, double x2_step, Sample* destination, const FillArea& area,
                 Sample value, int32_t rows, ptrdiff_t row_bytes, int32_t first_row) {
  for (ptrdiff_t row = 0; row < rows; ++row, x1 += x1_step, x2 += x2_step) {
    // Only columns are cut to the area; the caller must keep the rows inside it. With `top` 10 and
    // `first_row` 12, the walk starts in the third row of `destination`.
    const Span span((x1 > x2 ? x2 : x1) - 0.5, (x1 > x2 ? x1 : x2) - 0.5, area.left, area.last_column);
    if (span.count < 1) continue;
    std::fill_n(PlaneRows{destination, row_bytes}.Row(row + first_row - area.top) + (ptrdiff_t{span.first} - area.left),
                span.count, value);
  }
}

INSTANTIATE_FOR_ALL_DEPTHS(FillPolygon);

}  // namespace ResampleSuite
