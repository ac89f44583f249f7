/*
 * Builds lookup tables by drawing pieces of curves into arrays of 256 entries. Lines, gamma curves
 * and parabolas write through SetEntries, which clips the range and limits the values, so the
 * drawing code may run past the ends. Where pieces overlap, the later one wins, so their order
 * matters. Levels first become one table per record and then go through BuildCurvesTables, which
 * applies the composite. The hue functions at the end work on spans instead and count their
 * indices round the circle.
 */
#include "imaging/pixels/adjustments/tone_tables.h"

#include <algorithm>
#include <cmath>
#include <limits>

#include "foundation/exceptions.h"
#include "foundation/modulo.h"
#include "foundation/rounding.h"
#include "imaging/suites/sample_math.h"

namespace {

constexpr int32_t kLastLevel = 255;
constexpr int32_t kNeutralGamma = 100;
constexpr int32_t kMinGamma = 10;
constexpr int32_t kMaxGamma = 999;
constexpr int32_t kBalanceEdgeWidth = 40;

// The value of white, 255 for bytes and 65535 for words, which lets one template serve both.
template <class Entry>
constexpr int32_t kTop = std::numeric_limits<Entry>::max();

// A range whose last level lies before its first writes nothing, and callers rely on that for
// empty pieces. Values are limited in 64 bits before the cast, which would otherwise wrap them.
template <class Entry, class Function>
void SetEntries(ToneTable<Entry>& table, int32_t first, int32_t last, const Function& value_at) {
  for (int32_t x = std::max(first, 0); x <= std::min(last, kLastLevel); ++x)
    table[size_t(x)] = Entry(std::clamp<int64_t>(value_at(x), 0, kTop<Entry>));
}

template <class Entry, class Function>
ToneTable<Entry> MakeTable(const Function& value_at) {
  ToneTable<Entry> table;
  SetEntries(table, 0, kLastLevel, value_at);
  return table;
}

template <class Entry>
void FillRange(ToneTable<Entry>& table, int32_t first, int32_t last, int32_t value) {
  SetEntries(table, first, last, [value](int32_t) { return value; });
}

// The share `part / whole` of a rise or a fall, rounded alike for both.
int64_t ShareOf(int64_t rise, int64_t part, int64_t whole) {
  // Half of `whole` is added away from zero, so 1/2 of 5 gives 3 and 1/2 of -5 gives -3. The
  // product needs 64 bits, as 65535 * 65535 does not fit in 32. `whole` must be positive, which
  // callers see to.
  return (part * rise + (rise < 0 ? -(whole / 2) : whole / 2)) / whole;
}

template <class Entry>
void DrawLine(ToneTable<Entry>& table, int32_t x0, int32_t x1, int32_t y0, int32_t y1) {
  SetEntries(table, x0, x1, [&](int32_t x) { return LinearMap(x, x0, x1, y0, y1); });
}

// A power below 1 starts with an infinite slope. A cubic with a finite one takes its place, and joins it smoothly.
template <class Entry>
void FlattenToe(ToneTable<Entry>& table, double power) {
  // Only for powers below 1, since a power of 1 would divide by zero. At 200 percent the power is
  // 0.5 and the toe ends at 255 / 8, about level 32, its longest. Towards 100 or 999 percent it
  // shrinks to nothing and the loop below stays empty.
  const int32_t end = RoundTo<int16_t>(kLastLevel * std::pow(2.0, 1 + (1 / power) / (power - 1)));
  const double height = table[size_t(end)];
  const double start_slope = std::pow(2.0, 1 / power) * end * (kTop<Entry> / kLastLevel);
  const double end_slope = power * height;
  // A Hermite cubic from 0 to `height`. Both slopes are per toe length rather than per level,
  // because `s` runs from 0 to 1; the end slope is that of the power curve at `end`, which makes
  // the joint smooth.
  SetEntries(table, 1, end - 1, [&](int32_t x) {
    const double s = double(x) / end, u = 1 - s;
    return RoundToLong(s * u * u * start_slope + s * s * ((1 + 2 * u) * height - u * end_slope));
  });
}

template <class Entry>
ToneTable<Entry> MakeGammaTable(int32_t percent) {
  if (percent == kNeutralGamma) return MakeDiagonalTable<Entry>();
  const double power = double(kNeutralGamma) / std::clamp(percent, kMinGamma, kMaxGamma);
  ToneTable<Entry> table =
      MakeTable<Entry>([power](int32_t x) { return RoundToLong(kTop<Entry> * std::pow(x / 255.0, power)); });
  // The power curve has to be complete by now, because the toe reads its height at the joint from
  // the table.
  if (percent > kNeutralGamma) FlattenToe(table, power);
  return table;
}

template <class Entry>
void DrawGamma(ToneTable<Entry>& table, int32_t x0, int32_t x1, int32_t y0, int32_t y1, int32_t percent) {
  // With no level between the ends there is nothing to bend, and the line writes just the end
  // points.
  if (percent == kNeutralGamma || x1 - x0 <= 1) return DrawLine(table, x0, x1, y0, y1);
  const ToneTable<Entry> curve = MakeGammaTable<Entry>(percent);
  // Stretches x over the full curve and takes that share of the rise. At 200 percent from (0, 0)
  // to (100, 255), level 25 reads entry 64 of the curve, which is 128, and so becomes 128.
  SetEntries(table, x0, x1, [&](int32_t x) {
    return y0 + ShareOf(y1 - y0, curve[size_t(LinearMap(x, x0, x1, 0, kLastLevel))], kTop<Entry>);
  });
}

// The three pieces cover the whole table even when the inputs are crossed: with x0 = 200 and x1 =
// 100 no curve is drawn, the last fill overrides part of the first, and the step falls between 100
// and 101.
template <class Entry>
ToneTable<Entry> MakeLevelsTable(int32_t x0, int32_t x1, int32_t y0, int32_t y1, int32_t gamma) {
  ToneTable<Entry> table;
  FillRange(table, 0, x0 - 1, y0);
  DrawGamma(table, x0, x1, y0, y1, gamma);
  FillRange(table, x1 + 1, kLastLevel, y1);
  return table;
}

// Each field is limited by itself. A low above its high is kept, and for the outputs that turns
// the channel into a negative.
LevelsRecord Limited(const LevelsRecord& levels) {
  return {Clamp8(levels.input_low), Clamp8(levels.input_high), Clamp8(levels.output_low), Clamp8(levels.output_high),
          std::clamp<int16_t>(levels.gamma, kMinGamma, kMaxGamma)};
}

bool HasFullInput(const LevelsRecord& levels) { return levels.input_low == 0 && levels.input_high == kLastLevel; }
bool HasFullOutput(const LevelsRecord& levels) { return levels.output_low == 0 && levels.output_high == kLastLevel; }

int32_t CombinedGamma(const LevelsRecord& channel, const LevelsRecord& composite) {
  // Powers applied in a row multiply, so a channel of 200 percent under a composite of 50 comes
  // out neutral at 100.
  return channel.gamma * composite.gamma / kNeutralGamma;
}

// Two tables in a row round twice. Where the composite only continues what the channels begin, one record says both.
bool ShouldMergeRecords(const LevelsRecord& composite, std::span<const LevelsRecord> channels) {
  // A channel with reduced output would feed the composite only part of its curve, which one
  // record cannot express. Nor can it hold a gamma such as 500 * 500 / 100 = 2500, as that would
  // be cut to 999.
  const auto can_merge = [&](const LevelsRecord& channel) {
    const int32_t gamma = CombinedGamma(channel, composite);
    return HasFullOutput(channel) && gamma >= kMinGamma && gamma <= kMaxGamma;
  };
  const auto changes_levels = [](const LevelsRecord& channel) { return channel != LevelsRecord{}; };
  // If no channel has settings of its own, composing with identity tables loses nothing, so there
  // is no need to merge.
  return HasFullInput(composite) && std::ranges::all_of(channels, can_merge) &&
         std::ranges::any_of(channels, changes_levels);
}

size_t CheckedChannelCount(int32_t count) {
  // Slot 0 belongs to the composite, which leaves room for 60 channels at most.
  NanoTrellis::Require(count >= 0 && size_t(count) < kToneTableCount);
  return size_t(count);
}

// An S of two half parabolas.
void DrawSoftStep(ByteTable& table, int32_t x0, int32_t x1, int32_t y0, int32_t y1) {
  // The halves meet in the middle point, where both are steepest. A rising step eases in and then
  // out; a falling one leaves its upper end flat first and so takes the eases in reverse.
  const int32_t x = (x0 + x1) / 2, y = (y0 + y1) / 2;
  QuadraticRamp(table, x0, x, y0, y, y0 < y ? Ease::kIn : Ease::kOut);
  QuadraticRamp(table, x, x1, y, y1, y > y1 ? Ease::kIn : Ease::kOut);
}

}  // namespace

