/*
 * Builds simple outlines from corner or curve knots, wraps them into a filled path and renders
 * shapes into byte masks for the path tests. Points are given vertical first.
 */
#pragma once

#include <cmath>
#include <numbers>
#include <string>
#include <vector>

#include "foundation/exceptions.h"
#include "imaging/geometry/paths/vector_path.h"

inline VDSubPath PolygonOutline(const std::vector<FloatPoint>& corners, bool closed = true) {
  std::vector<VDPathKnot> knots;
  for (const FloatPoint corner : corners) knots.push_back(VDPathKnot::At(corner));
  return {knots, closed};
}

inline VDSubPath SquareOutline(double top, double left, double side) {
  // The corners run clockwise from the top left, with v pointing down.
  return PolygonOutline({{top, left}, {top, left + side}, {top + side, left + side}, {top + side, left}});
}

inline VDSubPath CircleOutline(FloatPoint center, double radius) {
  std::vector<VDPathKnot> knots;
  for (const FloatPoint ray : {FloatPoint{0, 1}, {1, 0}, {0, -1}, {-1, 0}}) {
    // The handles stand at right angles to the radius, towards the next knot; 0.5523 of the radius
    // makes four curves come close to a circle.
    const FloatPoint anchor = center + ray * radius, tangent = FloatPoint{ray.h, -ray.v} * (0.5523 * radius);
    knots.push_back({anchor - tangent, anchor, anchor + tangent});
  }
  return {knots, true};
}

inline VDSubPath StarOutline(FloatPoint center, double radius) {
  std::vector<FloatPoint> tips;
  for (int i = 0; i < 5; ++i) {
    // Steps of 144 degrees skip a tip each time, so the outline crosses itself and goes round its
    // centre twice: the winding rule decides whether the middle is filled.
    const double angle = 0.2 + i * 0.8 * std::numbers::pi;
    tips.push_back(center + FloatPoint{std::sin(angle), std::cos(angle)} * radius);
  }
  return PolygonOutline(tips);
}

inline VDPath FilledPath(const std::vector<VDSubPath>& outlines, bool non_zero_winding = false) {
  return VDPath({{outlines, non_zero_winding, PathOperation::kUnion}});
}

inline std::vector<uint8_t> RenderMask(const VDShape& shape, const VRect& area, bool antialias = true) {
  // Starting from 77 instead of 0 shows up pixels that the renderer leaves unwritten.
  std::vector<uint8_t> mask(size_t(area.Area()), 77);
  RenderShapeIntoBuffer(shape, mask.data(), area, area.Width(), kIdentityMapping, antialias);
  return mask;
}

// The message with which `action` fails; empty when it doesn't.
template <class Action>
std::string FailureOf(Action action) {
  try {
    action();
  } catch (const NanoTrellis::StringException& failure) {
    return failure.GetMessageKey().GetDefaultText().UTF8();
  }
  return {};
}
