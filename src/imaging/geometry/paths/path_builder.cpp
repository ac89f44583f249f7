/*
 * Collects knots into subpaths, subpaths into components and components into a path. Starting or
 * closing an outline finishes the level below first, and the first failure is kept until MakePath
 * reports it.
 */
#include "imaging/geometry/paths/path_builder.h"

#include <utility>

#include "foundation/exceptions.h"

using NanoTrellis::Require;

template <class Step>
void VDPathBuilder::Attempt(Step step) {
  if (has_failed_) return;
  try {
    step();
  } catch (...) {
    has_failed_ = true;
  }
}

void VDPathBuilder::Begin() {
  FinishComponent();
  if (!keep_components_) components_.clear();
}

void VDPathBuilder::MoveTo(double x, double y) {
  FinishSubPath();
  Attempt([&] {
    current_ = {.v = y, .h = x};
    knots_.push_back(VDPathKnot::At(current_));
  });
}

void VDPathBuilder::CurveTo(double x1, double y1, double x2, double y2, double x3, double y3, bool smooth) {
  Attempt([&] {
    Require(HasKnots());
    knots_.back().out = {.v = y1, .h = x1};
    const FloatPoint in{.v = y2, .h = x2};
    current_ = {.v = y3, .h = x3};
    // The handle behind the knot mirrors the one before it, `in` at 7 and the anchor at 10 giving
    // 13, until the next curve replaces it.
    knots_.push_back({in, current_, current_ * 2 - in});
    knots_.back().SetLinked(smooth);
  });
}

void VDPathBuilder::ClosePath() {
  Attempt([&] {
    Require(HasKnots());
    closed_ = true;
    VDPathKnot &first = knots_.front(), &last = knots_.back();
    // A last knot on top of the first hands over its incoming handle and goes, so a square drawn
    // back to its start keeps four knots.
    if (knots_.size() > 1 && last.anchor == first.anchor) {
      first.in = last.in;
      first.SetLinked(last.IsLinked());
      knots_.pop_back();
    } else {
      last.out = last.anchor;  // a straight line closes it
    }
    FinishSubPath();
  });
}

void VDPathBuilder::FinishSubPath() {
  if (!HasKnots()) return;
  Attempt([&] { subpaths_.emplace_back(std::move(knots_), closed_); });
  // After a failure too, so that unfinished knots don't leak into the next subpath.
  knots_.clear();
  closed_ = false;
}

void VDPathBuilder::FinishComponent() {
  FinishSubPath();
  if (subpaths_.empty()) return;
  // Winding and operation are read only here, so a setter called before this point affects the
  // whole component.
  Attempt([&] { components_.emplace_back(std::move(subpaths_), non_zero_winding_, operation_); });
  subpaths_.clear();
}

VDPathRef VDPathBuilder::MakePath() {
  FinishComponent();
  Require(!has_failed_);
  return MakeVDPath({}, initial_fill_, components_);
}

VDPathRef MakePolygonPath(std::span<const FloatPoint> points) {
  Require(!points.empty());
  VDPathBuilder builder;
  builder.MoveTo(points[0].h, points[0].v);
  for (const FloatPoint point : points) {
    // Skips repeated points, among them the first, which MoveTo has already placed.
    if (point != builder.GetCurrentPoint()) builder.LineTo(point.h, point.v);
  }
  builder.ClosePath();
  return builder.MakePath();
}
