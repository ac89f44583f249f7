// Tables that give each of the 256 levels of a channel a new value: the ramps of which they are made, and the tables of
// the adjustments. Ranges include both ends, and what lies outside a table is skipped. Settings may come straight from
// a file: the builders limit them to what makes sense.
#pragma once

#include <array>
#include <cstddef>
#include <cstdint>
#include <span>

template <class Entry>
using ToneTable = std::array<Entry, 256>;
using ByteTable = ToneTable<uint8_t>;
using WordTable = ToneTable<uint16_t>;  // runs to 65535, unlike 16-bit samples

template <class Entry>
constexpr ToneTable<Entry> MakeDiagonalTable() {
  ToneTable<Entry> table{};
  for (size_t i = 0; i < table.size(); ++i) table[i] = Entry(i * 257);  // the level in each byte
  return table;
}
inline constexpr ByteTable IdentityTable = MakeDiagonalTable<uint8_t>();
inline constexpr WordTable ExpandTable = MakeDiagonalTable<uint16_t>();

// Ramps lead from (x0, y0) to (x1, y1). One without width writes y1; one that leads to the left writes nothing.

void FillByteRange(ByteTable& table, int32_t first, int32_t last, uint8_t value);
void FillWordRange(WordTable& table, int32_t first, int32_t last, uint16_t value);

// The rounded height of the line at x.
int32_t LinearMap(int32_t x, int32_t x0, int32_t x1, int32_t y0, int32_t y1);
void LinearRamp(ByteTable& table, int32_t x0, int32_t x1, int32_t y0, int32_t y1);
void LinearRamp(WordTable& table, int32_t x0, int32_t x1, int32_t y0, int32_t y1);

// Half a parabola, which is flat at its lower end (`kIn`) or at its upper one.
enum class Ease { kIn, kOut };
void QuadraticRamp(ByteTable& table, int32_t x0, int32_t x1, int32_t y0, int32_t y1, Ease ease);

// A gamma curve squeezed between the two points.
void LevelsRamp(ByteTable& table, int32_t x0, int32_t x1, int32_t y0, int32_t y1, double gamma);
void LevelsRamp(WordTable& table, int32_t x0, int32_t x1, int32_t y0, int32_t y1, double gamma);

// Takes 10 to 999 percent. Above 100 the curve brightens, and its steep start is flattened so as not to lift noise.
ByteTable BuildGammaTable8(int32_t percent);
WordTable BuildGammaTable16(int32_t percent);

WordTable ExpandTo16(const ByteTable& table);
ByteTable ReduceTo8(const WordTable& table);
ByteTable ComposeTables(const ByteTable& first, const ByteTable& second);
void WidenRange(ByteTable& table);  // moves the first and the last entry at least 64 apart

ByteTable BuildThresholdTable(int32_t level);  // 255 from the level on
// Lightness and contrast run from -100 to 100; `top` is the level of white.
ByteTable BuildLightnessTable(int32_t lightness, int32_t top = 255);
ByteTable BuildBrightnessContrastTable(int32_t brightness, int32_t contrast, int32_t midpoint);

// 255 between the two levels, easing to 0 over `width` levels on either side; or the reverse.
ByteTable BuildRangeWeights(int32_t first, int32_t last, int32_t width, bool invert);
// How much each level belongs to the three ranges of the colour balance.
ByteTable BuildShadowWeights();
ByteTable BuildMidtoneWeights();
ByteTable BuildHighlightWeights();

// Levels and curves keep one setting for all channels together, the composite, and then one for each channel. The
// builders fold the composite into the tables of the channels, if the colour space has one.
inline constexpr size_t kToneTableCount = 61;
using ToneTableSet = std::array<ByteTable, kToneTableCount>;

struct LevelsRecord {
  int16_t input_low = 0;
  int16_t input_high = 255;
  int16_t output_low = 0;
  int16_t output_high = 255;
  int16_t gamma = 100;  // percent

  friend bool operator==(const LevelsRecord&, const LevelsRecord&) = default;
};
using LevelsRecordSet = std::array<LevelsRecord, kToneTableCount>;

ByteTable BuildLevelsTable8(const LevelsRecord& levels);
WordTable BuildLevelsTable16(int32_t input_low, int32_t input_high, int32_t output_low, int32_t output_high,
                             int32_t gamma_percent);
ToneTableSet BuildLevelsTables(int32_t channel_count, bool has_composite, const LevelsRecordSet& records);
ToneTableSet BuildCurvesTables(int32_t channel_count, bool has_composite, const ToneTableSet& curves);

// Tables over the circle of hues. The span is the whole circle, and indices go round it.
inline constexpr size_t kMaxHueTableSize = 1536;

int32_t HueToIndex(int32_t degrees, int32_t table_size);  // of any angle; 359 degrees is the last entry
void WrapRamp(std::span<int16_t> table, int32_t x0, int32_t x1, int32_t y0, int32_t y1);
// Adds a trapezoid that rises from the first point to the second, stays at `amount` up to the third and ends at the
// fourth. The sums are kept between the two bounds.
void AddHueRange(std::span<int16_t> table, int32_t amount, const std::array<int32_t, 4>& points, int16_t lower,
                 int16_t upper);
