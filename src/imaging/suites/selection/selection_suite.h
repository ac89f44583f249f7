// Makes and changes selection masks: classifies, grows and outlines them, fills regions, finds edges, draws ellipses.
// Histograms are in `selection_histograms.h`, masks made from colours in `selection_ranges.h`.
//
// Rectangles are given as in `MemorySuite`. A sample of half the scale or more is selected. Each form of arguments is
// declared once, with its procedures below it.
#pragma once

#include <array>
#include <cstddef>
#include <cstdint>

#include "imaging/suites/memory/memory_suite.h"
#include "imaging/suites/suite_table.h"

namespace SelectionSuite {

// --- Masks

enum class PlaneClass : int32_t { kEmpty = 0, kBelowHalf = 1, kMixed = 2, kSelected = 3, kFull = 4 };

template <class Sample>
using ClassifyLoop = PlaneClass(const Sample* plane, int32_t rows, int32_t columns, ptrdiff_t row_bytes);
extern ClassifyLoop<uint8_t>& ClassifyPlane8;
extern ClassifyLoop<uint16_t>& ClassifyPlane16;
extern ClassifyLoop<float>& ClassifyPlaneF;

// Grows the selection by one sample: its neighbours gain half the scale, so their old value can still be told.
template <class Sample>
using GrowLoop = void(Sample* plane, int32_t rows, int32_t columns, ptrdiff_t row_bytes);
extern GrowLoop<uint8_t>&GrowMarksVertical8, &GrowMarksHorizontal8;
extern GrowLoop<uint16_t>&GrowMarksVertical16, &GrowMarksHorizontal16;

// Takes the source, or with `invert` its complement, from the destination.
void SubtractClamped8(const uint8_t* source, uint8_t* destination, int32_t rows, int32_t columns,
                      ptrdiff_t source_row_bytes, ptrdiff_t destination_row_bytes, bool invert);

// Sets the bits of the selected samples that have an unselected neighbour and clears the others. Reads one sample
// beyond each edge. With `any_nonzero` all but 0 is selected.
void OutlineToBits8(const uint8_t* source, uint8_t* bits, int32_t rows, int32_t columns, ptrdiff_t source_row_bytes,
                    ptrdiff_t bit_row_bytes, bool any_nonzero);

// --- Regions of markers: 0 lies outside, and full scale is filled

template <class Sample>
inline constexpr Sample kFillableMarker = sizeof(Sample) == 1 ? 127 : 16320;
template <class Sample>
inline constexpr Sample kSeedMarker = sizeof(Sample) == 1 ? 254 : 32639;

// Each sample above the threshold makes a seed of one fillable marker at or beside it. True when there is a new seed.
template <class Sample>
using MarkNeighboursLoop = bool(const Sample* source, Sample* markers, int32_t rows, int32_t columns,
                                ptrdiff_t source_row_bytes, ptrdiff_t marker_row_bytes, uint8_t threshold);
extern MarkNeighboursLoop<uint8_t>& MarkNeighboursAbove8;
extern MarkNeighboursLoop<uint16_t>& MarkNeighboursAbove16;

// Makes seeds of the fillable markers whose bit is set. The step counts samples.
template <class Sample>
using MarkLineLoop = void(Sample* markers, const uint8_t* bits, int32_t count, ptrdiff_t step);
extern MarkLineLoop<uint8_t>& MarkLineFromBits8;
extern MarkLineLoop<uint16_t>& MarkLineFromBits16;

// Sets the bits of full samples unless `known` has a bit there or beside it. True when a bit is new.
template <class Sample>
using SetBitsLoop = bool(const Sample* source, const uint8_t* known, uint8_t* bits, int32_t count, ptrdiff_t step);
extern SetBitsLoop<uint8_t>& SetBitsWhereFull8;
extern SetBitsLoop<uint16_t>& SetBitsWhereFull16;

// Fills the seeds and the fillable markers that share an edge with what is filled. Without a seed it answers false and
// leaves `bounds`.
template <class Sample>
using FillRegionsLoop = bool(Sample* markers, int32_t rows, int32_t columns, ptrdiff_t row_bytes,
                             MemorySuite::CRect& bounds);
extern FillRegionsLoop<uint8_t>& FillMarkedRegions8;
extern FillRegionsLoop<uint16_t>& FillMarkedRegions16;

// --- Spreading

// The magic wand. Each sample becomes the most that reaches it from the seed along any path. What is carried never
// exceeds a sample that it passes, loses what the cost (which may be null) falls by, and ends where the plane rises by
// more than the tolerance.
template <class Sample>
using ConnectedFillLoop = void(Sample* plane, Sample* work, const Sample* cost, int32_t rows, int32_t columns,
                               int32_t seed_row, int32_t seed_column, ptrdiff_t plane_row_bytes,
                               ptrdiff_t work_row_bytes, ptrdiff_t cost_row_bytes, Sample tolerance);
extern ConnectedFillLoop<uint8_t>& ConnectedFill8;
extern ConnectedFillLoop<uint16_t>& ConnectedFill16;

// Spreads each sample forwards along its line, losing `decay` a step. Both steps are signed and in bytes.
template <class Sample>
using DecayLoop = void(Sample* plane, int32_t lines, int32_t length, ptrdiff_t line_step, ptrdiff_t step, Sample decay);
extern DecayLoop<uint8_t>& DecayMaxLines8;
extern DecayLoop<uint16_t>& DecayMaxLines16;

// Each sample takes the value of the strongest one before it on its line. A strength falls by one level a step, but
// not below one; 0 doesn't spread. Both steps are signed and in bytes.
template <class Sample>
using PropagateLoop = void(Sample* strength, Sample* value, int32_t lines, int32_t length, ptrdiff_t line_step,
                           ptrdiff_t step);
extern PropagateLoop<uint8_t>& PropagateNearest8;
extern PropagateLoop<uint16_t>& PropagateNearest16;
extern PropagateLoop<float>& PropagateNearestF;

// --- Geometry

// The steepest gradient of the planes, by the Sobel operator. Reads one sample beyond each edge.
template <class Sample, size_t kPlanes>
using EdgeLoop = void(const std::array<const Sample*, kPlanes>& planes, Sample* destination, int32_t rows,
                      int32_t columns, ptrdiff_t source_row_bytes, ptrdiff_t destination_row_bytes);
extern EdgeLoop<uint8_t, 1>& EdgeMagnitude1x8;
extern EdgeLoop<uint8_t, 3>& EdgeMagnitude3x8;
extern EdgeLoop<uint16_t, 1>& EdgeMagnitude1x16;
extern EdgeLoop<uint16_t, 3>& EdgeMagnitude3x16;

// A part of the smooth ellipse in a box of `height` by `width`; the offsets place the plane in that box.
void EllipseMask8(uint8_t* plane, int32_t rows, int32_t columns, ptrdiff_t row_bytes, int32_t height, int32_t width,
                  int32_t row_offset, int32_t column_offset);

// Enlarges by a whole factor. Rows and columns count the destination, which begins by the phases into the first block.
void ZoomPlane8(const uint8_t* source, uint8_t* destination, int32_t rows, int32_t columns, int32_t row_phase,
                int32_t column_phase, ptrdiff_t source_row_bytes, ptrdiff_t destination_row_bytes, int32_t factor);

// Clears the block of bits of each sample that is below the threshold (with `invert`: whose complement is). Rows and
// columns count the source.
void ThresholdToBitsZoomed8(const uint8_t* source, uint8_t* bits, int32_t rows, int32_t columns, int32_t bit_offset,
                            ptrdiff_t source_step, ptrdiff_t source_row_bytes, ptrdiff_t bit_row_bytes,
                            uint8_t threshold, bool invert, int32_t factor);

// Code "sele", 121 slots.
SuiteTable Table();

}  // namespace SelectionSuite
