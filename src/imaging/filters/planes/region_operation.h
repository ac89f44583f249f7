// Fills, repairs and diffusions that work on a plane piece by piece in a finer number range, each piece with a margin.
// A fill sees the pieces before it, so that they run in their order on the calling thread; the coherence diffusion sees
// the plane as it was, and takes all cores. They report to the current progress scope; a cancel leaves the pieces that
// were done.
#pragma once

#include <cstdint>

#include "imaging/filters/planes/kernel_runner.h"
#include "imaging/filters/planes/region_record.h"

// All but the target may be null.
struct RegionPlanes {
  CountedBlockRef target;
  CountedBlockRef mask{};         // the pixels that change
  CountedBlockRef second_mask{};  // the pixels that may serve as data
  // With a source, what is relaxed is the target's difference from it, and the source so corrected is blended over the
  // backdrop, or else over the target. The seamless fill takes only its texture, at four times the contrast.
  CountedBlockRef source{};
  CountedBlockRef backdrop{};
};

// `level` says how often the picture has been halved. A margin below what the method reads is an assertion failure, and
// so is a blend with a record that has limits.
void RunRegionOperation(const RegionPlanes& planes, const VRect& area, const RegionOperationRecord& record,
                        int16_t level, int32_t repetitions);

// The kind must be `kFloatSmoothing`.
void RunFloatSmoothingOperation(const CountedBlockRef& plane, const VRect& area, const RegionOperationRecord& record,
                                FilterSuite::KernelKind kind, int16_t n);

// Smears along the edges. The kind must be `kAnisotropicDiffuse`; the mask may be null.
void ApplyAnisotropicDiffuse(const CountedBlockRef& source, const CountedBlockRef& destination, const VRect& area,
                             FilterSuite::KernelKind kind, const CountedBlockRef& mask);
