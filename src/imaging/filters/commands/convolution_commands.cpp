#include <cmath>

#include "imaging/filters/commands/convolution_commands.h"
#include "imaging/filters/commands/filter_command.h"
#include "imaging/filters/filter_families.h"
#include "imaging/filters/filter_parameters.h"
#include "imaging/filters/planes/kernel_runner.h"
#include "imaging/filters/planes/mask_merge.h"

TConvolutionKernel BuildKernel(const CustomParameters& parameters) {
  TConvolutionKernel kernel(parameters.scale, parameters.offset);
  for (int i = 0; i < 25; ++i) kernel.AddTap(int16_t(i / 5 - 2), int16_t(i % 5 - 2), parameters.matrix[size_t(i)]);
  return kernel;
}

TConvolutionKernel BuildKernel(const EmbossParameters& parameters) {
  constexpr double kDegree = 0.017453293005625408;  // to the last digit: the weights are cut, not rounded
  const double up = std::sin(parameters.angle * kDegree) * (parameters.height * 0.5);
  const double right = std::cos(parameters.angle * kDegree) * (parameters.height * 0.5);
  const auto cone = [](double row, double column) { return std::max(1 - std::sqrt(row * row + column * column), 0.0); };
  const int reach = parameters.height / 2 + 2;
  TConvolutionKernel kernel(100, 128);
  for (int row = -reach; row <= reach; ++row) {
    for (int column = -reach; column <= reach; ++column) {
      const double weight = (cone(row + up, column - right) - cone(row - up, column + right)) * parameters.amount;
      kernel.AddTap(int16_t(row), int16_t(column), int16_t(weight));
    }
  }
  return kernel;
}

TConvolutionKernel BuildKernel(NoParameters) {
  TConvolutionKernel kernel(4, 0);
  for (const int16_t row : {-4, 4}) {
    for (const int16_t column : {-4, 4}) kernel.AddTap(row, column, 1);
  }
  return kernel;
}

namespace {

template <class Parameters>
class TConvolutionFilterCommand final : public TCommandWith<Parameters> {
 public:
  using TCommandWith<Parameters>::TCommandWith;

 private:
  void FilterArea(const TFilterCommand::PlaneWork& work) override {
    const TConvolutionKernel kernel = BuildKernel(this->GetParameters());
    if (kernel.GetTaps().empty()) {
      return FillThroughMask(work.source, work.destination, work.area, work.mask, Clamp8(kernel.GetOffset()));
    }
    FilterSuite::FilterContext context;
    context.taps = &kernel;
    RunFilterKernel(work.source, work.destination, work.area, FilterSuite::KernelKind::kConvolution, kernel.GetExtent(),
                    context, work.mask);
  }
  VRect GetMargin(int) const override { return BuildKernel(this->GetParameters()).GetExtent(); }
};

}  // namespace

constinit const FilterFamily FilterFamilies::kCustom = FamilyOf<TConvolutionFilterCommand<CustomParameters>>();
constinit const FilterFamily FilterFamilies::kEmboss = FamilyOf<TConvolutionFilterCommand<EmbossParameters>>();
constinit const FilterFamily FilterFamilies::kFragment = FamilyOf<TConvolutionFilterCommand<NoParameters>>();