void FillByteRange(ByteTable& table, int32_t first, int32_t last, uint8_t value) {
  FillRange(table, first, last, value);
}

void FillWordRange(WordTable& table, int32_t first, int32_t last, uint16_t value) {
  FillRange(table, first, last, value);
}

int32_t LinearMap(int32_t x, int32_t x0, int32_t x1, int32_t y0, int32_t y1) {
  return x0 == x1 ? y1 : int32_t(y0 + ShareOf(y1 - y0, x - x0, x1 - x0));
}

void LinearRamp(ByteTable& table, int32_t x0, int32_t x1, int32_t y0, int32_t y1) { DrawLine(table, x0, x1, y0, y1); }
void LinearRamp(WordTable& table, int32_t x0, int32_t x1, int32_t y0, int32_t y1) { DrawLine(table, x0, x1, y0, y1); }

void QuadraticRamp(ByteTable& table, int32_t x0, int32_t x1, int32_t y0, int32_t y1, Ease ease) {
  if (x0 == x1) return FillRange(table, x0, x0, y1);
  const int32_t low = std::min(y0, y1), high = std::max(y0, y1);
  // The vertex of the parabola: a rise that eases in is flat on the left, a fall that eases in on
  // the right. Rising from 0 to 100 over levels 0 to 10, level 5 gets 25 with `kIn` and 75 with
  // `kOut`.
  const int32_t flat_end = (ease == Ease::kIn) == (y1 > y0) ? x0 : x1;
  const int64_t width = x1 - x0;
  SetEntries(table, x0, x1, [&](int32_t x) {
    const int64_t distance = x - flat_end, bend = distance * distance * (high - low) / (width * width);
    return ease == Ease::kIn ? low + bend : high - bend;
  });
}

