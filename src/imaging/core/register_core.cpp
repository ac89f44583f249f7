/*
 * Passes the call on to RegisterAnimation, the only registration made here.
 */
#include "imaging/core/register_core.h"

#include "imaging/core/animation/animation.h"

void RegisterImagingCore() { Tamarind::RegisterAnimation(); }
