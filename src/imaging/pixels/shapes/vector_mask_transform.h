#pragma once

#include "imaging/geometry/paths/vector_path.h"
#include "imaging/pixels/scaling/transform_handles.h"

// Lets a layer's vector mask, if it has one, follow its pixels. In a perspective the curves are fitted anew.
void TransformVectorMask(VDPathRef& mask, const Tamarind::PixelTransform& transform);
