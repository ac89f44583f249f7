// Lets a part of a plane go on outwards as it ends. Progress goes to the current scope.
#pragma once

#include "imaging/pixels/planes/pixel_plane.h"

// Every pixel of `band` takes the value of the nearest one in `inner`: rows are repeated above and below it, columns
// beside it. An empty `inner` changes nothing.
void ExtendOutward(PixelPlane& plane, const VRect& inner, const VRect& band);

// All of `outer` around `inner`.
void ExtendBorders(PixelPlane& plane, const VRect& inner, const VRect& outer);

// One side, without the two lines at its ends, which belong to the corners.
enum class Side { kAbove, kLeft, kBelow, kRight };
void ExtendSide(PixelPlane& plane, const VRect& inner, const VRect& outer, Side side);
