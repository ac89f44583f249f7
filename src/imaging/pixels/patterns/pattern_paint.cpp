#include "imaging/pixels/patterns/pattern_paint.h"

#include <algorithm>
#include <cmath>
#include <vector>

#include "foundation/modulo.h"
#include "foundation/regions/grect_tile_iterator.h"
#include "foundation/rounding.h"
#include "imaging/pixels/scaling/mix_samples.h"
#include "imaging/pixels/tiles/channel_buffer.h"
#include "imaging/pixels/tiles/image_tile_array.h"
#include "imaging/pixels/tiles/scratch_tile.h"
#include "imaging/suites/memory/memory_suite.h"

namespace Tamarind {
namespace {

// Where a whole position lies in its period.
int32_t Wrap(double position, int32_t period) { return int32_t(Modulo(RoundTo<int64_t>(position), period)); }

// Reads one period, which takes up to four pieces of the pattern, and repeats it.
void Repeat(const Channel& pattern, ChannelBuffer& buffer, EffectsPoint origin) {
  const GRect &period = pattern.GetBounds(), &area = buffer.GetBounds();
  // The origin is wrapped by itself: a very far one would swallow the area's place, and every tile would begin anew.
  const auto phase_of = [](int32_t start, double from, int32_t length) {
    return Wrap(double(start) - Wrap(std::floor(from + 0.5), length), length);
  };
  const GPoint phase{phase_of(area.left, origin.x, period.Width()), phase_of(area.top, origin.y, period.Height())};
  const GRect first = GRect::FromSize(std::min(area.Width(), period.Width()), std::min(area.Height(), period.Height()));
  for (const int32_t top : {-phase.y, period.Height() - phase.y}) {
    for (const int32_t left : {-phase.x, period.Width() - phase.x}) {
      const GPoint shift = GPoint{left, top} - period.Origin();
      const GRect piece = period.MovedBy(shift).Intersection(first);
      if (piece.IsEmpty()) continue;
      pattern.ReadPixels(piece.MovedBy(GPoint{} - shift), buffer.GetAddress(area.Origin() + piece.Origin()),
                         buffer.GetRowBytes());
    }
  }
  MemorySuite::ReplicateTile(buffer.GetBase(), area.Height(), area.Width(), first.Height(), first.Width(),
                             buffer.GetRowBytes());
}

// The two samples of one axis that a pixel lies between.
struct Neighbours {
  int32_t before;
  int32_t behind;
  int32_t weight;  // of the one behind, in 256ths
};

// Halving keeps every second sample of the endless repetition, so it needs no copy: it doubles the step between
// samples.
std::vector<Neighbours> FindNeighbours(int32_t start, int32_t end, double origin, double scale, bool allow_halving,
                                       int32_t period) {
  int64_t step = 1;
  for (; allow_halving && scale < 0.5; scale *= 2) step = step * 2 % period;
  std::vector<Neighbours> all;
  all.reserve(size_t(end - start));
  for (int32_t i = start; i < end; ++i) {
    const double position = (i - origin) / scale, whole = std::floor(position);
    const int64_t index = Wrap(whole, period);
    all.push_back({int32_t(index * step % period), int32_t((index + 1) * step % period),
                   std::clamp(RoundToLong(std::floor((position - whole) * 256)), 0, 255)});
  }
  return all;
}

// A row of the pattern, stretched to the columns of the destination; in 256ths of a level. With an alpha its samples
// are multiplied by it, which takes floats.
template <class Value>
class StretchedRow {
 public:
  StretchedRow(const Channel& pattern, const Channel* alpha, const std::vector<Neighbours>& columns)
      : pattern_(&pattern), alpha_(alpha), columns_(&columns), values_(columns.size()) {
    for (const Neighbours& column : columns) {
      first_ = std::min({first_, column.before, column.behind});
      end_ = std::max({end_, column.before + 1, column.behind + 1});
    }
    samples_.resize(size_t(end_));
    alphas_.resize(alpha ? size_t(end_) : 0);
  }

  bool Holds(int32_t row) const { return row_ == row; }

  const Value* Get(int32_t row) {
    if (Holds(row)) return values_.data();
    row_ = row;
    const GRect part = GRect{first_, row, end_, row + 1}.MovedBy(pattern_->GetOrigin());
    pattern_->ReadPixels(part, samples_.data() + first_, 0);
    if (alpha_) alpha_->ReadPixels(part, alphas_.data() + first_, 0);
    const uint8_t *samples = samples_.data(), *alphas = alphas_.data();
    alpha_ ? Stretch([=](int32_t i) { return samples[i] * alphas[i]; })
           : Stretch([=](int32_t i) { return samples[i]; });
    return values_.data();
  }

