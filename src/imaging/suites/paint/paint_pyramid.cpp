/*
 * Builds ever smaller copies of a brush and samples them along straight walks. LayOut fixes sizes
 * and offsets, for PaintPyramidSize as for PaintBuildPyramid, which then fills level 0 from the
 * tip store and each further level from the one before. PaintSetPyramid enters the record in a
 * table, where the samplers find it by number. Colours are stored multiplied by the coverage, and
 * divided by it again when they are read out. PaintScanQuad turns a quadrilateral into one walk
 * per visible row.
 */
#include "imaging/suites/paint/paint_pyramid.h"

#include <algorithm>
#include <cmath>
#include <new>
#include <vector>

#include "imaging/suites/blend/blend_formulas16.h"
#include "imaging/suites/paint/tip_store.h"
#include "imaging/suites/sample_interpolation.h"

namespace PaintSuite {
namespace {

constexpr int32_t kOne = 65536;  // of positions and scales

// --- Building

// Levels go on until the brush would be a quarter of a sample wide. Without `samples` only the sizes are filled in.
PaintPyramid LayOut(uint8_t* samples, int32_t height, int32_t width, int32_t depth, int32_t planes) {
  if (height < 1 || width < 1) height = width = 0;  // one level, which is all frame
  PaintPyramid pyramid{.depth = depth, .planes = planes, .levels = {}};
  const ptrdiff_t sample_bytes = depth / 8;
  // The extent is tracked apart from the sizes, which stop shrinking at 2: a brush 100 wide gets
  // levels of 100, 51, 26, 14, 8, 5, 3, 2, 2 and 2, since 100 / 512 is the first extent below 1/4.
  // Above 4096 samples the 15 levels run out before that.
  int64_t extent = int64_t{std::max(height, width)} * kOne;
  for (PaintPyramid::Level& level : pyramid.levels) {
    level = {.row_bytes = (width + ptrdiff_t{2}) * sample_bytes, .height = height, .width = width};
    // `plane_size` is still the sum of the levels before this one, so it serves as the offset. A
    // frame row and a frame sample are skipped to reach sample (0, 0).
    if (samples != nullptr) level.samples = samples + pyramid.plane_size + level.row_bytes + sample_bytes;
    pyramid.plane_size += (height + ptrdiff_t{2}) * level.row_bytes;
    ++pyramid.level_count;
    if (extent <= kOne / 4) break;
    extent /= 2;
    height = height / 2 + 1;
    width = width / 2 + 1;
  }
  pyramid.size = pyramid.plane_size * planes;
  return pyramid;
}

template <class Sample>
PlaneRows<Sample> PlaneAt(void* first, ptrdiff_t row_bytes, int32_t plane, ptrdiff_t plane_step) {
  return {reinterpret_cast<Sample*>(static_cast<uint8_t*>(first) + plane * plane_step), row_bytes};
}

template <class Sample>
PlaneRows<Sample> PlaneOf(const PaintPyramid& pyramid, int32_t level, int32_t plane) {
  return PlaneAt<Sample>(pyramid.levels[level].samples, pyramid.levels[level].row_bytes, plane, pyramid.plane_size);
}

// Makes count / 2 + 1 samples. The steps count samples.
template <class Sample>
void HalveLine(const Sample* source, ptrdiff_t source_step, int32_t count, Sample* destination, ptrdiff_t step) {
  const auto at = [=](ptrdiff_t i) -> Sample { return i >= 0 && i < count ? source[i * source_step] : 0; };
  // The loop includes `count`, so 4 samples give 3, as 5 do; for 4 the last is centred one past
  // the end and still draws on samples 1 and 3. Those at i - 2 and i + 2 are absent because a
  // half-band filter gives them no weight.
  for (ptrdiff_t i = 0; i <= count; i += 2) {
    destination[i / 2 * step] = HalfBandTap<Sample>(at(i - 3), at(i - 1), at(i), at(i + 1), at(i + 3));
  }
}

template <class Sample>
void MakeLevel(const PaintPyramid& pyramid, int32_t level, int32_t plane, Sample* scratch) {
  const PaintPyramid::Level &before = pyramid.levels[level - 1], &made = pyramid.levels[level];
  // Rows are halved first, into scratch memory without a frame, then the columns, whose step in
  // the level is two larger because its rows carry the frame. Level 1 needs the most scratch, and
  // PaintPyramidSize reckons with it.
  for (ptrdiff_t row = 0; row < before.height; ++row) {
    HalveLine(PlaneOf<Sample>(pyramid, level - 1, plane).Row(row), 1, before.width, scratch + row * made.width, 1);
  }
  for (ptrdiff_t i = 0; i < made.width; ++i) {
    HalveLine(scratch + i, made.width, before.height, PlaneOf<Sample>(pyramid, level, plane).base + i, made.width + 2);
  }
}

template <class Sample>
void FillLevels(const PaintPyramid& pyramid, void* scratch, ptrdiff_t source_row_bytes, ptrdiff_t plane_offset) {
  const auto source = [=](int32_t plane) { return PlaneAt<Sample>(store.base, source_row_bytes, plane, plane_offset); };
  for (int32_t plane = 0; plane < pyramid.planes; ++plane) {
    // Thanks to the multiplication, uncovered samples lend no colour to their neighbours: 200 at
    // full coverage beside an uncovered sample averages to 100 at half coverage, and dividing
    // gives 200 again.
    const auto take = [plane](Sample s, Sample coverage, Sample& d) {
      d = plane == 0 ? s : SampleDepth<Sample>::Mul(s, coverage);
    };
    ForSamples(pyramid.levels[0].height, pyramid.levels[0].width, take, source(plane), source(0),
               PlaneOf<Sample>(pyramid, 0, plane));
    for (int32_t level = 1; level < pyramid.level_count; ++level) {
      MakeLevel(pyramid, level, plane, static_cast<Sample*>(scratch));
    }
  }
}

// These are plain pointers that own nothing, so a record must stay in memory for as long as its
// number can be used.
std::vector<const PaintPyramid*>& GetPyramids() {
  static std::vector<const PaintPyramid*> pyramids;
  return pyramids;
}

const PaintPyramid* FindPyramid(int32_t index) {
  return index >= 0 && index < std::ssize(GetPyramids()) ? GetPyramids()[index] : nullptr;
}

// --- Sampling

enum class Filter { kBilinear, kTrilinear };

template <class Sample>
class Sampler {
 public:
  Sampler(const PaintPyramid& pyramid, const PyramidWalk& walk, Filter filter)
      : pyramid_(pyramid), level_(std::clamp(walk.level, 0, pyramid.level_count - 1)) {
    assert(pyramid.depth == 8 * sizeof(Sample));
    // The last level has no smaller one to blend with, so there the trilinear filter acts like the
    // bilinear one.
    if (filter == Filter::kBilinear || level_ + 1 == pyramid.level_count) return;
    const double whole = kOne >> level_;
    // At level 1 `whole` is 32768: a scale of 32768 gives weight 0, 24576 gives 128 and 16384
    // gives 255. The clamp covers scales outside that span.
    next_weight_ = static_cast<uint8_t>(std::clamp(255 / (whole / 2) * (whole - walk.scale) + 0.5, 0.0, 255.0));
  }

