/*
 * Grows, shrinks, strokes, smooths and finds edges in a channel by looking at the neighbours of
 * each pixel. The basic operations hand a kernel to `Filter`, which runs it on bands, each read
 * with a margin as wide as the kernel looks, and gives the channel the new pixels and bounds.
 * Strokes and edge bands are put together from these operations. Callers pass on the rectangle
 * that holds the content, as results can be larger or smaller than it.
 */
#include "imaging/effects/channel_morphology.h"

#include <algorithm>
#include <functional>

#include "foundation/regions/rect_fitting.h"
#include "framework/core/progress_scope.h"
#include "imaging/effects/effect_buffer.h"
#include "imaging/effects/window_extreme.h"
#include "imaging/effects/window_median.h"
#include "imaging/pixels/tiles/channel_bands.h"

using Tamarind::Channel;

namespace {

using Pixels = EffectBuffer<uint8_t>;

Pixels Read(const Channel& channel, const GRect& rect) {
  Pixels pixels(rect);
  channel.ReadPixels(rect, pixels.GetSamples().data(), rect.Width(), 1, Tamarind::EdgeMode::kDefault, 0);
  return pixels;
}

// Computes a band of the result from the pixels around it, which it may use up. Runs on several threads.
using BandKernel = std::function<void(Pixels& around, const GRect& band, PlaneRows<uint8_t> result)>;

// The margin must cover the kernel's whole reach, or seams would show between bands. The source
// isn't changed meanwhile, so bands can overlap in what they read.
Channel Filter(const Channel& source, const GRect& area, int32_t margin, LProgressScope* progress,
               const BandKernel& kernel) {
  const auto compute = [&](const GRect& band, uint8_t* result) {
    Pixels around = Read(source, GrownBy(band, margin));
    kernel(around, band, {result, band.Width()});
  };
  Channel result = Tamarind::MakeChannelInBands(area.IsEmpty() ? GRect{} : area, compute, progress);
  if (progress) progress->SetProgress(1);
  return result;
}

// Takes the top-left part of `source`, so the caller decides by its first row and column which
// pixels these are.
void CopyBand(PlaneRows<uint8_t> source, const GRect& band, PlaneRows<uint8_t> result) {
  for (int32_t y = 0; y < band.Height(); ++y) std::copy_n(source.Row(y), band.Width(), result.Row(y));
}

// Each pixel of the result is `combine` of the source's pixel and of the least and the greatest of its cross of five.
template <class Combine>
void MapCrosses(PlaneRows<uint8_t> source, const GRect& band, PlaneRows<uint8_t> result, const Combine& combine) {
  // `source` must have one more pixel on all four sides of the band.
  for (int32_t y = 0; y < band.Height(); ++y) {
    const uint8_t *above = source.Row(y - 1), *row = source.Row(y), *below = source.Row(y + 1);
    uint8_t* const out = result.Row(y);
    for (int32_t x = 0, width = band.Width(); x < width; ++x) {
      const auto cross = {above[x], row[x - 1], row[x], row[x + 1], below[x]};
      out[x] = combine(row[x], std::min(cross), std::max(cross));
    }
  }
}

// Rows both ways, then columns both ways, all of these side by side.
void DecayAlongLines(Pixels& pixels, uint8_t decay) {
  // The difference is an int and can fall below 0; the maximum then leaves `to` as it is.
  const auto shine = [decay](uint8_t from, uint8_t& to) { to = static_cast<uint8_t>(std::max<int>(to, from - decay)); };
  const PlaneRows<uint8_t> rows = pixels.GetRows();
  const int32_t width = pixels.GetWidth(), height = pixels.GetHeight();
  for (int32_t y = 0; y < height; ++y) {
    uint8_t* const row = rows.Row(y);
    for (int32_t x = 1; x < width; ++x) shine(row[x - 1], row[x]);
    for (int32_t x = width - 1; x > 0; --x) shine(row[x], row[x - 1]);
  }
  const auto shine_row = [&](int32_t from, int32_t to) {
    ForSamples(1, width, shine, PlaneRows{rows.Row(from), width}, PlaneRows{rows.Row(to), width});
  };
  // Rows must go in order, because each hands on what it has just received. After both passes, a
  // pixel that is dx columns and dy rows from a source gets its level less (dx + dy) * decay.
  for (int32_t y = 1; y < height; ++y) shine_row(y - 1, y);
  for (int32_t y = height - 1; y > 0; --y) shine_row(y, y - 1);
}

// No pixel of `outer` stays brighter than what `inner` leaves free.
void CutOut(const Channel& inner, Channel& outer, LProgressScope& progress) {
  // Where `inner` is 255 nothing stays, and where it is 128 at most 127 does. Pixels don't depend
  // on their neighbours, so no margin is needed.
  const auto cut = [&](const GRect& piece, uint8_t* pixels, ptrdiff_t row_bytes) {
    const Pixels hole = Read(inner, piece);
    ForSamples(
        piece.Height(), piece.Width(), [](uint8_t in, uint8_t& out) { out = std::min(out, uint8_t(255 - in)); },
        hole.GetRows(), PlaneRows{pixels, row_bytes});
    return true;
  };
  outer.ProcessTiles(outer.GetBounds(), cut, &progress);
}

}  // namespace

