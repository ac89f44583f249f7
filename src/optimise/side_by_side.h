#pragma once

#include <cstdint>
#include <functional>

class LProgressScope;

// ParallelFor for pieces that take long. Each reports to a scope of its own, while the calling thread tells `progress`
// (may be null) how far all of them are; a cancel there ends every piece at its next report. A single piece runs on the
// calling thread, and so has all cores for itself.
void RunSideBySide(int64_t count, const std::function<void(int64_t piece, LProgressScope& progress)>& work,
                   LProgressScope* progress);