void LevelsRamp(ByteTable& table, int32_t x0, int32_t x1, int32_t y0, int32_t y1, double gamma) {
  DrawGamma(table, x0, x1, y0, y1, RoundTo<int16_t>(gamma * kNeutralGamma));
}

void LevelsRamp(WordTable& table, int32_t x0, int32_t x1, int32_t y0, int32_t y1, double gamma) {
  DrawGamma(table, x0, x1, y0, y1, RoundTo<int16_t>(gamma * kNeutralGamma));
}

ByteTable BuildGammaTable8(int32_t percent) { return MakeGammaTable<uint8_t>(percent); }
WordTable BuildGammaTable16(int32_t percent) { return MakeGammaTable<uint16_t>(percent); }

WordTable ExpandTo16(const ByteTable& table) {
  return MakeTable<uint16_t>([&](int32_t x) { return ExpandTable[table[size_t(x)]]; });
}

ByteTable ReduceTo8(const WordTable& table) {
  // Undoes ExpandTo16 exactly, since x * 257 + 128 divided by 257 is x again; 65535 gives 255.
  return MakeTable<uint8_t>([&](int32_t x) { return (table[size_t(x)] + 128) / 257; });
}

ByteTable ComposeTables(const ByteTable& first, const ByteTable& second) {
  return MakeTable<uint8_t>([&](int32_t x) { return second[first[size_t(x)]]; });
}

