/*
 * Lets clients that take no exceptions run whole operations on image planes through a table of
 * procedures. Those that can fail do their work inside `AsCode`, which turns exceptions into
 * result codes; the questions about emptiness, bounds and geometry are answered directly. Pixel
 * transfers first turn the client's description into an `AreaView`, while scaling and rotation
 * make new channels that `WriteTo` copies into the destination.
 */
#include "imaging/filters/high_level_suite.h"

#include <array>
#include <new>

#include "foundation/exceptions.h"
#include "imaging/pixels/planes/tile_iterator.h"
#include "imaging/pixels/scaling/plane_rotation.h"
#include "imaging/suites/support_error.h"

namespace HighLevelSuite {
namespace {

// Only the first channel is copied, so `pixels` must not be empty.
void WriteTo(PixelPlane& destination, const MixedChannels& pixels) {
  CopyPlane(destination, *MakePlaneSharingChannel(pixels.front()));
}

// Runs the work before it returns, so the lambdas may capture by reference. The last handler takes
// whatever the first two don't, so that no exception gets through to the client.
template <class Work>
int16_t AsCode(const Work& work) {
  try {
    work();
    return 0;
  } catch (const CancelException&) {
    return SupportError::kCancelled;
  } catch (const std::bad_alloc&) {
    return SupportError::kOutOfMemory;
  } catch (...) {
    return -1;
  }
}

// Clamping before the multiplication keeps the product in range: 2 bytes give 16 bits, a negative
// size gives 0, and the largest result is 4095 * 8 = 32760.
AreaView ViewOf(const ClientPixels& pixels) {
  return {pixels.area, static_cast<uint8_t*>(pixels.base), pixels.row_bytes,
          std::clamp(pixels.sample_bytes, 0, 4095) * 8};
}

int16_t HighLevelNoOp() { return 0; }

}  // namespace

bool IsEmptyBuffer(const CountedBlockRef* buffer) { return buffer == nullptr || *buffer == nullptr; }

void GetBufferBounds(const CountedBlockRef* buffer, VRect& bounds) {
  bounds = IsEmptyBuffer(buffer) ? VRect{} : GetPlaneBounds(**buffer);
}

void GetBufferGeometry(const CountedBlockRef* buffer, VPoint& origin, int32_t& page_width, int32_t& page_rows) {
  const bool is_empty = IsEmptyBuffer(buffer);
  origin = is_empty ? VPoint{} : GetPlaneOrigin(**buffer);
  page_width = is_empty ? 0 : (*buffer)->chunk_width;
  page_rows = is_empty ? 0 : (*buffer)->chunk_height;
}

int16_t ReadPixelsFromBuffer(const ClientPixels& pixels, const CountedBlockRef* buffer, AreaEdge edge, bool transposes,
                             bool updates_progress) {
  return AsCode([&] {
    // Without a plane, a negative edge leaves the client's pixels untouched. Any other edge is
    // read from an empty plane instead, so the whole area lies outside it and takes the edge's
    // level.
    if (IsEmptyBuffer(buffer) && edge < 0) return;
    const CountedBlockRef plane = IsEmptyBuffer(buffer) ? MakeZeroPlane({}) : *buffer;
    ReadAreaFromPlane(*plane, ViewOf(pixels), edge, {.transpose = transposes}, updates_progress);
  });
}

int16_t WritePixelsToBuffer(const ClientPixels& pixels, const CountedBlockRef* buffer, bool transposes,
                            bool updates_progress) {
  return AsCode([&] {
    if (!IsEmptyBuffer(buffer)) WriteAreaToPlane(ViewOf(pixels), **buffer, {.transpose = transposes}, updates_progress);
  });
}

int16_t ForEachBufferTile(const CountedBlockRef* buffer, const VRect& rect, TileProcedure procedure, void* reference,
                          bool writes) {
  return AsCode([&] {
    if (IsEmptyBuffer(buffer)) return;
    TileIterator tiles(rect, *buffer);
    for (VRect tile; tiles.Next(tile);) {
      CVMDirtyPtr piece(**buffer, tile);
      const int16_t code = procedure(&tile, piece.GetMemory(), piece.GetRowBytes(), reference);
      // Comes before the check of the code, so a tile whose procedure reports a failure is written
      // back too, like the tiles before it.
      if (writes) piece.WriteBack();
      CheckOSError(code);
    }
  });
}

int16_t GaussianBlurBuffer(const PlaneReference& source, const CountedBlockRef& destination,
                           const CountedBlockRef& mask, const VRect& area, BlurRadius radius) {
  return AsCode([&] { GaussianBlurPlane(source, destination, area, radius, mask); });
}

int16_t HighPassBuffer(const PlaneReference& source, const CountedBlockRef& destination, const CountedBlockRef& mask,
                       const VRect& area, BlurRadius radius) {
  return AsCode([&] { HighPassPlane(source, destination, area, radius, mask); });
}

int16_t UnsharpMaskBuffer(const PlaneReference& source, const CountedBlockRef& destination, const CountedBlockRef& mask,
                          const VRect& area, BlurRadius radius, uint16_t amount, uint16_t threshold) {
  return AsCode([&] { UnsharpMaskPlane(source, destination, area, radius, mask, amount, threshold); });
}

int16_t ResampleBuffer(const CountedBlockRef& source, const CountedBlockRef& destination, const VRect& source_rect,
                       const VRect& destination_rect, const FloatRect& mapped, Interpolation interpolation) {
  return AsCode([&] {
    if (!source || !destination) return;
    const ScaleRects rects{source_rect, destination_rect, mapped};
    // Scaling finishes before the copy begins, so if it throws, `WriteTo` has not yet touched the
    // destination.
    WriteTo(*destination, ScalePlaneRect({PlaneToChannel(*source)}, rects, interpolation, std::nullopt));
  });
}

int16_t TransformBuffer(const CountedBlockRef& source, const CountedBlockRef& destination, int32_t angle,
                        Interpolation interpolation, AreaEdge background) {
  return AsCode([&] {
    if (!source || !destination) return;
    // A negative value selects the default `Background`. The cast keeps only the low eight bits of
    // the others, so levels belong in 0 to 255.
    const Background edges = background < 0 ? Background{} : uint8_t(background);
    WriteTo(*destination,
            RotatePlane({PlaneToChannel(*source)}, GetPlaneBounds(*destination), angle, interpolation, edges));
  });
}

SuiteTable Table() {
  // Thirteen procedures are listed for 15 slots, so slots 13 and 14 are value-initialised.
  // `HighLevelNoOp` holds slot 5, which keeps `GaussianBlurBuffer` at 6.
  static const std::array<SuiteProcedure, 15> table{
      AsSuiteProcedure(&IsEmptyBuffer),       AsSuiteProcedure(&GetBufferBounds),
      AsSuiteProcedure(&WritePixelsToBuffer), AsSuiteProcedure(&ReadPixelsFromBuffer),
      AsSuiteProcedure(&ForEachBufferTile),   AsSuiteProcedure(&HighLevelNoOp),
      AsSuiteProcedure(&GaussianBlurBuffer),  AsSuiteProcedure(&HighPassBuffer),
      AsSuiteProcedure(&UnsharpMaskBuffer),   AsSuiteProcedure(&GetBlurReach),
      AsSuiteProcedure(&ResampleBuffer),      AsSuiteProcedure(&TransformBuffer),
      AsSuiteProcedure(&GetBufferGeometry)};
  return table;
}

}  // namespace HighLevelSuite
