#pragma once

#include "imaging/core/pixels/channel.h"
#include "imaging/geometry/rect_mapping.h"
#include "imaging/geometry/resample_kernel.h"

// Scales a channel with the editor's own kernels; the result covers every pixel that the mapping touches. Beyond its
// edges the channel goes on as it ends. Neither the channel nor the result may be empty.
Tamarind::Channel ScalePlane(const Tamarind::Channel& source, const RectMapping& mapping, Interpolation interpolation,
                             LProgressScope* progress = nullptr);