void WidenRange(ByteTable& table) {
  constexpr int32_t kHalfRange = 32;
  const int32_t first = table.front(), last = table.back();
  if (std::abs(last - first) >= 2 * kHalfRange) return;
  // The centre stays far enough from the edges for both ends to fit: 100 and 110 become 73 and
  // 137, but 0 and 10 become 0 and 64. A falling pair keeps falling.
  const int32_t centre = std::clamp((first + last) / 2, kHalfRange, kLastLevel - kHalfRange);
  const int32_t reach = first <= last ? kHalfRange : -kHalfRange;
  table.front() = uint8_t(centre - reach);
  table.back() = uint8_t(centre + reach);
}

ByteTable BuildThresholdTable(int32_t level) {
  return MakeTable<uint8_t>([level](int32_t x) { return x < level ? 0 : kFull8; });
}

ByteTable BuildLightnessTable(int32_t lightness, int32_t top) {
  NanoTrellis::Require(top > 0);
  const int32_t shift = top * std::clamp(lightness, -100, 100) / 100;
  // Lightening raises black and holds white, darkening lowers white and holds black. At 50 the
  // shift is 127, so black becomes 127; at -50 white becomes 128.
  return MakeTable<uint8_t>(
      [&](int32_t x) { return shift > 0 ? top - ShareOf(top - shift, top - x, top) : ShareOf(top + shift, x, top); });
}

// Brightness is added where the levels lie furthest apart: after lowering the contrast, but before raising it.
ByteTable BuildBrightnessContrastTable(int32_t brightness, int32_t contrast, int32_t midpoint) {
  // The span left after the contrast: 50 and -50 both leave 128. A negative contrast squeezes 255
  // levels into it, a positive one stretches it to 255.
  const int32_t range = kFull8 - std::abs(std::clamp(contrast, -100, 100)) * kFull8 / 100;
  if (contrast < 0)
    return MakeTable<uint8_t>([&](int32_t x) { return midpoint + brightness + ShareOf(x - midpoint, range, kFull8); });
  const int32_t pivot = midpoint - brightness;
  // Full contrast leaves no span to divide by, and the curve becomes a step.
  if (range == 0) return BuildThresholdTable(pivot);
  return MakeTable<uint8_t>([&](int32_t x) { return midpoint + ShareOf(x - pivot, kFull8, range); });
}

ByteTable BuildRangeWeights(int32_t first, int32_t last, int32_t width, bool invert) {
  const int32_t low = std::min(first, last), high = std::max(first, last);
  const int32_t inside = invert ? 0 : kFull8, outside = kFull8 - inside;
  ByteTable table;
  table.fill(uint8_t(outside));
  DrawSoftStep(table, low - width, low, outside, inside);
  DrawSoftStep(table, high, high + width, inside, outside);
  // Comes last so that both end levels are full even when `width` is 0, where the falling step
  // would leave `outside` at `high`.
  FillRange(table, low, high, inside);
  return table;
}

// The ranges are set so that neighbours fade into each other over the same 40 levels: shadows fall
// from 65 to 105 while midtones rise, and at level 85 both weigh 127. Midtones and highlights
// cross likewise from 150 to 190.
ByteTable BuildShadowWeights() { return BuildRangeWeights(0, 65, kBalanceEdgeWidth, false); }
ByteTable BuildMidtoneWeights() { return BuildRangeWeights(105, 150, kBalanceEdgeWidth, false); }
ByteTable BuildHighlightWeights() { return BuildRangeWeights(190, kLastLevel, kBalanceEdgeWidth, false); }

ByteTable BuildLevelsTable8(const LevelsRecord& levels) {
  const auto [x0, x1, y0, y1, gamma] = Limited(levels);
  return MakeLevelsTable<uint8_t>(x0, x1, y0, y1, gamma);
}

WordTable BuildLevelsTable16(int32_t input_low, int32_t input_high, int32_t output_low, int32_t output_high,
                             int32_t gamma_percent) {
  // Inputs are levels of the table, but outputs are words up to 65535. The gamma is limited later,
  // in MakeGammaTable.
  return MakeLevelsTable<uint16_t>(Clamp8(input_low), Clamp8(input_high), std::clamp(output_low, 0, kTop<uint16_t>),
                                   std::clamp(output_high, 0, kTop<uint16_t>), gamma_percent);
}

