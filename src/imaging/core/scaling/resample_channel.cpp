/*
 * Resizes channels with fixed-point weights, or by picking nearest pixels. ResampleChannel gets an
 * AxisTaps for each direction, which names the first source sample and a run of weights for each
 * target pixel, and applies the two in separate passes through ScaleWidth and ScaleHeight. A pass
 * computes its target in bands and reads for each band the range of samples that its taps reach.
 * ResampleImage does this for the channels of an image.
 */
#include "imaging/core/scaling/resample_channel.h"

#include <algorithm>
#include <cstring>

#include "framework/core/progress_scope.h"
#include "imaging/core/pixels/channel_bands.h"
#include "imaging/core/scaling/axis_taps.h"
#include "imaging/suites/sample_math.h"

using Tamarind::Channel;
using Tamarind::EdgeMode;

namespace {

// Starting each sum at half a unit makes the later shift round to nearest: 99.5 times kWeightOne
// becomes 100.
constexpr int32_t kHalf = AxisTaps::kWeightOne / 2;

// Weights are signed, so a sum can leave the range of a byte and is clamped.
uint8_t FromSum(int32_t sum) { return Clamp8(sum >> AxisTaps::kWeightBits); }

// `row` begins with the source sample `start`. A known count lets the compiler unroll the inner loop.
template <int kCount>
void ScaleRow(const uint8_t* row, int32_t start, const AxisTaps& taps, uint8_t* result) {
  // A kCount of 0 stands for a count known only at run time.
  const int count = kCount != 0 ? kCount : taps.count;
  const int16_t* weights = taps.weights.data();
  for (const int32_t first : taps.first) {
    const uint8_t* samples = row + (first - start);
    int32_t sum = kHalf;
    for (int k = 0; k < count; ++k) sum += samples[k] * weights[k];
    *result++ = FromSum(sum);
    // Weights lie packed, `count` for each target pixel, in the order of taps.first.
    weights += count;
  }
}

// Mixes rows of `width` samples, one for each weight, into one; `sums` is working memory.
void MixRows(const uint8_t* rows, size_t width, std::span<const int16_t> weights, int32_t* sums, uint8_t* result) {
  // Adds up whole rows instead of going down each column, so memory is read in order; rows of
  // weight 0 are passed over.
  std::fill_n(sums, width, kHalf);
  for (const int32_t weight : weights) {
    if (weight != 0) {
      for (size_t x = 0; x < width; ++x) sums[x] += rows[x] * weight;
    }
    rows += width;
  }
  for (size_t x = 0; x < width; ++x) result[x] = FromSum(sums[x]);
}

// Reads a rectangle, edges repeated, and answers its value when all of it is known to have one.
std::optional<uint8_t> ReadRepeated(const Channel& source, const GRect& rect, std::vector<uint8_t>& pixels) {
  pixels.resize(size_t(rect.Area()));
  return source.ReadPixels(rect, pixels.data(), rect.Width(), 1, EdgeMode::kRepeat);
}

Channel ScaleWidth(const Channel& source, const AxisTaps& taps, const GRect& bounds, LProgressScope* progress) {
  const auto [lowest, highest] = std::minmax_element(taps.first.begin(), taps.first.end());
  // The range that all taps together need. With first samples from -1 to 97 and four taps it is -1
  // to 101; what lies outside the source repeats its edge.
  const int32_t start = *lowest, end = *highest + taps.count;
  const auto scale_row = taps.count == 2 ? ScaleRow<2> : taps.count == 4 ? ScaleRow<4> : ScaleRow<0>;
  const auto scale_band = [&](const GRect& band, uint8_t* result) {
    std::vector<uint8_t> pixels;
    // A band of one value scales to that value, provided that the weights of each pixel add up to
    // kWeightOne. `pixels` isn't looked at then.
    if (const auto value = ReadRepeated(source, {start, band.top, end, band.bottom}, pixels)) {
      std::memset(result, *value, size_t(band.Area()));
      return;
    }
    const uint8_t* row = pixels.data();
    for (int32_t y = band.top; y < band.bottom; ++y, row += end - start, result += band.Width()) {
      scale_row(row, start, taps, result);
    }
  };
  return Tamarind::MakeChannelInBands(bounds, scale_band, progress);
}

Channel ScaleHeight(const Channel& source, const AxisTaps& taps, const GRect& bounds, LProgressScope* progress) {
  const size_t width = size_t(bounds.Width());
  const auto scale_band = [&](const GRect& band, uint8_t* result) {
    const size_t row_begin = size_t(band.top - bounds.top), row_end = size_t(band.bottom - bounds.top);
    // taps.first is indexed from the top of `bounds`. Only this band's entries are searched, so
    // the band reads no source rows that just other bands need.
    const auto [lowest, highest] =
        std::minmax_element(taps.first.begin() + ptrdiff_t(row_begin), taps.first.begin() + ptrdiff_t(row_end));
    const int32_t start = *lowest;
    std::vector<uint8_t> pixels;
    if (const auto value = ReadRepeated(source, {band.left, start, band.right, *highest + taps.count}, pixels)) {
      std::memset(result, *value, size_t(band.Area()));
      return;
    }
    std::vector<int32_t> sums(width);
    for (size_t row = row_begin; row < row_end; ++row, result += width) {
      MixRows(&pixels[size_t(taps.first[row] - start) * width], width, taps.GetWeights(row), sums.data(), result);
    }
  };
  return Tamarind::MakeChannelInBands(bounds, scale_band, progress);
}

Channel TakeNearest(const Channel& source, const GRect& bounds, LProgressScope* progress) {
  const GRect& from = source.GetBounds();
  const auto take_band = [&](const GRect& band, uint8_t* result) {
    std::vector<uint8_t> row(size_t(from.Width()));
    // No source row has this number, so each band reads its first row itself and never copies from
    // before its own memory.
    int32_t row_before = from.top - 1;
    for (int32_t y = band.top; y < band.bottom; ++y, result += band.Width()) {
      // Going from 10 rows to 25, target row 7 shows source row 70 / 25 = 2. The product is taken
      // in 64 bits so that large sizes don't overflow.
      const int32_t source_y = from.top + int32_t((int64_t{y} - bounds.top) * from.Height() / bounds.Height());
      if (source_y == row_before) {
        std::memcpy(result, result - band.Width(), size_t(band.Width()));
        continue;
      }
      source.ReadPixels({from.left, source_y, from.right, source_y + 1}, row.data(), from.Width());
      for (int32_t x = 0; x < band.Width(); ++x) result[x] = row[size_t(int64_t{x} * from.Width() / band.Width())];
      row_before = source_y;
    }
  };
  return Tamarind::MakeChannelInBands(bounds, take_band, progress);
}

}  // namespace

