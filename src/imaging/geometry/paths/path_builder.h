#pragma once

#include <span>
#include <vector>

#include "imaging/geometry/paths/vector_path.h"

// Draws a path point by point, in (x, y). No step throws: after the first that fails all others do nothing, and only
// `MakePath` reports it.
class VDPathBuilder {
 public:
  explicit VDPathBuilder(bool keep_components = false) : keep_components_(keep_components) {}

  // For the component that is being drawn, and those after it.
  void SetNonZeroWinding(bool non_zero_winding) { non_zero_winding_ = non_zero_winding; }
  void SetOperation(PathOperation operation) { operation_ = operation; }
  void SetInitialFill(bool initial_fill) { initial_fill_ = initial_fill; }

  void Begin();  // another path; it starts with the components so far if they are to be kept
  void MoveTo(double x, double y);
  void LineTo(double x, double y) { CurveTo(current_.h, current_.v, x, y, x, y, false); }
  void CurveTo(double x1, double y1, double x2, double y2, double x3, double y3, bool smooth);
  void ClosePath();
  void FinishSubPath();
  void FinishComponent();
  VDPathRef MakePath();

  FloatPoint GetCurrentPoint() const { return current_; }
  bool HasKnots() const { return !knots_.empty(); }
  bool HasFailed() const { return has_failed_; }

 private:
  template <class Step>
  void Attempt(Step step);

  bool keep_components_;
  bool initial_fill_ = false;
  FloatPoint current_;
  std::vector<VDPathKnot> knots_;
  std::vector<VDSubPath> subpaths_;
  std::vector<VDPathComponent> components_;
  bool closed_ = false;
  bool non_zero_winding_ = false;
  PathOperation operation_ = PathOperation::kXor;
  bool has_failed_ = false;
};

VDPathRef MakePolygonPath(std::span<const FloatPoint> points);  // at least one
