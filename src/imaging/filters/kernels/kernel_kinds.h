// From the number of an operation to its kernel.
#pragma once

#include "imaging/filters/kernels/filter_context.h"

namespace FilterSuite {

// Null where the kind has none for this depth.
template <class Sample>
ContextKernel<Sample>* FindKernel(KernelKind kind);

}  // namespace FilterSuite
