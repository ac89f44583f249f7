#include "imaging/filters/kernels/blurs/box_passes.h"

#include <algorithm>
#include <functional>
#include <numeric>
#include <type_traits>
#include <vector>

namespace FilterSuite {
namespace {

template <class Sample>
class Mean {
 public:
  static constexpr bool kIsFloat = std::is_same_v<Sample, float>;
  using Sum = std::conditional_t<kIsFloat, float, int64_t>;

  explicit Mean(int64_t count) : bias_(double(count / 2) + 0.5), inverse_(1.0 / double(count)) {}

  // Half a unit more keeps the product clear of whole numbers, so that cutting it is the exact division.
  template <class Value>
  Sample operator()(Value sum) const {
    if constexpr (kIsFloat)
      return sum * float(inverse_);
    else
      return Sample(int32_t((double(sum) + bias_) * inverse_));
  }

 private:
  double bias_;
  double inverse_;
};

template <class Value, class Sample>
void AverageRuns(const Value* __restrict values, Sample* __restrict means, int32_t count, int32_t length,
                 Mean<Sample> mean) {
  using Sum = typename Mean<Sample>::Sum;
  Sum sum = std::accumulate(values, values + length, Sum{0});
  for (ptrdiff_t x = 0; x < count - 1; ++x) {
    means[x] = mean(sum);
    sum += Sum(values[x + length]) - Sum(values[x]);
  }
  means[count - 1] = mean(sum);
}

// A window that moves down its input as the rows of that arrive, with a sum for each column.
template <class Sample>
class MovingBox {
 public:
  MovingBox(VPoint window, int32_t input_columns)
      : window_(window),
        columns_(input_columns),
        mean_(int64_t{window.v} * window.h),
        sums_(size_t(input_columns), 0) {}

  // Row y of the input is row y % `period` of the plane. False while the window isn't full yet.
  bool TakeRow(PlaneRows<const Sample> input, int32_t period) {
    const Sample* __restrict entering = input.Row(taken_ % period);
    ColumnSum* __restrict sums = sums_.data();
    const ptrdiff_t columns = columns_;
    if (window_.v == 1) {
      std::copy_n(entering, columns, sums);
    } else if (taken_ < window_.v) {
      for (ptrdiff_t x = 0; x < columns; ++x) sums[x] += entering[x];
    } else {
      const Sample* __restrict leaving = input.Row((taken_ - window_.v) % period);
      for (ptrdiff_t x = 0; x < columns; ++x) sums[x] += ColumnSum(entering[x] - leaving[x]);
    }
    return ++taken_ >= window_.v;
  }

  // Writes into the row where the window begins, of a plane that repeats in the same way.
  void WriteMeans(PlaneRows<Sample> output, int32_t period) const {
    Sample* means = output.Row((taken_ - window_.v) % period);
    if (window_.h == 1) {
      std::ranges::transform(sums_, means, mean_);
    } else {
      AverageRuns(sums_.data(), means, columns_ - window_.h + 1, window_.h, mean_);
    }
  }

 private:
  using ColumnSum = std::conditional_t<std::is_same_v<Sample, float>, float, uint32_t>;

