// Whole operations on planes, for clients that take no exceptions. A procedure that answers a code gives 0, or -128 for
// a cancel, -108 for lack of memory and -1 for any other failure. Without a plane it does nothing, and gives 0.
#pragma once

#include <cstddef>
#include <cstdint>

#include "imaging/filters/planes/blur_filters.h"
#include "imaging/pixels/areas/area_transfer.h"
#include "imaging/pixels/scaling/plane_scaler.h"
#include "imaging/suites/suite_table.h"

namespace HighLevelSuite {

bool IsEmptyBuffer(const CountedBlockRef* buffer);
void GetBufferBounds(const CountedBlockRef* buffer, VRect& bounds);
void GetBufferGeometry(const CountedBlockRef* buffer, VPoint& origin, int32_t& page_width, int32_t& page_rows);

// Samples of one, two or four bytes.
struct ClientPixels {
  void* base;
  VRect area;
  ptrdiff_t row_bytes;
  int32_t sample_bytes;
};

// Copies from the plane to the client, whose pixels take the edge's level where there is none.
int16_t ReadPixelsFromBuffer(const ClientPixels& pixels, const CountedBlockRef* buffer, AreaEdge edge, bool transposes,
                             bool updates_progress);
int16_t WritePixelsToBuffer(const ClientPixels& pixels, const CountedBlockRef* buffer, bool transposes,
                            bool updates_progress);

// The procedure answers such a code too; any but 0 ends the walk.
using TileProcedure = int16_t (*)(const VRect* tile, uint8_t* pixels, ptrdiff_t row_bytes, void* reference);
int16_t ForEachBufferTile(const CountedBlockRef* buffer, const VRect& rect, TileProcedure procedure, void* reference,
                          bool writes);

int16_t GaussianBlurBuffer(const PlaneReference& source, const CountedBlockRef& destination,
                           const CountedBlockRef& mask, const VRect& area, BlurRadius radius);
int16_t HighPassBuffer(const PlaneReference& source, const CountedBlockRef& destination, const CountedBlockRef& mask,
                       const VRect& area, BlurRadius radius);
int16_t UnsharpMaskBuffer(const PlaneReference& source, const CountedBlockRef& destination, const CountedBlockRef& mask,
                          const VRect& area, BlurRadius radius, uint16_t amount, uint16_t threshold);

int16_t ResampleBuffer(const CountedBlockRef& source, const CountedBlockRef& destination, const VRect& source_rect,
                       const VRect& destination_rect, const FloatRect& mapped, Interpolation interpolation);
// Turns by an angle as `RotatePlane` does.
int16_t TransformBuffer(const CountedBlockRef& source, const CountedBlockRef& destination, int32_t angle,
                        Interpolation interpolation, AreaEdge background);

// Code "hilv", 15 slots.
SuiteTable Table();

}  // namespace HighLevelSuite
