/*
 * Offers the mask, outline and span-buffer functions to callers that reach them by number in a
 * table of procedures. Small adapters bridge the differences in signature: they fetch scratch
 * memory that the caller set beforehand, fix an argument, or turn a method into a plain function.
 * `RegisterPathSuite` makes the table available under its four-character code. Before framing a
 * polygon or curve, a caller must have set the run buffer on the same thread.
 */
#include "imaging/geometry/paths/path_suite.h"

#include <algorithm>
#include <array>
#include <utility>

#include "foundation/exceptions.h"
#include "foundation/text/four_char_code.h"
#include "imaging/geometry/paths/path_outline.h"
#include "imaging/geometry/paths/span_buffer.h"
#include "imaging/suites/suite_directory.h"

namespace {

// Borrowed memory, separate for each thread. It must stay alive while framing goes on, be zero
// beforehand, and have one word more than the mask's longer side has pixels.
thread_local int32_t* run_buffer = nullptr;

// Answers the new buffer, not the one it replaces.
int32_t* SetRunBuffer(int32_t* runs) { return run_buffer = runs; }

int32_t* GetRunBuffer() {
  NanoTrellis::Require(run_buffer != nullptr);
  return run_buffer;
}

void NewPathMask(const VRect& bounds, const VRect& source, const VRect& destination, uint8_t* bits,
                 int32_t client_value, PathMask& mask) {
  mask = PathMask(bounds, RectMapping::FromRects(source, destination), bits, client_value);
}

// Leaves an empty mask behind and answers the client value given at its creation. The bits are not
// freed, as they belong to the caller; a second call answers 0.
int32_t DisposePathMask(PathMask& mask) { return std::exchange(mask, {}).GetClientValue(); }

void GetPathMaskBounds(const PathMask& mask, VRect* bounds) {
  if (bounds != nullptr) *bounds = mask.GetBounds();
}

void GetPathMaskRects(const PathMask& mask, VRect& source, VRect& destination) {
  source = mask.GetMapping().GetSourceRect();
  destination = mask.GetMapping().GetTargetRect();
}

// Rows grow as they need, whatever number of entries the caller expects.
int32_t InitSpanBuffer(SpanBuffer& buffer, const VRect& pixels, int32_t /*entries*/, const VRect& source,
                       const VRect& destination, int32_t horizontal_samples, int32_t vertical_samples) {
  buffer =
      SpanBuffer(pixels, RectMapping::FromRects(source, destination), {.v = vertical_samples, .h = horizontal_samples});
  // The answer is 0 unless the band's height is negative: heights of 40 and -3 give 0 and -3.
  return std::min(buffer.GetBand().Height(), 0);
}

void FramePolygonWithRunBuffer(PathMask& mask, const VRect& clip, std::span<const FloatPoint> points) {
  FramePolygonFloat(mask, clip, points, GetRunBuffer());
}

void FrameCubicWithRunBuffer(PathMask& mask, const VRect& clip, const Cubic& curve) {
  FrameCubic(mask, clip, curve, GetRunBuffer());
}

void ToggleUnderMask(const PathMask& mask, const VRect& rect, const PixMap& target, const CRect& target_rect) {
  InvertPixelsUnderMask(mask, rect, target, target_rect, false);
}

void InvertUnderMask(const PathMask& mask, const VRect& rect, const PixMap& target, const CRect& target_rect,
                     int16_t flag) {
  // Flags other than 1 flip just the highest bit of each colour, as `ToggleUnderMask` does.
  InvertPixelsUnderMask(mask, rect, target, target_rect, flag == 1);
}

// Makes a plain function of a method, with the buffer as its first parameter, and drops the
// method's result. The argument types are spelled out in the table, which keeps references as
// references.
template <auto kMethod, class... Arguments>
void OnSpanBuffer(SpanBuffer& buffer, Arguments... arguments) {
  (buffer.*kMethod)(arguments...);
}

}  // namespace