  VPoint window_;
  int32_t columns_;
  Mean<Sample> mean_;
  std::vector<ColumnSum> sums_;
  int32_t taken_ = 0;
};

// The means under each of the windows, of what the one before has made; all begin at the pixel. A row goes through all
// boxes as soon as it can, so that between two of them only the rows under the second are kept.
template <class Sample>
void RunBoxes(KernelArea<Sample> area, const std::vector<VPoint>& windows) {
  if (area.IsEmpty() || windows.empty()) return CopyArea(area);
  VPoint size{area.rows, area.columns};
  for (const VPoint window : windows) size = size + window - VPoint{1, 1};
  const int32_t source_rows = size.v;

  std::vector<MovingBox<Sample>> boxes;
  std::vector<ScratchPlane<Sample>> rings;  // behind each box but the last
  const auto period = [&](size_t box) { return box == 0 ? source_rows : windows[box].v + 1; };
  for (size_t i = 0; i < windows.size(); ++i) {
    boxes.emplace_back(windows[i], size.h);
    if (i > 0) rings.emplace_back(period(i), size.h);
    size.h -= windows[i].h - 1;
  }
  for (int32_t y = 0; y < source_rows; ++y) {
    for (size_t i = 0; boxes[i].TakeRow(i == 0 ? area.source : rings[i - 1].Source(), period(i)); ++i) {
      if (i == rings.size()) {
        boxes[i].WriteMeans(area.destination, area.rows);
        break;
      }
      boxes[i].WriteMeans(rings[i].Rows(), period(i + 1));
    }
  }
}

// Boxes around the pixel. `along` is 1 in the directions in which they extend.
template <class Sample>
void RunSequence(KernelArea<Sample> area, const std::vector<int32_t>& radii, VPoint along) {
  std::vector<VPoint> windows;
  for (const int32_t radius : radii) {
    windows.push_back({2 * radius * along.v + 1, 2 * radius * along.h + 1});
    area.source = Moved(area.source, -radius * along.v, -radius * along.h);
  }
  RunBoxes(area, windows);
}

}  // namespace

template <class Sample>
void BoxBlurKernel(KernelArea<Sample> area, int32_t radius) {
  RunSequence(area, {radius}, {1, 1});
}

template <class Sample>
void HorizontalBoxPass(KernelArea<Sample> area, int32_t length) {
  RunBoxes(area, {VPoint{1, length}});
}

template <class Sample>
void VerticalBoxPass(KernelArea<Sample> area, int32_t length) {
  RunBoxes(area, {VPoint{length, 1}});
}

// A box of radius k adds k (k + 1) / 3 to the variance.
int32_t MakeBoxPasses(FilterContext& context, int32_t radius, bool three_passes) {
  constexpr size_t kMaxPasses = 15, kExactPasses = 7;
  constexpr int32_t kMaxRadius = 127;
  const int64_t deviation = std::max(radius, 0);
  int64_t budget = deviation * (deviation * 3 >> 16) >> 16;
  std::vector<int32_t>& radii = context.box_radii;
  radii.clear();
  for (int planned = three_passes ? 3 : 5; budget > 0 && radii.size() < kMaxPasses; --planned) {
    const int64_t share = budget / std::max(planned, 1);
    auto k = int32_t(std::min<int64_t>((IntegerSquareRoot(4 * share + 1) - 1) / 2, kMaxRadius));
    if (radii.size() >= kExactPasses && k >= 1 && k < kMaxRadius && 2 * (budget - k * (k + 1)) >= k) ++k;
    if (k == 0 && planned < 2) break;
    if (k > 0) radii.push_back(k);
    budget -= k * (k + 1);
  }
  std::ranges::sort(radii, std::greater());
  return std::accumulate(radii.begin(), radii.end(), 0);
}

int32_t SetSingleBoxPass(FilterContext& context, int32_t radius) {
  context.box_radii = {radius};
  return radius;
}

template <class Sample>
void BoxSequenceKernel(KernelArea<Sample> area, const FilterContext& context) {
  RunSequence(area, context.box_radii, {1, 1});
}

template <class Sample>
void HorizontalBoxSequence(KernelArea<Sample> area, const FilterContext& context) {
  RunSequence(area, context.box_radii, {0, 1});
}

template <class Sample>
void VerticalBoxSequence(KernelArea<Sample> area, const FilterContext& context) {
  RunSequence(area, context.box_radii, {1, 0});
}

template <class Sample>
void HorizontalRunKernel(KernelArea<Sample> area, const FilterContext& context) {
  const int32_t distance = std::abs(context.motion.h);
  area.source = Moved(area.source, 0, -(distance / 2));
  HorizontalBoxPass(area, distance + 1);
}

template <class Sample>
void VerticalRunKernel(KernelArea<Sample> area, const FilterContext& context) {
  const int32_t distance = std::abs(context.motion.v);
  area.source = Moved(area.source, -(distance / 2), 0);
  VerticalBoxPass(area, distance + 1);
}

INSTANTIATE_FOR_ALL_DEPTHS(BoxBlurKernel);
INSTANTIATE_FOR_ALL_DEPTHS(HorizontalBoxPass);
INSTANTIATE_FOR_ALL_DEPTHS(VerticalBoxPass);
INSTANTIATE_FOR_ALL_DEPTHS(BoxSequenceKernel);
INSTANTIATE_FOR_ALL_DEPTHS(HorizontalBoxSequence);
INSTANTIATE_FOR_ALL_DEPTHS(VerticalBoxSequence);
INSTANTIATE_FOR_ALL_DEPTHS(HorizontalRunKernel);
INSTANTIATE_FOR_ALL_DEPTHS(VerticalRunKernel);

}  // namespace FilterSuite
