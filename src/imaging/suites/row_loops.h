// Walks the rows of one or more planes side by side. The innermost loop is a plain run over samples, which the compiler
// vectorises; planes without gaps between their rows are walked as one run.
#pragma once

#include <cstddef>
#include <cstdint>

// Row bytes that aren't a multiple of the sample size are rounded down to one.
template <class Sample>
struct PlaneRows {
  Sample* base;
  ptrdiff_t row_bytes;

  Sample* Row(ptrdiff_t row) const { return base + row * (row_bytes >> SizeBits()); }
  bool IsRun(ptrdiff_t columns) const { return (row_bytes >> SizeBits()) == columns; }

 private:
  static constexpr int SizeBits() {
    static_assert(sizeof(Sample) == 1 || sizeof(Sample) == 2 || sizeof(Sample) == 4 || sizeof(Sample) == 8);
    return sizeof(Sample) == 1 ? 0 : sizeof(Sample) == 2 ? 1 : sizeof(Sample) == 4 ? 2 : 3;
  }
};

template <class Sample>
PlaneRows(Sample*, ptrdiff_t) -> PlaneRows<Sample>;

// Calls `work(count, samples...)` with the start of each run in every plane.
template <class Work, class... Sample>
void ForRuns(ptrdiff_t rows, ptrdiff_t columns, const Work& work, PlaneRows<Sample>... planes) {
  if (rows < 1 || columns < 1) return;
  if ((planes.IsRun(columns) && ...)) {
    work(rows * columns, planes.base...);
    return;
  }
  for (ptrdiff_t row = 0; row < rows; ++row) work(columns, planes.Row(row)...);
}

// Calls `work(sample...)` for each position; planes that it changes are taken by reference.
template <class Work, class... Sample>
void ForSamples(ptrdiff_t rows, ptrdiff_t columns, const Work& work, PlaneRows<Sample>... planes) {
  ForRuns(
      rows, columns,
      [&work](ptrdiff_t count, Sample*... samples) {
        for (ptrdiff_t i = 0; i < count; ++i) work(samples[i]...);
      },
      planes...);
}
