// Draws lines and curves one pixel wide into a mask. `runs` is scratch memory of one word more than the mask's longer
// side has pixels; it must be zero, and is left so.
#pragma once

#include <cstdint>
#include <span>

#include "imaging/geometry/cell_walk.h"
#include "imaging/geometry/paths/bezier.h"
#include "imaging/geometry/paths/path_mask.h"

// A walk between two cells with one pixel in each column (or row) but the last. The runs may get reversed.
void DrawRowRuns(PathMask& mask, const LineSegment& cells, int32_t* runs);
void DrawColumnRuns(PathMask& mask, const LineSegment& cells, int32_t* runs);

// Sets the pixel of a point that is nearer to its centre than to its corners.
void PlotPointDiamond(const VRect& clip, PathMask& mask, VPoint subpixel_point);

// Lines from each point to the next. Paths' points go through the mask's mapping; `map` says whether these are such.
void FramePolygon(PathMask& mask, const VRect& clip, std::span<const VPoint> subpixel_points, bool map, int32_t* runs);
void FramePolygonFloat(PathMask& mask, const VRect& clip, std::span<const FloatPoint> points, int32_t* runs);
void FrameCubic(PathMask& mask, const VRect& clip, const Cubic& curve, int32_t* runs);