void SpreadChannel(Channel& channel, const GRect& rect, int32_t radius, const GRect& clip, LProgressScope* progress) {
  if (radius < 1) return;
  const GRect area = GrownBy(rect, radius).Intersection(clip);
  // A square that reaches all pixels from everywhere does as much as any larger one.
  const GRect all = area.Union(channel.GetBounds());
  // Comes after `area` is fixed, so that the result keeps its full size while windows and margins
  // stay small.
  radius = std::min(radius, std::max(all.Width(), all.Height()));
  channel = Filter(channel, area, radius, progress, [=](Pixels& around, const GRect& band, PlaneRows<uint8_t> result) {
    // The square is done as a row and then a column. Results lie at the start of their windows:
    // with radius 2, the first pixel of `around` covers columns 0 to 4, centred on the first of
    // the band. Windows that run over the end of a row give results that aren't copied.
    const ptrdiff_t window = 2 * ptrdiff_t{radius} + 1;
    TakeWindowExtreme(around.GetSamples(), 1, window, std::less());
    TakeWindowExtreme(around.GetSamples(), around.GetWidth(), window, std::less());
    CopyBand(around.GetRows(), band, result);
  });
}

void SpreadChannel(Channel& channel, int32_t radius, LProgressScope* progress) {
  if (radius < 1) return;
  const GRect content = channel.GetNonZeroBounds();
  // The result is cut to the old bounds. Without content, the empty clip leaves an empty area.
  SpreadChannel(channel, content, radius, content.IsEmpty() ? GRect{} : channel.GetBounds(), progress);
}

void ChokeChannel(Channel& channel, const GRect& rect, int32_t radius, LProgressScope* progress) {
  if (radius < 1) return;
  // Windows along both diagonals take in every other pixel of a diamond that is one smaller, and leave the result at
  // its upper tip. A cross of five fills the gaps and adds the rim.
  const auto choke = [=](Pixels& around, const GRect& band, PlaneRows<uint8_t> result) {
    // With radius 1 these windows hold a single pixel and change nothing; the cross does all the
    // work.
    TakeWindowExtreme(around.GetSamples(), around.GetWidth() + 1, radius, std::greater());
    TakeWindowExtreme(around.GetSamples(), around.GetWidth() - 1, radius, std::greater());
    // The tip lies radius - 1 rows above the centre. With radius 3, the band's first row is read
    // from 2 rows above it, and its cross reaches up to the last row of the margin.
    MapCrosses(around.GetRowsFrom({band.left, band.top - (radius - 1)}), band, result,
               [](uint8_t, uint8_t least, uint8_t) { return least; });
  };
  // Pixels nearer than `radius` to the border of `rect` are dropped with the bounds.
  channel = Filter(channel, GrownBy(rect, -radius), radius, progress, choke);
}

