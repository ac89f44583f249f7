#pragma once

#include <cstdint>

#include "imaging/suites/vertical_rect.h"

// Places in pixel maps, which are small. `MemorySuite::CRect` is another type.
using CPoint = VerticalPoint<int16_t>;
using CRect = VerticalRect<int16_t>;
