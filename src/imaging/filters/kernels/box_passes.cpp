/*
 * Averages boxes by running sums: SumColumns keeps one sum per column and moves it down row by
 * row, and AverageRuns slides along a row of samples or of such sums. The passes use windows that
 * begin at the pixel; callers that want them centred move the source first. MakeBoxPasses or
 * SetSingleBoxPass must put the radii into the context before the sequence kernels run, and
 * RunSequence then chains the passes through at most two scratch planes.
 */
#include "imaging/filters/kernels/box_passes.h"

#include <functional>
#include <numeric>
#include <type_traits>

namespace FilterSuite {
namespace {

template <class Sample>
class Mean {
 public:
  static constexpr bool kIsFloat = std::is_same_v<Sample, float>;
  using Sum = std::conditional_t<kIsFloat, float, int64_t>;

  // For 9 pixels the bias is 4.5: a sum of 13 gives 17.5 / 9, cut to 1, and 14 gives 18.5 / 9, cut
  // to 2.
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
  // Needs a count of at least 1 and reads count + length - 1 values.
  Sum sum = std::accumulate(values, values + length, Sum{0});
  for (ptrdiff_t x = 0; x < count - 1; ++x) {
    means[x] = mean(sum);
    // Both are widened before the subtraction, because unsigned column sums would wrap when the
    // run gets darker.
    sum += Sum(values[x + length]) - Sum(values[x]);
  }
  // Stands outside the loop, since another update would read a value past the end of the input.
  means[count - 1] = mean(sum);
}

// Calls `use(row, sums)` with the sums of `length` rows from each row on, column by column.
template <class Sample, class Use>
void SumColumns(PlaneRows<const Sample> source, int32_t rows, int32_t columns, int32_t length, const Use& use) {
  using ColumnSum = std::conditional_t<std::is_same_v<Sample, float>, float, uint32_t>;
  std::vector<ColumnSum> storage(size_t(columns), 0);
  ColumnSum* __restrict sums = storage.data();
  for (int32_t y = 0; y < length; ++y) {
    const Sample* __restrict entering = source.Row(y);
    for (ptrdiff_t x = 0; x < columns; ++x) sums[x] += entering[x];
  }
  for (int32_t y = 0;; ++y) {
    use(y, sums);
    // Leaves before the row below the last window is read. With no rows at all this would never be
    // met, so callers return early for empty areas.
    if (y == rows - 1) break;
    const Sample* __restrict leaving = source.Row(y);
    const Sample* __restrict entering = source.Row(y + length);
    // A negative difference wraps in 32 bits and the addition wraps back: 30 with 20 leaving and 5
    // entering becomes 15.
    for (ptrdiff_t x = 0; x < columns; ++x) sums[x] += ColumnSum(entering[x] - leaving[x]);
  }
}

// Each pass but the last covers what the remaining ones will read. `along` is 1 in the directions of the passes.
template <class Sample, class Pass>
void RunSequence(KernelArea<Sample> area, const std::vector<int32_t>& radii, VPoint along, const Pass& pass) {
  if (area.IsEmpty() || radii.empty()) return CopyArea(area);
  int32_t reach = std::accumulate(radii.begin(), radii.end(), 0);
  // Both sizes follow `reach` as it shrinks, so they must be asked after the subtraction in the
  // loop. With radii 3, 2, 2 and 10 columns, the passes write 18, 14 and 10 columns.
  const auto rows = [&] { return area.rows + 2 * reach * along.v; };
  const auto columns = [&] { return area.columns + 2 * reach * along.h; };
  std::vector<ScratchPlane<Sample>> between;
  // Keeps the first plane where it is when the second is added, as `from` still refers to it then.
  between.reserve(2);
  PlaneRows<const Sample> from = Moved(area.source, -reach * along.v, -reach * along.h);
  for (size_t i = 0; i < radii.size(); ++i) {
    reach -= radii[i];
    const bool is_last = i + 1 == radii.size();
    if (!is_last && i < 2) between.emplace_back(rows(), columns());
    // The two planes take turns. Later passes write less than the first two, so they fit into the
    // same planes.
    const PlaneRows<Sample> to = is_last ? area.destination : between[i % 2].Rows();
    pass({from, to, rows(), columns()}, 2 * radii[i] + 1);
    from = ReadOnly(to);
  }
}

// The square begins at the pixel.
template <class Sample>
void AverageSquares(KernelArea<Sample> area, int32_t side) {
  const Mean<Sample> mean(int64_t{side} * side);
  // Sums side - 1 further columns, which the last run of each row reaches into.
  SumColumns(area.source, area.rows, area.columns + side - 1, side, [&](int32_t y, const auto* sums) {
    AverageRuns(sums, area.destination.Row(y), area.columns, side, mean);
  });
}

}  // namespace

template <class Sample>
void BoxBlurKernel(KernelArea<Sample> area, int32_t radius) {
  if (area.IsEmpty()) return;
  // Moves the window's beginning up and left by the radius, which centres it on the pixel.
  area.source = Moved(area.source, -radius, -radius);
  AverageSquares(area, 2 * radius + 1);
}

template <class Sample>
void HorizontalBoxPass(KernelArea<Sample> area, int32_t length) {
  if (area.IsEmpty()) return;
  for (int32_t y = 0; y < area.rows; ++y) {
    AverageRuns(area.source.Row(y), area.destination.Row(y), area.columns, length, Mean<Sample>(length));
  }
}

template <class Sample>
void VerticalBoxPass(KernelArea<Sample> area, int32_t length) {
  if (area.IsEmpty()) return;
  SumColumns(area.source, area.rows, area.columns, length, [&](int32_t y, const auto* sums) {
    std::transform(sums, sums + area.columns, area.destination.Row(y), Mean<Sample>(length));
  });
}

// A box of radius k adds k (k + 1) / 3 to the variance.
int32_t MakeBoxPasses(FilterContext& context, int32_t radius, bool three_passes) {
  constexpr size_t kMaxPasses = 15, kExactPasses = 7;
  constexpr int32_t kMaxRadius = 127;
  const int64_t deviation = std::max(radius, 0);
  // Three times the variance in whole units, so that a box costs k (k + 1). A deviation of 10.0
  // gives 300, which becomes the radii 8, 7, 7, 7, 7, 1, 1.
  int64_t budget = deviation * (deviation * 3 >> 16) >> 16;
  std::vector<int32_t>& radii = context.box_radii;
  radii.clear();
  for (int planned = three_passes ? 3 : 5; budget > 0 && radii.size() < kMaxPasses; --planned) {
    const int64_t share = budget / std::max(planned, 1);
    // The largest k whose k (k + 1) fits the share: 60 gives (15 - 1) / 2 = 7.
    auto k = int32_t(std::min<int64_t>((IntegerSquareRoot(4 * share + 1) - 1) / 2, kMaxRadius));
    // From the eighth box on, k may overshoot to use up the budget: 7 gives k = 2 with 1 left, so
    // k becomes 3 and the loop ends.
    if (radii.size() >= kExactPasses && k >= 1 && k < kMaxRadius && 2 * (budget - k * (k + 1)) >= k) ++k;
    // A share too small for a box isn't the end while several are planned: a budget of 3 gives
    // nothing until one is planned, and then k = 1.
    if (k == 0 && planned < 2) break;
    if (k > 0) radii.push_back(k);
    budget -= k * (k + 1);
  }
  // With the largest first, the remaining reach falls fastest and the planes between the passes
  // stay small.
  std::ranges::sort(radii, std::greater());
  return std::accumulate(radii.begin(), radii.end(), 0);
}

int32_t SetSingleBoxPass(FilterContext& context, int32_t radius) {
  context.box_radii = {radius};
  return radius;
}

template <class Sample>
void BoxSequenceKernel(KernelArea<Sample> area, const FilterContext& context) {
  RunSequence(area, context.box_radii, {1, 1}, AverageSquares<Sample>);
}

template <class Sample>
void HorizontalBoxSequence(KernelArea<Sample> area, const FilterContext& context) {
  RunSequence(area, context.box_radii, {0, 1}, HorizontalBoxPass<Sample>);
}

template <class Sample>
void VerticalBoxSequence(KernelArea<Sample> area, const FilterContext& context) {
  RunSequence(area, context.box_radii, {1, 0}, VerticalBoxPass<Sample>);
}

template <class Sample>
void HorizontalRunKernel(KernelArea<Sample> area, const FilterContext& context) {
  const int32_t distance = std::abs(context.motion.h);
  // A distance of 3 makes a run of 4 pixels, from one before the pixel to two after it; 0 makes a
  // run of 1, which copies.
  area.source = Moved(area.source, 0, -(distance / 2));
  HorizontalBoxPass(area, distance + 1);
}

template <class Sample>
void VerticalRunKernel(KernelArea<Sample> area, const FilterContext& context) {
  const int32_t distance = std::abs(context.motion.v);
  area.source = Moved(area.source, -(distance / 2), 0);
  VerticalBoxPass(area, distance + 1);
}

// The templates are defined only here, so a kernel without its line would be missing when other
// files are linked.
INSTANTIATE_FOR_ALL_DEPTHS(BoxBlurKernel);
INSTANTIATE_FOR_ALL_DEPTHS(HorizontalBoxPass);
INSTANTIATE_FOR_ALL_DEPTHS(VerticalBoxPass);
INSTANTIATE_FOR_ALL_DEPTHS(BoxSequenceKernel);
INSTANTIATE_FOR_ALL_DEPTHS(HorizontalBoxSequence);
INSTANTIATE_FOR_ALL_DEPTHS(VerticalBoxSequence);
INSTANTIATE_FOR_ALL_DEPTHS(HorizontalRunKernel);
INSTANTIATE_FOR_ALL_DEPTHS(VerticalRunKernel);

}  // namespace FilterSuite
