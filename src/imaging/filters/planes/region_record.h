// How a region operation changes its plane. The initialisers set the type and what belongs to it, and leave the rest.
#pragma once

#include <array>
#include <cstdint>

#include "imaging/geometry/vrect.h"

enum class RegionOperation : int32_t {
  kFill = 1,  // this, the next and the guided one relax the masked pixels alike
  kPreparedFill = 2,
  kCoherenceDiffusion = 4,
  kUnrelaxedFill = 5,
  kFloatDiffusion = 6,
  kSeamlessFill = 7,
  kGuidedFill = 8,
  kPassThrough = 9,
  kFloatSmoothing = 10,
};

struct RegionOperationRecord {
  // What the words are for. The float diffusion takes the first five as its settings, the float smoothing the first
  // three as its steps, its strength and whether it heeds blocks.
  enum Word { kHarmonicLimit, kBiharmonicLimit, kQuadharmonicLimit = 3, kSmoothingLimit = 5, kCoherenceLimit };

  std::array<int32_t, 7> words{20, 60, 50, 0, 0, 2, 40};
  int16_t margin = 5;  // that is read around each piece
  bool has_limits = false;
  bool skips_smoothing = false;
  bool tests_full_mask = true;  // a band whose second mask is nowhere 0 runs without it
  RegionOperation type = RegionOperation::kFill;
  int32_t band_divisor = 1;  // 0 takes each piece at once
  int32_t guide_value = 0;   // these two are the caller's own
  bool guide_flag = false;
};

inline void InitRegionOperationRecord(RegionOperationRecord& record) { record = {}; }

void InitFillRecord(RegionOperationRecord& record, int16_t level, bool has_limits, bool is_seamless);
void InitGuidedFillRecord(RegionOperationRecord& record, int32_t value, bool flag);
void InitCoherenceRecord(RegionOperationRecord& record);
void InitFloatDiffusionRecord(RegionOperationRecord& record, int32_t steps, int32_t sharpness, int32_t edge,
                              int32_t speed, int16_t border, int32_t split);
void InitPassThroughRecord(RegionOperationRecord& record);
void InitFloatSmoothingRecord(RegionOperationRecord& record, int32_t steps, int32_t percent, bool is_blocked,
                              int16_t margin);

// For callers that choose an area: with the usual margin, and with twice its own size around it as well.
VRect GrowRegionRect(const VRect& rect);
VRect ExpandRegionRect(const VRect& rect);
