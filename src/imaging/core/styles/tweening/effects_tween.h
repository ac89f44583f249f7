#pragma once

#include <cstdint>

#include "imaging/core/layers/layer_fx.h"

// The effects of a frame between two others, from t = 0 to t = 1. An effect that is on in only one of them fades in or
// out as it is. One that is on in both moves its numbers, colours and curves, and keeps the choices of `from`. The
// angles and altitudes are those of the frames' global light, in degrees.
CLayerFX TweenLayerFX(const CLayerFX& from, const CLayerFX& to, double t, int32_t from_angle, int32_t to_angle,
                      int32_t from_altitude, int32_t to_altitude);