SuiteTable GetPathSuiteTable() {
  constexpr SuiteProcedure kShowPathMask = DoNothingProcedure;  // as the display suite's procedure for it does
  // The position is the interface: callers use the number, so an entry inserted or removed would
  // shift those behind it. Slots without work keep their place with `DoNothingProcedure`. The
  // array size does not catch a missing entry, which would leave a null at the end; one too many
  // fails to compile. Being static, the table outlives the call.
  static const std::array<SuiteProcedure, 44> kTable = {
      AsSuiteProcedure(PrepareLineSegment),  // 0
      AsSuiteProcedure(StepLineRowRuns),
      AsSuiteProcedure(StepLineColumnRuns),
      AsSuiteProcedure(ReverseRuns),
      AsSuiteProcedure(OutsetMaskBounds),
      AsSuiteProcedure(MaskBufferSizeBound),
      AsSuiteProcedure(NewPathMask),
      AsSuiteProcedure(DisposePathMask),
      AsSuiteProcedure(GetPathMaskBounds),
      AsSuiteProcedure(GetPathMaskRects),
      AsSuiteProcedure(ClearPathMaskRect),  // 10
      kShowPathMask,
      AsSuiteProcedure(AndPathMaskWithBitMap),
      AsSuiteProcedure(XorPathMasks),
      AsSuiteProcedure(OrPathMasks),
      AsSuiteProcedure(ClearPathMaskBits),
      AsSuiteProcedure(DrawRowRuns),
      AsSuiteProcedure(DrawColumnRuns),
      AsSuiteProcedure(DrawSmallHandle),
      AsSuiteProcedure(SetRunBuffer),
      AsSuiteProcedure(FramePolygonWithRunBuffer),  // 20
      AsSuiteProcedure(SpanBufferSize),
      AsSuiteProcedure(InitSpanBuffer),
      AsSuiteProcedure(&OnSpanBuffer<&SpanBuffer::AddPolygonEdgesFloat, std::span<const FloatPoint>>),
      AsSuiteProcedure(&OnSpanBuffer<&SpanBuffer::Resolve, PathOperation, bool>),
      DoNothingProcedure,
      AsSuiteProcedure(&OnSpanBuffer<&SpanBuffer::RenderCoverage, uint8_t*, const VRect&, ptrdiff_t>),
      AsSuiteProcedure(&FixedAnswer<0>),
      AsSuiteProcedure(FlattenCubic),
      AsSuiteProcedure(FrameCubicWithRunBuffer),
      AsSuiteProcedure(&OnSpanBuffer<&SpanBuffer::AddCubicEdges, const Cubic&>),  // 30
      AsSuiteProcedure(AndPathMaskPattern),
      AsSuiteProcedure(AlignMaskBoundsToWords),
      AsSuiteProcedure(MaskBufferSize),
      AsSuiteProcedure(LimitBandRows),
      DoNothingProcedure,
      AsSuiteProcedure(MapRectToMaskPixels),
      AsSuiteProcedure(ToggleUnderMask),
      AsSuiteProcedure(DrawLargeHandle),
      AsSuiteProcedure(FillSpanBufferIntoMask),
      DoNothingProcedure,  // 40
      AsSuiteProcedure(&OnSpanBuffer<&SpanBuffer::FillRows>),
      kShowPathMask,
      AsSuiteProcedure(InvertUnderMask),
  };
  return kTable;
}

// Passes the block on to entry 3, the fourth, of another suite, and does nothing if that entry is
// null. The cast must name the exact signature of that procedure, since the table does not keep
// it.
void ReleasePathScratch(void* block, int64_t size) {
  constexpr size_t kReleaseSuiteScratch = 3;
  if (const SuiteProcedure release = FindSuite(FourCC("filt"))->procedures[kReleaseSuiteScratch])
    reinterpret_cast<void (*)(void*, int64_t)>(release)(block, size);
}

// Registers the function rather than the table, which is built on the first call.
void RegisterPathSuite() { RegisterSuiteTable(FourCC("path"), GetPathSuiteTable); }
