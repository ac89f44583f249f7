/*
 * Prepares rows for compression by replacing samples with their differences from the pixel before,
 * and undoes it. For floats the bytes are first regrouped into planes by SortBytes, and the
 * differences then run over single bytes; decoding takes the two steps in the opposite order. All
 * of it works in place on rows that follow each other without gaps.
 */
#include <algorithm>

#include "imaging/suites/file/file_suite.h"

namespace FileSuite {
namespace {

// A sample's bytes lie from the lowest to the highest, a row's planes from the highest to the lowest.
template <bool kIntoPlanes>
void SortBytes(uint8_t* bytes, int32_t rows, ptrdiff_t samples, ptrdiff_t sample_bytes, uint8_t* scratch) {
  // The scratch buffer needs room for one row, since each row is sorted into it and copied back
  // before the next.
  for (ptrdiff_t row = 0; row < rows; ++row, bytes += samples * sample_bytes) {
    for (ptrdiff_t plane = 0; plane < sample_bytes; ++plane) {
      for (ptrdiff_t i = 0; i < samples; ++i) {
        // With 2 samples of 4 bytes, plane 0 of sample 1 pairs place 1 in the planes with byte 7
        // in the samples, its highest.
        const ptrdiff_t in_plane = plane * samples + i, in_sample = (i + 1) * sample_bytes - 1 - plane;
        scratch[kIntoPlanes ? in_plane : in_sample] = bytes[kIntoPlanes ? in_sample : in_plane];
      }
    }
    std::copy_n(scratch, samples * sample_bytes, bytes);
  }
}

}  // namespace

template <class Sample>
void DifferenceRows(Sample* samples, int32_t rows, int32_t columns, int32_t samples_per_pixel) {
  // Without this, two negative counts would multiply to a positive one.
  if (columns < 1 || samples_per_pixel < 1) return;
  const ptrdiff_t count = ptrdiff_t{columns} * samples_per_pixel;
  for (ptrdiff_t row = 0; row < rows; ++row, samples += count) {
    // Runs backwards so that the left neighbour still has its original value. Differences wrap:
    // the bytes 10, 5 become 10, 251. The first pixel of a row stays as it is.
    for (ptrdiff_t i = count - 1; i >= samples_per_pixel; --i)
      samples[i] = Sample(samples[i] - samples[i - samples_per_pixel]);
  }
}

template <class Sample>
void UndifferenceRows(Sample* samples, int32_t rows, int32_t columns, int32_t samples_per_pixel) {
  if (columns < 1 || samples_per_pixel < 1) return;
  const ptrdiff_t count = ptrdiff_t{columns} * samples_per_pixel;
  for (ptrdiff_t row = 0; row < rows; ++row, samples += count) {
    // Runs forwards, since each sum needs the neighbour already restored: 10 + 251 wraps back to
    // 5.
    for (ptrdiff_t i = samples_per_pixel; i < count; ++i)
      samples[i] = Sample(samples[i] + samples[i - samples_per_pixel]);
  }
}

template void DifferenceRows(uint8_t*, int32_t, int32_t, int32_t);
template void DifferenceRows(uint16_t*, int32_t, int32_t, int32_t);
template void UndifferenceRows(uint8_t*, int32_t, int32_t, int32_t);
template void UndifferenceRows(uint16_t*, int32_t, int32_t, int32_t);

void FloatPredictorEncode(uint8_t* bytes, int32_t rows, int32_t columns, int32_t samples_per_pixel,
                          int32_t bytes_per_sample, uint8_t* scratch) {
  if (std::min({columns, samples_per_pixel, bytes_per_sample}) < 1) return;
  SortBytes<true>(bytes, rows, ptrdiff_t{columns} * samples_per_pixel, bytes_per_sample, scratch);
  // The planes of a row count as one long row of bytes, so the first pixel of a plane is taken
  // from the last of the plane before. The decoder must use the same width.
  DifferenceRows(bytes, rows, columns * bytes_per_sample, samples_per_pixel);
}

void FloatPredictorDecode(uint8_t* bytes, int32_t rows, int32_t columns, int32_t samples_per_pixel,
                          int32_t bytes_per_sample, uint8_t* scratch) {
  if (std::min({columns, samples_per_pixel, bytes_per_sample}) < 1) return;
  UndifferenceRows(bytes, rows, columns * bytes_per_sample, samples_per_pixel);
  SortBytes<false>(bytes, rows, ptrdiff_t{columns} * samples_per_pixel, bytes_per_sample, scratch);
}

}  // namespace FileSuite