ToneTableSet BuildLevelsTables(int32_t channel_count, bool has_composite, const LevelsRecordSet& records) {
  LevelsRecordSet levels;
  std::ranges::transform(records, levels.begin(), Limited);
  const LevelsRecord composite = levels[0];
  // A view into `levels`, so the merge below changes the records from which the tables are built.
  const std::span channels = std::span(levels).subspan(1, CheckedChannelCount(channel_count));

  const bool merge = has_composite && ShouldMergeRecords(composite, channels);
  if (merge) {
    for (LevelsRecord& channel : channels) {
      channel.output_low = composite.output_low;
      channel.output_high = composite.output_high;
      channel.gamma = int16_t(CombinedGamma(channel, composite));
    }
  }
  ToneTableSet tables;
  std::ranges::transform(levels, tables.begin(), BuildLevelsTable8);
  // After a merge the composite is already in the channels, and applying it here again would count
  // it twice.
  return BuildCurvesTables(channel_count, has_composite && !merge, tables);
}

ToneTableSet BuildCurvesTables(int32_t channel_count, bool has_composite, const ToneTableSet& curves) {
  ToneTableSet tables = curves;
  if (has_composite) {
    // The channel's curve comes first and the composite maps its result. Slot 0 and the slots past
    // the channels are returned as they came.
    for (ByteTable& table : std::span(tables).subspan(1, CheckedChannelCount(channel_count)))
      table = ComposeTables(table, curves[0]);
  }
  return tables;
}

int32_t HueToIndex(int32_t degrees, int32_t table_size) {
  // An angle of -90 counts as 270. In a table of 1536 entries, 180 degrees is entry 770.
  return LinearMap(Modulo(degrees, 360), 0, 359, 0, table_size - 1);
}

void WrapRamp(std::span<int16_t> table, int32_t x0, int32_t x1, int32_t y0, int32_t y1) {
  NanoTrellis::Require(!table.empty());
  const auto size = int32_t(table.size());
  // The way leads forward round the circle: from 350 to 10 in a table of 360 it takes 20 steps,
  // across the end of the table.
  const int32_t start = Modulo(x0, size), length = Modulo(Modulo(x1, size) - start, size);
  // Step 0 is set directly, since for a length of 0 LinearMap would give `y1`.
  for (int32_t step = 0; step <= length; ++step)
    table[size_t((start + step) % size)] = int16_t(step == 0 ? y0 : LinearMap(step, 0, length, y0, y1));
}

void AddHueRange(std::span<int16_t> table, int32_t amount, const std::array<int32_t, 4>& points, int16_t lower,
                 int16_t upper) {
  NanoTrellis::Require(!table.empty() && table.size() <= kMaxHueTableSize);
  if (amount == 0) return;
  // WrapRamp stores its heights as int16_t, so a larger amount would wrap there.
  amount = std::clamp<int32_t>(amount, INT16_MIN, INT16_MAX);
  const auto size = int32_t(table.size());
  const int32_t start = Modulo(points[0], size), top_start = Modulo(points[1], size);
  const int32_t top_end = Modulo(points[2], size), end = Modulo(points[3], size);

  // The trapezoid is drawn apart from the sums, because its pieces share their corner points,
  // which would be added twice if they went straight into `table`.
  std::array<int16_t, kMaxHueTableSize> storage{};
  const std::span trapezoid = std::span(storage).first(table.size());
  if (start != top_start) WrapRamp(trapezoid, start, top_start, 0, amount);
  WrapRamp(trapezoid, top_start, top_end, amount, amount);
  if (top_end != end) WrapRamp(trapezoid, top_end, end, amount, 0);

  // A range that ends where it starts is the whole circle.
  const int32_t count = start == end ? size : Modulo(end - start, size) + 1;
  // Visits each hue of the range once, both ends included: from 330 to 60 in a table of 360 that
  // is 91 entries. Hues outside it are neither changed nor limited.
  for (int32_t step = 0; step < count; ++step) {
    const auto hue = size_t((start + step) % size);
    table[hue] = int16_t(std::clamp<int32_t>(table[hue] + trapezoid[hue], lower, upper));
  }
}