  Sample At(int32_t plane, int64_t x, int64_t y) const {
    const Sample here = AtLevel(level_, plane, x, y);
    return next_weight_ == 0 ? here : Interpolate(here, AtLevel(level_ + 1, plane, x, y), next_weight_);
  }

  void WritePixel(Sample* destination, int32_t planes, ptrdiff_t plane_step, int64_t x, int64_t y) const {
    const Sample coverage = *destination = At(0, x, y);
    // Without coverage there is no division, and the colours in the destination stay as they were;
    // so do planes that the brush doesn't have.
    for (int32_t plane = 1; coverage != 0 && plane < std::min(planes, pyramid_.planes); ++plane) {
      *PlaneRows{destination, plane_step}.Row(plane) = SampleDepth<Sample>::Divide(At(plane, x, y), coverage);
    }
  }

 private:
  Sample AtLevel(int32_t level, int32_t plane, int64_t x, int64_t y) const {
    // Each level shifts by one bit more, as positions count samples of level 0. For x = 5.5,
    // stored as 360448, level 1 gives column 2 and a fraction of 192 / 256, thus 2.75.
    const int64_t row = y >> (16 + level), column = x >> (16 + level);
    const PaintPyramid::Level& size = pyramid_.levels[level];
    // The frame makes -1 a valid start and gives the last row and column a neighbour to read, so
    // this one test covers all four samples.
    if (row < -1 || column < -1 || row >= size.height || column >= size.width) return 0;
    return Bilinear(PlaneOf<Sample>(pyramid_, level, plane).Row(row) + column, size.width + 2,
                    static_cast<uint8_t>(x >> (8 + level)), static_cast<uint8_t>(y >> (8 + level)));
  }