 private:
  template <class SampleAt>
  void Stretch(const SampleAt& sample_at) {
    std::ranges::transform(*columns_, values_.begin(), [&](const Neighbours& at) {
      return Value(sample_at(at.before) * (256 - at.weight) + sample_at(at.behind) * at.weight);
    });
  }

  const Channel *pattern_, *alpha_;
  const std::vector<Neighbours>* columns_;
  int32_t first_ = INT32_MAX;  // the part of a row that the columns need
  int32_t end_ = 0;
  int32_t row_ = -1;
  std::vector<uint8_t> samples_, alphas_;
  std::vector<Value> values_;
};

// How a pattern lies over an area; all its channels lie alike.
struct Placement {
  Placement(const GRect& period, const GRect& area, EffectsPoint from, double factor, bool allow_halving)
      : origin(from), scale(factor) {
    NanoTrellis::Require(scale > 0);
    if (scale == 1 || period.IsEmpty()) return;  // nothing is mixed
    columns = FindNeighbours(area.left, area.right, origin.x, scale, allow_halving, period.Width());
    rows = FindNeighbours(area.top, area.bottom, origin.y, scale, allow_halving, period.Height());
  }

  EffectsPoint origin;
  double scale;
  std::vector<Neighbours> columns, rows;
};

// Calls `mix(above, below, weight of the one below)` for each row of the area.
template <class Value, class Mix>
void StretchRows(const Channel& pattern, const Channel* alpha, const Placement& place, const Mix& mix) {
  StretchedRow<Value> above(pattern, alpha, place.columns), below = above;
  for (const Neighbours& row : place.rows) {
    if (below.Holds(row.before)) std::swap(above, below);
    mix(above.Get(row.before), below.Get(row.behind), row.weight);
  }
}

void Stretch(const Channel& pattern, ChannelBuffer& buffer, const Placement& place) {
  uint8_t* row = buffer.GetBase();
  const auto mix = [&, width = place.columns.size()](const uint16_t* above, const uint16_t* below, int32_t weight) {
    uint8_t* const result = row;
    for (size_t x = 0; x < width; ++x)
      result[x] = uint8_t((above[x] * (256 - weight) + below[x] * weight + 32768) >> 16);
    row += buffer.GetRowBytes();
  };
  StretchRows<uint16_t>(pattern, nullptr, place, mix);
}

// The same as floats, row by row, in 65536ths of a level; with an alpha, of what it multiplies.
std::vector<float> StretchToFloats(const Channel& pattern, const Channel* alpha, const Placement& place) {
  const size_t width = place.columns.size();
  std::vector<float> sums(width * place.rows.size());
  float* row = sums.data();
  const auto mix = [&row, width](const float* above, const float* below, int32_t weight) {
    float* const sum = row;
    for (size_t x = 0; x < width; ++x) sum[x] = above[x] * float(256 - weight) + below[x] * float(weight);
    row += width;
  };
  StretchRows<float>(pattern, alpha, place, mix);
  return sums;
}

// How much is seen of a pattern's colours where they are mixed.
struct Shares {
  Shares() = default;
  Shares(const ImageTileArray& pattern, const Placement& place) {
    if (place.scale == 1 || pattern.IsOpaque()) return;
    alpha = &pattern.GetChannel(kAlphaChannel);
    sums = StretchToFloats(*alpha, nullptr, place);
  }

