// The filters with a radius, for one plane; `RunKernel` says what they all promise. A mask may be null.
#pragma once

#include <cstdint>

#include "imaging/filters/planes/kernel_runner.h"

struct BlurRadius {
  int32_t fixed;              // the standard deviation in pixels, 16.16
  bool three_passes = false;  // for a wide blur: faster, and less like a bell
};

int32_t GetBlurReach(BlurRadius radius);

void GaussianBlurPlane(const PlaneReference& source, const CountedBlockRef& destination, const VRect& area,
                       BlurRadius radius, const CountedBlockRef& mask);
void HighPassPlane(const PlaneReference& source, const CountedBlockRef& destination, const VRect& area,
                   BlurRadius radius, const CountedBlockRef& mask);
// The amount is in percent, the threshold in levels.
void UnsharpMaskPlane(const PlaneReference& source, const CountedBlockRef& destination, const VRect& area,
                      BlurRadius radius, const CountedBlockRef& mask, uint16_t amount, uint16_t threshold);

// Outlines what is at least as bright as the lower level and what is at most as bright as the upper one, in the last
// value of the table on its first.
void ApplyTraceContour(const PlaneReference& source, const CountedBlockRef& destination, const VRect& area,
                       uint8_t lower_level, uint8_t upper_level, const uint8_t table[256], const CountedBlockRef& mask);
void ApplyMinOrMax(const PlaneReference& source, const CountedBlockRef& destination, const VRect& area, int16_t radius,
                   bool takes_maximum, bool alternates_shapes, const CountedBlockRef& mask);
void ApplyMedian(const PlaneReference& source, const CountedBlockRef& destination, const VRect& area, int16_t radius,
                 const CountedBlockRef& mask);

// For a plane that has been reduced.
void SharpenBufferArea(const CountedBlockRef& source, const CountedBlockRef& destination, const VRect& area,
                       AreaEdge edge = kRepeatEdge);
