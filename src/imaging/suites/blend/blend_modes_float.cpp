/*
 * Blends planes of float samples under six modes, each formula taking destination, source and
 * weight. Blend hands a formula to BlendByFormula, which walks the record; two wrappers first look
 * for cases that need no formula. The references at the end give each mode its public name.
 */
#include <cmath>

#include "imaging/suites/blend/blend_entries.h"
#include "imaging/suites/blend/blend_runs.h"

namespace BlendSuite {
namespace {

// The difference is taken in double, so that two large floats of opposite sign don't overflow.
float Normal(float d, float s, float k) { return static_cast<float>(d + k * (double{s} - d)); }
float Multiply(float d, float s, float k) { return Normal(d, s * d, k); }
float Difference(float d, float s, float k) { return Normal(d, std::abs(d - s), k); }
float Lighten(float d, float s, float k) { return s > d ? Normal(d, s, k) : d; }
float Darken(float d, float s, float k) { return s < d ? Normal(d, s, k) : d; }
float LinearDodge(float d, float s, float k) { return d + k * s; }  // floating light may exceed 1

// Where the weight is 0, not even a NaN in the source gets through.
template <auto kFormula>
void Blend(const BlendParamsF& p) {
  BlendByFormula(p, [](float d, float s, float k) { return k == 0 ? d : kFormula(d, s, k); });
}

template <auto kFormula>
void BlendUnlessBlack(const BlendParamsF& p) {
  // A constant of 0 would add nothing in LinearDodge, and Difference would give back a destination
  // of 0 or more, so no plane is walked.
  if (p.source != nullptr || p.constant != 0) Blend<kFormula>(p);
}

void BlendNormal(const BlendParamsF& p) {
  if (!CopyIfOpaque(p)) Blend<Normal>(p);
}

}  // namespace

BlendEntry<BlendParamsF>& BlendNormalF = BlendNormal;
BlendEntry<BlendParamsF>& BlendMultiplyF = Blend<Multiply>;
BlendEntry<BlendParamsF>& BlendDifferenceF = BlendUnlessBlack<Difference>;
BlendEntry<BlendParamsF>& BlendLightenF = Blend<Lighten>;
BlendEntry<BlendParamsF>& BlendDarkenF = Blend<Darken>;
BlendEntry<BlendParamsF>& BlendLinearDodgeF = BlendUnlessBlack<LinearDodge>;

}  // namespace BlendSuite
