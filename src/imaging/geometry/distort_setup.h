// Finds the passes that carry a rectangle onto a quadrilateral.
#pragma once

#include <cstdint>
#include <optional>

#include "imaging/geometry/pass_program.h"

enum class DistortMode : int32_t {
  kFree,         // an edge may run backwards, so that the picture is twisted
  kPerspective,  // any quadrilateral whose edges run forwards
  kAffine,       // parallelograms only
};

struct DistortSetup {
  PassProgram program;
  bool is_affine = false;
  bool is_twisted = false;
};

// The simplest kind of program that fits, in its cheapest orientation; nothing when there is none.
std::optional<DistortSetup> ChooseDistortPasses(const FloatRect& source, const Quad& quad, DistortMode mode);

bool IsQuadDegenerate(const Quad& quad);  // less than a pixel high or wide

// Applied in this order; angles are in degrees.
struct SkewScaleParameters {
  double scale_h = 1;
  double scale_v = 1;
  double skew_x = 0;
  double skew_y = 0;
  double rotation = 0;
  FloatPoint translation{};
};

FloatMatrix SkewScaleMatrix(const SkewScaleParameters& parameters);
void FixPointOfParameters(SkewScaleParameters& parameters, FloatPoint point);    // translates so that it stays in place
Quad QuadFromParameters(const FloatRect& rect, SkewScaleParameters parameters);  // around the rectangle's centre
