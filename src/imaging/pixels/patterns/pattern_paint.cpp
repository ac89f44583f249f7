#include "imaging/pixels/patterns/pattern_paint.h"

#include <algorithm>
#include <cmath>
#include <functional>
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
// are multiplied by it.
class StretchedRow {
 public:
  StretchedRow(const Channel& pattern, const Channel* alpha, const std::vector<Neighbours>& columns)
      : pattern_(&pattern), alpha_(alpha), columns_(&columns), values_(columns.size()) {
    for (const Neighbours& column : columns) {
      first_ = std::min({first_, column.before, column.behind});
      end_ = std::max({end_, column.before + 1, column.behind + 1});
    }
    samples_.resize(size_t(end_));
    bytes_.resize(size_t(end_ - first_));
  }

  bool Holds(int32_t row) const { return row_ == row; }

  const float* Get(int32_t row) {
    if (Holds(row)) return values_.data();
    row_ = row;
    const GRect part = GRect{first_, row, end_, row + 1}.MovedBy(pattern_->GetOrigin());
    const auto samples = samples_.begin() + first_;
    pattern_->ReadPixels(part, bytes_.data(), 0);
    std::ranges::copy(bytes_, samples);
    if (alpha_) {
      alpha_->ReadPixels(part, bytes_.data(), 0);
      std::transform(bytes_.begin(), bytes_.end(), samples, samples, std::multiplies<int32_t>());
    }
    std::ranges::transform(*columns_, values_.begin(), [all = samples_.data()](const Neighbours& at) {
      return float(all[at.before] * (256 - at.weight) + all[at.behind] * at.weight);
    });
    return values_.data();
  }

 private:
  const Channel *pattern_, *alpha_;
  const std::vector<Neighbours>* columns_;
  int32_t first_ = INT32_MAX;  // the part of a row that the columns need
  int32_t end_ = 0;
  int32_t row_ = -1;
  std::vector<uint8_t> bytes_;  // of that part
  std::vector<uint16_t> samples_;
  std::vector<float> values_;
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

// Calls `take(sums)` for each row of the area, with its samples in 65536ths of a level; with an alpha, of what it
// multiplies.
template <class Take>
void StretchRows(const Channel& pattern, const Channel* alpha, const Placement& place, const Take& take) {
  StretchedRow above(pattern, alpha, place.columns), below = above;
  std::vector<float> sums(place.columns.size());
  for (const Neighbours& row : place.rows) {
    if (below.Holds(row.before)) std::swap(above, below);
    const float *first = above.Get(row.before), *second = below.Get(row.behind);
    const auto weight = float(row.weight);
    for (size_t x = 0; x < sums.size(); ++x) sums[x] = first[x] * (256 - weight) + second[x] * weight;
    take(sums);
  }
}

// How much is seen of a pattern's colours where they are mixed.
struct Shares {
  Shares() = default;
  Shares(const ImageTileArray& pattern, const Placement& place) {
    if (place.scale == 1 || pattern.IsOpaque()) return;
    alpha = &pattern.GetChannel(kAlphaChannel);
    sums.reserve(place.columns.size() * place.rows.size());
    StretchRows(*alpha, nullptr, place, [&](const auto& row) { sums.insert(sums.end(), row.begin(), row.end()); });
  }

  const Channel* alpha = nullptr;  // none where all colours count alike
  std::vector<float> sums;
};

void Stretch(const Channel& pattern, ChannelBuffer& buffer, const Placement& place, const Shares& shares) {
  uint8_t* result = buffer.GetBase();
  const float* share = shares.sums.data();
  StretchRows(pattern, shares.alpha, place, [&](const std::vector<float>& sums) {
    if (shares.alpha) {
      DivideByShares(sums.data(), share, sums.size(), result);
      share += sums.size();
    } else {
      std::ranges::transform(sums, result, [](float sum) { return uint8_t(int32_t(sum + 32768) >> 16); });
    }
    result += buffer.GetRowBytes();
  });
}

void Fill(const Channel& pattern, ChannelBuffer& buffer, const Placement& place, const Shares& shares = {}) {
  if (const auto value = pattern.FindUniformValue(pattern.GetBounds())) return buffer.SetConstant(*value);
  if (buffer.GetBounds().IsEmpty()) return;
  buffer.Materialize();
  place.scale == 1 ? Repeat(pattern, buffer, place.origin) : Stretch(pattern, buffer, place, shares);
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
