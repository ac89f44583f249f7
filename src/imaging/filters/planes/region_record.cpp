/*
 * Prepares the records that steer the region operations, and grows rectangles for them. Each
 * initialiser overwrites only some of the fields, so a record that is used again for another
 * operation has to be reset first, or earlier settings stay in force.
 */
#include "imaging/filters/planes/region_record.h"

#include <algorithm>

using enum RegionOperation;

namespace {

// Words past the end of the list keep their values; the list may hold seven at most.
void SetFirstWords(RegionOperationRecord& record, std::initializer_list<int32_t> words) {
  std::ranges::copy(words, record.words.begin());
}

}  // namespace

void InitFillRecord(RegionOperationRecord& record, int16_t level, bool has_limits, bool is_seamless) {
  record.type = is_seamless ? kSeamlessFill : level != 0 ? kUnrelaxedFill : kPreparedFill;
  record.has_limits = has_limits;
  if (!has_limits) return;
  // Leaves only harmonic relaxation: at level 0 the limit of 15 becomes 15 >> 1 = 7. The smoothing
  // limit, word 5, isn't touched.
  SetFirstWords(record, {15, 0, 0, 0});
  record.band_divisor = 1;
}

void InitGuidedFillRecord(RegionOperationRecord& record, int32_t value, bool flag) {
  record.type = kGuidedFill;
  record.skips_smoothing = true;
  record.guide_value = value;
  record.guide_flag = flag;
}

void InitCoherenceRecord(RegionOperationRecord& record) {
  record.type = kCoherenceDiffusion;
  SetFirstWords(record, {0, 0, 0, 0});
}

void InitFloatDiffusionRecord(RegionOperationRecord& record, int32_t steps, int32_t sharpness, int32_t edge,
                              int32_t speed, int16_t border, int32_t split) {
  record.type = kFloatDiffusion;
  SetFirstWords(record, {steps, sharpness, edge, speed, border, 0});
  record.margin = border;
  record.band_divisor = split > 0 ? 2 : 0;
}

void InitPassThroughRecord(RegionOperationRecord& record) { record.type = kPassThrough; }

void InitFloatSmoothingRecord(RegionOperationRecord& record, int32_t steps, int32_t percent, bool is_blocked,
                              int16_t margin) {
  record.type = is_blocked ? kPassThrough : kFloatSmoothing;
  SetFirstWords(record, {steps, percent, is_blocked});
  record.words[RegionOperationRecord::kSmoothingLimit] = 0;
  record.margin = margin;
  record.band_divisor = 0;
}

VRect GrowRegionRect(const VRect& rect) { return rect + VRect{-5, -5, 5, 5}; }

VRect ExpandRegionRect(const VRect& rect) {
  // A rectangle of 10 rows and 20 columns at 0, 0 becomes -20, -40, 30, 60 (top, left, bottom,
  // right), and with the margin -25, -45, 35, 65.
  const VPoint twice = rect.GetSize() + rect.GetSize();
  return GrowRegionRect(rect + VRect::FromCorners(VPoint{} - twice, twice));
}