Channel ResampleChannel(const Channel& source, const GRect& source_rect, const GRect& destination_rect,
                        ResampleMethod method, LProgressScope* progress) {
  // Returns before anything is divided by the target's size.
  if (destination_rect.IsEmpty()) return Channel();
  if (method == ResampleMethod::kNearest) return TakeNearest(source, destination_rect, progress);

  const bool bicubic = method != ResampleMethod::kBilinear;
  const AxisTaps across = MakeAxisTaps(source_rect.left, source_rect.right, destination_rect.Width(), bicubic);
  const AxisTaps down = MakeAxisTaps(source_rect.top, source_rect.bottom, destination_rect.Height(), bicubic);
  LProgressScope first_half(progress, 0.5);
  // The direction that leaves fewer pixels for the second pass comes first.
  const GRect narrow{destination_rect.left, source_rect.top, destination_rect.right, source_rect.bottom};
  // Both intermediate rectangles keep source coordinates in the direction still to be scaled, so
  // the taps made for it fit in either order.
  const GRect low{source_rect.left, destination_rect.top, source_rect.right, destination_rect.bottom};
  if (narrow.Area() <= low.Area()) {
    const Channel scaled = ScaleWidth(source, across, narrow, &first_half);
    LProgressScope second_half(progress, 1);
    return ScaleHeight(scaled, down, destination_rect, &second_half);
  }
  const Channel scaled = ScaleHeight(source, down, low, &first_half);
  LProgressScope second_half(progress, 1);
  return ScaleWidth(scaled, across, destination_rect, &second_half);
}

void ResampleImage(Tamarind::ImageTileArray& image, const GRect& source_rect, const GRect& destination_rect,
                   ResampleMethod method, LProgressScope* progress) {
  // The image is assigned only after ProcessChannels has returned, so an exception on the way
  // skips the assignment.
  Tamarind::ImageTileArray result = image;
  result.ProcessChannels(
      [&](Channel& channel, uint8_t, LProgressScope& step) {
        channel = ResampleChannel(channel, source_rect, destination_rect, method, &step);
      },
      progress);
  image = result;
}
