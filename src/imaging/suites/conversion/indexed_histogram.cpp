/*
 * Counts the colours of an image in a sorted list that grows coarser whenever it would overflow,
 * and picks out the most frequent ones. CountColors takes each pixel through SourcePixels::At, an
 * optional mask and an optional filter to Count, which finds or inserts a record and calls
 * MergeHistogramLevel when there is no room. The binary search relies on records in falling order
 * of key, so code that changes keys has to sort again. AddProminentColors gives up that order for
 * its own.
 */
#include <algorithm>
#include <functional>

#include "imaging/suites/conversion/indexed_color.h"
#include "imaging/suites/core_suite.h"
#include "imaging/suites/sample_math.h"

namespace IndexedColor {
namespace {

// One more than 0xFFFFFF, so in falling order it stays in front and no insertion comes before it.
constexpr uint32_t kAboveAllColors = 0x1000000;
constexpr size_t kTopColors = 16;

uint32_t KeyOf(const Color& color, int32_t level) {
  // At level 3 the mask is 0xF8F8F8, and 0x123456 becomes 0x103050; at level 8 it is 0, and all
  // colours share the key 0.
  return uint32_t(color[0] << 16 | color[1] << 8 | color[2]) & (255u << level & 255u) * 0x010101u;
}

// Where the key stands or belongs.
auto Find(auto& records, uint32_t key) {
  return std::ranges::lower_bound(records, key, std::greater{}, &ColorHistogramRecord::color);
}

void SortByColor(std::vector<ColorHistogramRecord>& records) {
  std::ranges::sort(records, std::greater{}, &ColorHistogramRecord::color);
}

bool Holds(const ColorHistogram& histogram, const Color& color) {
  const uint32_t key = KeyOf(color, histogram.level);
  const auto found = Find(histogram.records, key);
  return found != histogram.records.end() && found->color == key && found->count != 0;
}

void Count(ColorHistogram& histogram, const Color& color, uint32_t weight) {
  // This ends at the latest when no bit is left, since merging leaves a record for black.
  for (;; MergeHistogramLevel(histogram)) {
    const uint32_t key = KeyOf(color, histogram.level);
    auto found = Find(histogram.records, key);
    if (found == histogram.records.end() || found->color != key) {
      // Continuing runs the merge in the loop's header, after which key and place are found anew,
      // since both can have changed. A capacity of 258 lets the list grow to 257 records.
      if (std::ssize(histogram.records) + 1 >= histogram.capacity) continue;
      found = histogram.records.insert(found, {key, 0});
    }
    found->count += weight;
    return;
  }
}

uint32_t ProminenceOf(const Color& color, uint64_t count, uint64_t total) {
  const bool is_web_color = std::ranges::all_of(color, [](int32_t sample) { return sample % 51 == 0; });
  // The divisions round down and the comparisons are strict: of 1000 pixels, 201 give 7, 11 of a
  // web colour give 5, and 21 of another give 3. A count of 0 gives 0, so the bounds are never
  // flagged.
  if (count > total / 5) return 7;
  if (count > total / 100 && is_web_color) return 5;
  return count > total / 50 ? 3 : 0;
}

}  // namespace

std::optional<Color> SourcePixels::At(ptrdiff_t row, ptrdiff_t column) const {
  const uint8_t opacity = alpha ? alpha[row * alpha_row_bytes + column] : kFull8;
  if (opacity < (blend ? 1 : 128)) return std::nullopt;
  Color color;
  for (size_t k = 0; k < 3; ++k) {
    color[k] = planes[k][row * color_row_bytes + column];
    if (blend) color[k] = matte[k] + MulSigned8(color[k] - matte[k], opacity);
  }
  return color;
}

ColorHistogram::ColorHistogram(int32_t capacity) : capacity(capacity), records{{kAboveAllColors, 0}} {}

Color ColorHistogram::GetCenter(const ColorHistogramRecord& record) const {
  Color center = record.GetColor();
  for (int32_t& sample : center) sample = (sample + (1 << level) / 2) & 255;
  return center;
}

void CountColors(const SourcePixels& pixels, const uint8_t* mask, ptrdiff_t mask_row_bytes, uint32_t weight,
                 const ColorHistogram* filter, ColorHistogram& histogram, bool skip_transparent) {
  for (ptrdiff_t row = 0; row < pixels.rows; ++row) {
    if (row % 64 == 0) CoreSuite::CheckAbort();
    for (ptrdiff_t i = 0; i < pixels.columns; ++i) {
      if (mask && mask[row * mask_row_bytes + i] < 128) continue;
      const std::optional<Color> shown = pixels.At(row, i);
      if (!shown && skip_transparent) continue;
      const Color color = shown.value_or(pixels.matte);
      if (!filter || Holds(*filter, color)) Count(histogram, color, weight);
    }
  }
}

void MergeHistogramLevel(ColorHistogram& histogram) {
  histogram.level = std::min(histogram.level + 1, 8);
  std::vector<ColorHistogramRecord> coarse = {{kAboveAllColors, 0}, {0, 0}};
  for (const ColorHistogramRecord& record : histogram.records) {
    if (record.count != 0) coarse.push_back({KeyOf(record.GetColor(), histogram.level), record.count});
  }
  // Masking can upset the order: at level 1, 0x010000 becomes 0 and falls behind 0x00FE00, which
  // it preceded. Sorting also puts equal keys side by side for the loop below to add up.
  SortByColor(coarse);

  histogram.records.clear();
  for (const ColorHistogramRecord& record : coarse) {
    if (histogram.records.empty() || histogram.records.back().color != record.color)
      histogram.records.push_back({record.color, 0});
    histogram.records.back().count += record.count;
  }
}

void KeepTopColors(const ColorHistogram& histogram, ColorHistogram& top) {
  std::vector<ColorHistogramRecord> records = histogram.records;
  std::erase_if(records, [](const ColorHistogramRecord& record) { return record.count == 0; });
  std::ranges::stable_sort(records, std::greater{}, &ColorHistogramRecord::count);
  records.resize(std::min(records.size(), kTopColors));
  // Holds can search the result only in this order.
  SortByColor(records);
  top.level = histogram.level;
  top.records = std::move(records);
}

void AddProminentColors(ColorHistogram& histogram, IndexedPalette& palette, int32_t max_new, int32_t max_count) {
  constexpr int kFlagShift = 28;
  const int32_t old_count = palette.count;
  max_count = std::min(max_count, IndexedPalette::kMaxCount);
  if (old_count < 0 || old_count >= max_count) return;

  uint64_t total = 0;
  for (const ColorHistogramRecord& record : histogram.records) total += record.count;
  for (ColorHistogramRecord& record : histogram.records) {
    // Flags sit from bit 28 up, so sorting puts 7 before 5 before 3, and within one flag the
    // higher colour first, whatever its count. The remainder removes the flags of an earlier call
    // but keeps bit 24 of the upper bound.
    record.color = ProminenceOf(histogram.GetCenter(record), record.count, total) << kFlagShift |
                   record.color % (1u << kFlagShift);
  }
  SortByColor(histogram.records);

  for (const ColorHistogramRecord& record : histogram.records) {
    if (record.color >> kFlagShift == 0 || palette.count >= max_count || palette.count - old_count >= max_new) break;
    const Color color = histogram.GetCenter(record);
    // Comparing with the old entries is enough, as the records differ from one another.
    if (!palette.HoldsAmongFirst(old_count, color)) palette.Append(color);
  }
}

}  // namespace IndexedColor