  const PaintPyramid& pyramid_;
  int32_t level_;
  uint8_t next_weight_ = 0;
};

// Calls `visit(sampler, i, x, y)` for each point of a span.
template <class Sample, class Visit>
void WalkSpan(const PyramidWalk& walk, Filter filter, int32_t count, const Visit& visit) {
  const PaintPyramid* pyramid = FindPyramid(walk.index);
  if (pyramid == nullptr) return;
  const Sampler<Sample> sampler(*pyramid, walk, filter);
  for (int64_t i = 0; i < count; ++i) visit(sampler, i, walk.x + i * walk.dx, walk.y + i * walk.dy);
}

template <Filter kFilter, class Sample>
void SampleSpan(Sample* destination, const PyramidWalk& walk, int32_t count, int32_t planes, ptrdiff_t plane_step) {
  WalkSpan<Sample>(walk, kFilter, count, [=](const Sampler<Sample>& sampler, int64_t i, int64_t x, int64_t y) {
    sampler.WritePixel(destination + i, planes, plane_step, x, y);
  });
}

// Casting a double that doesn't fit is undefined, so it is clamped first; NaN fails the comparison
// and becomes INT32_MIN.
int32_t Saturated(double x) { return x > INT32_MIN ? static_cast<int32_t>(std::min<double>(x, INT32_MAX)) : INT32_MIN; }

template <Filter kFilter, class Sample>
void SampleBlock(Sample* destination, const PyramidWalk& walk, int32_t columns, int32_t rows, ptrdiff_t row_bytes,
                 int32_t planes, ptrdiff_t plane_step) {
  PyramidWalk across = walk;
  // Within a row only x moves. `walk.dy` counts between rows, and is multiplied as a double so
  // that the product can't overflow.
  across.dy = 0;
  for (int32_t row = 0; row < rows; ++row) {
    across.y = Saturated(walk.y + double(row) * walk.dy);
    SampleSpan<kFilter>(PlaneRows{destination, row_bytes}.Row(row), across, columns, planes, plane_step);
  }
}

template <Filter kFilter, class Sample>
void AccumulateSpan(void* destination, const PyramidWalk& walk, int32_t count) {
  WalkSpan<Sample>(walk, kFilter, count, [=](const Sampler<Sample>& sampler, int64_t i, int64_t x, int64_t y) {
    Sample& d = static_cast<Sample*>(destination)[i];
    // Mixing towards full by the coverage unites the two: 1/2 on 1/2 gives 3/4.
    d = SampleDepth<Sample>::Mix(d, SampleDepth<Sample>::kFull, sampler.At(0, x, y));
  });
}

template <class Sample>
void Place(const PaintPyramid& pyramid, void* destination, int32_t columns, int32_t rows, int64_t x, int64_t y,
           ptrdiff_t row_bytes, int32_t planes, ptrdiff_t plane_step) {
  // The rectangle may lie far beyond the frame, so each read is tested by itself.
  const auto at = [&](int32_t plane, int64_t row, int64_t i) -> Sample {
    const bool inside = row >= 0 && i >= 0 && row < pyramid.levels[0].height && i < pyramid.levels[0].width;
    return inside ? PlaneOf<Sample>(pyramid, 0, plane).Row(row)[i] : 0;
  };
  for (int32_t plane = 0; plane < std::min(planes, pyramid.planes); ++plane) {
    for (ptrdiff_t row = 0; row < rows; ++row) {
      Sample* to = PlaneAt<Sample>(destination, row_bytes, plane, plane_step).Row(row);
      for (ptrdiff_t i = 0; i < columns; ++i) {
        const Sample coverage = at(0, y + row, x + i);
        to[i] = plane == 0 ? coverage : SampleDepth<Sample>::Divide(at(plane, y + row, x + i), coverage);
      }
    }
  }
}

// The noise scales the way to the nearer end of the scale, by 0 to 2.
template <class Sample>
void Texture(Sample* plane, int32_t y, int32_t x, int32_t rows, int32_t columns, ptrdiff_t row_bytes, uint32_t seed,
             uint8_t amount) {
  using BlendFormula16::Fade, BlendFormula16::Move;
  using Depth = SampleDepth<Sample>;
  const auto scatter = [](int64_t position) { return (static_cast<uint32_t>(position) * 1103515245u + 12345u) >> 3; };
  for (ptrdiff_t row = 0; row < rows; ++row) {
    Sample* samples = PlaneRows{plane, row_bytes}.Row(row);
    for (ptrdiff_t i = 0; i < columns; ++i) {
      const Sample v = samples[i];
      if (v == 0 || v >= Depth::kFull) continue;
      // Depends on position and seed alone, not on the shared position in the ring, so an area
      // done in pieces comes out as if done at once.
      const uint8_t noise = kNoise[(scatter(x + i) ^ scatter(y + row) ^ seed) % kNoise.size()];
      // Doubling can't pass full, as each branch doubles the shorter way. A byte of 50 lands
      // between 0 and 100, one of 200 between 145 and 255.
      const uint16_t rough = v < Depth::kHalf ? Fade(2 * v, noise) : Depth::kFull - Fade(2 * (Depth::kFull - v), noise);
      samples[i] = static_cast<Sample>(Move(v, rough, amount));
    }
  }
}

}  // namespace

// Takes the width before the height, unlike PaintBuildPyramid. A brush of 100 rows and 60 columns
// at 16 bits needs 100 * 31 * 2 = 6200 bytes of scratch, an empty one none.
size_t PaintPyramidSize(size_t& scratch_size, int32_t width, int32_t height, int32_t depth, int32_t planes) {
  scratch_size = height < 1 || width < 1 ? 0 : static_cast<size_t>(height) * (width / 2 + 1) * (depth / 8);
  return sizeof(PaintPyramid) + LayOut(nullptr, height, width, depth, planes).size;
}

const PaintPyramid* PaintBuildPyramid(void* record, void* scratch, ptrdiff_t source_row_bytes, ptrdiff_t plane_offset,
                                      int32_t height, int32_t width, int32_t depth, int32_t planes) {
  uint8_t* samples = static_cast<uint8_t*>(record) + sizeof(PaintPyramid);
  const auto* pyramid = new (record) PaintPyramid(LayOut(samples, height, width, depth, planes));
  // Filling the levels doesn't write their frames, so the zeros that the samplers rely on there
  // come from this line.
  std::fill_n(samples, pyramid->size, 0);
  (depth == 16 ? FillLevels<uint16_t> : FillLevels<uint8_t>)(*pyramid, scratch, source_row_bytes, plane_offset);
  return pyramid;
}

void PaintSetPyramid(const PaintPyramid* record, int32_t index) {
  if (index < 0) return;
  auto& pyramids = GetPyramids();
  // The table only grows, and numbers skipped on the way hold null. A null record takes a brush
  // out again.
  pyramids.resize(std::max(pyramids.size(), static_cast<size_t>(index) + 1));
  pyramids[index] = record;
}

SpanSampler<uint8_t>& PaintSampleSpanTrilinear8 = SampleSpan<Filter::kTrilinear>;
BlockSampler<uint8_t>& PaintSampleBlockTrilinear8 = SampleBlock<Filter::kTrilinear>;
// The destination is void*, so the depth can't be deduced from the accumulator's type and is spelt
// out.
SpanAccumulator& PaintAccumulateSpanTrilinear8 = AccumulateSpan<Filter::kTrilinear, uint8_t>;
SpanSampler<uint8_t>& PaintSampleSpanBilinear8 = SampleSpan<Filter::kBilinear>;
BlockSampler<uint8_t>& PaintSampleBlockBilinear8 = SampleBlock<Filter::kBilinear>;
SpanAccumulator& PaintAccumulateSpanBilinear8 = AccumulateSpan<Filter::kBilinear, uint8_t>;
TextureLoop<uint8_t>& PaintTexture8 = Texture;

SpanSampler<uint16_t>& PaintSampleSpanTrilinear16 = SampleSpan<Filter::kTrilinear>;
BlockSampler<uint16_t>& PaintSampleBlockTrilinear16 = SampleBlock<Filter::kTrilinear>;
SpanAccumulator& PaintAccumulateSpanTrilinear16 = AccumulateSpan<Filter::kTrilinear, uint16_t>;
SpanSampler<uint16_t>& PaintSampleSpanBilinear16 = SampleSpan<Filter::kBilinear>;
BlockSampler<uint16_t>& PaintSampleBlockBilinear16 = SampleBlock<Filter::kBilinear>;
SpanAccumulator& PaintAccumulateSpanBilinear16 = AccumulateSpan<Filter::kBilinear, uint16_t>;
TextureLoop<uint16_t>& PaintTexture16 = Texture;

void PaintPlacePyramid(void* destination, int32_t index, int32_t columns, int32_t rows, int32_t x, int32_t y,
                       ptrdiff_t row_bytes, int32_t planes, ptrdiff_t plane_step) {
  const PaintPyramid* pyramid = FindPyramid(index);
  if (pyramid == nullptr) return;
  const auto place = pyramid->depth == 16 ? Place<uint16_t> : Place<uint8_t>;
  place(*pyramid, destination, columns, rows, x, y, row_bytes, planes, plane_step);
}

void PaintScanQuad(QuadEdge left, QuadEdge right, const QuadEdge& left_step, const QuadEdge& right_step,
                   void* destination, SpanAccumulator& accumulate, int32_t rows, int32_t width, PyramidWalk walk,
                   ptrdiff_t row_bytes, int32_t sample_bytes) {
  const auto fixed = [](double x) { return Saturated(std::floor(x * kOne)); };
  const auto advance = [](QuadEdge& edge, const QuadEdge& by) { edge = {edge.x + by.x, edge.u + by.u, edge.v + by.v}; };
  for (ptrdiff_t row = 0; row < rows; ++row, advance(left, left_step), advance(right, right_step)) {
    // The edges may cross, so start and end are chosen anew for each row. They are only
    // references: each edge must keep its own step.
    const QuadEdge &start = right.x < left.x ? right : left, &end = right.x < left.x ? left : right;
    const int32_t first = std::max(Saturated(std::floor(start.x)), 0);
    const int32_t last = std::min(Saturated(std::ceil(end.x)), width - 1);
    if (last < first) continue;
    // Where the edges meet there is no width to divide by.
    const double inverse = end.x > start.x ? 1 / (end.x - start.x) : 1;
    const double du = (end.u - start.u) * inverse, dv = (end.v - start.v) * inverse;
    // `first` is rounded down, so a walk can begin just outside the brush: from x = 2.5, u = 0 to
    // x = 12.5, u = 20 the step is 2, and column 2 starts at u = -1. After clipping at column 0
    // the same formula skips the hidden part.
    walk.x = fixed(start.u + du * (first - start.x));
    walk.dx = fixed(du);
    walk.y = fixed(start.v + dv * (first - start.x));
    walk.dy = fixed(dv);
    accumulate(static_cast<uint8_t*>(destination) + row * row_bytes + ptrdiff_t{first} * sample_bytes, walk,
               last - first + 1);
  }
}

}  // namespace PaintSuite
