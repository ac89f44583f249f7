#pragma once

#include "foundation/streams/mem_block.h"
#include "imaging/pixels/scaling/resample_channel.h"

class SReadStream;

// How a document is scaled when it is exported in another size. Documents keep it in a record; those without one begin
// with what the user chose last.
inline constexpr char kInterpolationPreference[] = "InterpolationMethod";
inline constexpr ResampleMethod kUsualInterpolationMethod = ResampleMethod::kBicubic;
ResampleMethod GetPreferredInterpolationMethod();

MemBlockRef MakeInterpolationRecord(ResampleMethod method);
ResampleMethod ReadInterpolationRecord(SReadStream& stream);