GRect StrokeChannel(Channel& channel, const GRect& rect, int32_t width, ChannelStrokePosition position,
                    LProgressScope* progress) {
  if (width < 1) return rect;
  // An odd width puts the extra pixel inside: a centred stroke of 5 spreads by 2 and chokes by 3.
  const int32_t spread = position == ChannelStrokePosition::kInside    ? 0
                         : position == ChannelStrokePosition::kOutside ? width
                                                                       : width / 2;
  const int32_t choke = width - spread;
  const GRect stroke_rect = GrownBy(rect, spread);

  // Spreading and choking both start from the untouched channel, which is replaced at the end.
  Channel outer = channel;
  LProgressScope spreading(progress, 0.4);
  SpreadChannel(outer, rect, spread, stroke_rect, &spreading);
  if (spread == 0) outer.SetBounds(stroke_rect);

  // Holds if choking leaves at least one pixel of the rectangle: with a shorter side of 7, up to
  // 3. Beyond that there is no inside to cut out, and the stroke is the whole spread shape.
  if (choke <= (std::min(rect.Width(), rect.Height()) - 1) / 2) {
    Channel inner = channel;
    LProgressScope choking(progress, 0.8);
    ChokeChannel(inner, rect, choke, &choking);
    LProgressScope cutting(progress);
    CutOut(inner, outer, cutting);
  }
  if (progress) progress->SetProgress(1);
  channel = outer;
  return stroke_rect;
}

void MedianChannel(Channel& channel, const GRect& rect, int16_t radius, LProgressScope* progress) {
  // A negative radius counts as 0.
  const int32_t reach = std::max<int32_t>(radius, 0);
  const auto take_median = [=](const Pixels& around, const GRect& band, PlaneRows<uint8_t> result) {
    TakeWindowMedian(around.GetRowsFrom(band.Origin()), result, band.Height(), band.Width(), reach);
  };
  channel = Filter(channel, rect, reach, progress, take_median);
}

GRect LevelEdgesChannel(Channel& channel, const GRect& rect, uint8_t high, uint8_t low, LProgressScope* progress) {
  // The first test marks the inner side of an edge, the second the outer side. With `low` at 255
  // the second can't hold, as no level is greater.
  const auto mark = [=](uint8_t level, uint8_t least, uint8_t greatest) -> uint8_t {
    return (level >= high && least < high) || (level <= low && greatest > low) ? 255 : 0;
  };
  // Outer pixels can lie just beyond `rect`.
  const GRect edge_rect = GrownBy(rect, 1);
  channel = Filter(channel, edge_rect, 1, progress, [&](Pixels& around, const GRect& band, PlaneRows<uint8_t> result) {
    MapCrosses(around.GetRowsFrom(band.Origin()), band, result, mark);
  });
  return edge_rect;
}

void DecaySpreadChannel(Channel& channel, const GRect& rect, uint8_t decay, LProgressScope* progress) {
  if (decay == 0) return;
  // The last distance at which 255 can leave something: a decay of 100 gives 155, 55 and then
  // nothing, so 2.
  const int32_t reach = 255 / decay;
  const auto spread = [=](Pixels& around, const GRect& band, PlaneRows<uint8_t> result) {
    DecayAlongLines(around, decay);
    CopyBand(around.GetRowsFrom(band.Origin()), band, result);
  };
  channel = Filter(channel, GrownBy(rect, reach), reach, progress, spread);
}

void EdgeBandChannel(Channel& channel, const GRect& rect, int16_t width, LProgressScope* progress) {
  if (width < 1) return;
  Channel band = channel;
  // An odd band has one pixel in its middle, the inner one; an even band has those on both sides of the line.
  LProgressScope marking(progress, 0.5);
  const GRect edge_rect = LevelEdgesChannel(band, rect, 128, width % 2 != 0 ? 255 : 127, &marking);
  LProgressScope fading(progress);
  // Levels of 128 and more make up the band. Width 5 decays by 43, giving 255, 212, 169, 126: the
  // middle and two pixels on either side. Width 4 decays by 64, giving 255, 191, 127: two pixels
  // on each side of the line. The 1 that is added keeps the decay above 0, which would spread
  // nothing.
  DecaySpreadChannel(band, edge_rect, static_cast<uint8_t>(127 / ((width + 1) / 2) + 1), &fading);
  channel = band;
}