  const Channel* alpha = nullptr;  // none where all colours count alike
  std::vector<float> sums;
};

void StretchColor(const Channel& pattern, ChannelBuffer& buffer, const Placement& place, const Shares& shares) {
  const std::vector<float> sums = StretchToFloats(pattern, shares.alpha, place);
  const size_t width = place.columns.size();
  uint8_t* row = buffer.GetBase();
  for (size_t i = 0; i < sums.size(); i += width, row += buffer.GetRowBytes())
    DivideByShares(&sums[i], &shares.sums[i], width, row);
}

void Fill(const Channel& pattern, ChannelBuffer& buffer, const Placement& place, const Shares& shares = {}) {
  if (const auto value = pattern.FindUniformValue(pattern.GetBounds())) return buffer.SetConstant(*value);
  if (buffer.GetBounds().IsEmpty()) return;
  buffer.Materialize();
  if (place.scale == 1) return Repeat(pattern, buffer, place.origin);
  shares.alpha ? StretchColor(pattern, buffer, place, shares) : Stretch(pattern, buffer, place);
}

void FillPlane(const Channel& pattern, ImageTile& tile, int channel, const Placement& place,
               const Shares& shares = {}) {
  ChannelBuffer plane(tile, channel);
  Fill(pattern, plane, place, shares);
  plane.Materialize();
}

}  // namespace

void FillChannelWithPattern(const Channel& pattern, ChannelBuffer& buffer, EffectsPoint origin, double scale,
                            bool allow_halving) {
  Fill(pattern, buffer, Placement(pattern.GetBounds(), buffer.GetBounds(), origin, scale, allow_halving));
}

void FillTileWithPattern(const VDPattern& pattern, ImageTile& tile, EffectsPoint origin, double scale,
                         bool allow_halving) {
  if (pattern.IsEmpty()) return tile.Clear();
  const ImageTileArray& pixels = pattern.GetTile();
  const Placement place(pixels.GetBounds(), tile.GetBounds(), origin, scale, allow_halving);
  const Shares shares(pixels, place);
  if (tile.GetColorSpace() == pixels.GetColorSpace()) {
    for (int i = 0; i < tile.GetChannelCount(); ++i) FillPlane(pixels.GetChannel(i), tile, i, place, shares);
  } else if (tile.GetColorSpace()) {
    StScratchChannelBuffer gray(tile.GetBounds());
    Fill(pattern.GetLuminanceChannel(), gray, place, shares);
    tile.FillFromGrayBuffer(gray);
  }
  if (!tile.HasMask() || !pixels.HasAlpha()) return tile.SetMaskOpaque();
  FillPlane(pixels.GetChannel(kAlphaChannel), tile, kAlphaChannel, place);
}

void FillChannelFromPattern(const VDPattern& pattern, ChannelBuffer& buffer, int channel, EffectsPoint origin,
                            double scale) {
  const ImageTileArray& pixels = pattern.GetTile();
  if (pattern.IsEmpty()) return buffer.SetConstant(channel == kAlphaChannel ? 0 : 255);
  if (channel == kAlphaChannel && !pixels.HasAlpha()) return buffer.SetConstant(255);
  const Placement place(pixels.GetBounds(), buffer.GetBounds(), origin, scale, true);
  if (channel == kAlphaChannel) return Fill(pixels.GetChannel(kAlphaChannel), buffer, place);
  // A grey pattern is asked for the channels of the image that it fills.
  const bool has_channel = channel < pixels.GetColorChannelCount();
  Fill(has_channel ? pixels.GetChannel(channel) : pattern.GetLuminanceChannel(), buffer, place, Shares(pixels, place));
}

void FillWithWhiteMatte(const VDPattern& pattern, ChannelBuffer& buffer, EffectsPoint origin, double scale,
                        bool allow_halving) {
  FillChannelWithPattern(pattern.GetWhiteMatteChannel(), buffer, origin, scale, allow_halving);
}

void ApplyPattern(ImageTile& tile, BlendMode mode, uint8_t opacity, const VDPattern& pattern, EffectsPoint origin,
                  double scale, const ChannelBuffer* mask) {
  if (pattern.IsEmpty() || tile.IsEmpty()) return;
  if (mode == BlendMode::kNormal && opacity == 255 && (!mask || mask->IsConstant(255)) &&
      pattern.GetTile().IsOpaque()) {
    return FillTileWithPattern(pattern, tile, origin, scale);
  }
  StScratchImageSubTile painted(tile.GetBounds(), tile.GetColorSpace(), true);
  for (GRectTileIterator piece(tile.GetBounds(), painted.GetWidth(), painted.GetHeight()); piece.More(); piece.Next()) {
    painted.SetBoundsAndRelayout(*piece);
    FillTileWithPattern(pattern, painted, origin, scale);
    ChannelBuffer coverage(painted, kAlphaChannel);
    if (mask) coverage.Multiply(mask->GetPart(*piece));
    if (coverage.MultiplyConstant(opacity)) tile.GetPart(*piece).CompositeTile(painted.WithoutMask(), coverage, mode);
  }
}

}  // namespace Tamarind
