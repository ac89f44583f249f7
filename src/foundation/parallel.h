#pragma once

#include <cstdint>
#include <functional>

// Runs work(0) … work(count - 1), spread over the cores, and returns when all of them are done.
// Each piece must touch memory of its own, so that the result is the same however the pieces are spread.
// The first failure stops pieces that haven't begun and is passed on to the caller.
void ParallelFor(int64_t count, const std::function<void(int64_t)>& work);

// The same for work that the user may give up: the calling thread takes no piece, but calls `watch` (may be empty)
// every few milliseconds with the share of pieces that are done. When that throws, no further piece begins, and the
// failure is passed on as soon as the running ones have ended. Fewer `pixels`, in all pieces together, than are worth a
// thread are done where they are, with a call between two pieces.
using ParallelWatch = std::function<void(double done)>;
void ParallelForWatched(int64_t count, const std::function<void(int64_t)>& work, const ParallelWatch& watch,
                        int64_t pixels = INT64_MAX);
// For long pieces, now and then: throws CancelException when their loop has failed or was given up.
void EndPieceIfGivenUp();

// ParallelFor for rows of pixels, with as many threads as their number is worth. With `watch` it can be given up
// between two rows.
void ParallelRows(int64_t rows, int64_t width, const std::function<void(int64_t)>& work,
                  const ParallelWatch& watch = {});

// How many threads a call uses at the most; 0 stands for one for each core.
void SetParallelThreads(int count);
