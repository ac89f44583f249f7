/*
 * Lets masked pixels of an accumulator settle in repeated sweeps. `Relax` holds the loop, the mask
 * test, the polling and the rule for stopping; the fills hand it an update that computes one pixel
 * through a `Stencil` and writes it at once, so that later pixels of the same sweep already see
 * it. `CoherenceFillKernel` has its own loop: it finds tensors once from the starting gradients,
 * then computes the whole flow in each iteration before it changes a pixel.
 */
#include "imaging/filters/kernels/regions/relaxation.h"

#include <optional>

#include "foundation/parallel.h"
#include "imaging/suites/progress_steps.h"

namespace FilterSuite {
namespace {

// Changes are shifted down by this for each pixel before they are added up: 255 counts as 0, 600
// as 2.
constexpr int kInvisibleBits = 8;  // a smaller change counts as none

void PollEveryEighth(int32_t iteration) {
  if (iteration % 8 != 0) return;
  VDProgressScope::UpdateCurrent();
  EndPieceIfGivenUp();
}

// An accumulator around one pixel.
class Stencil {
 public:
  Stencil(PlaneRows<int32_t> plane, int32_t row, int32_t column)
      : centre_(plane.Row(row) + column), stride_(StrideOf(plane)) {}

  int64_t At(ptrdiff_t row, ptrdiff_t column) const { return centre_[row * stride_ + column]; }
  int64_t Centre() const { return *centre_; }
  // A place with the three that quarter turns take it to.
  int64_t Four(int a, int b) const { return At(a, b) + At(b, -a) + At(-a, -b) + At(-b, a); }
  // Adds the mirrored places. Off the axes and diagonals these are eight different ones; `Eight(0,
  // 1)` would count four places twice.
  int64_t Eight(int a, int b) const { return Four(a, b) + Four(b, a); }

  // Answers by how much it has changed.
  int64_t Set(int64_t value) const {
    return std::abs(int64_t{std::exchange(*centre_, Saturate<int32_t>(value))} - value);
  }

 private:
  int32_t* centre_;
  ptrdiff_t stride_;
};

int64_t BiharmonicStep(const Stencil& at) {
  // The weights add up to 32 (12 + 32 - 8 - 4), so a flat place keeps its value; 16 rounds the
  // shift.
  return (12 * at.Centre() + 8 * at.Four(0, 1) - 2 * at.Four(1, 1) - at.Four(0, 2) + 16) >> 5;
}

// `update(stencil, row, column)` answers the size of its change, or nothing for a pixel that it leaves out.
template <class Update>
bool Relax(const RelaxedArea& area, int32_t limit, bool sweeps_back, const Update& update) {
  for (int32_t iteration = 0; iteration < limit; ++iteration) {
    PollEveryEighth(iteration);
    // `sweeps_back` counts as 0 or 1. The second sweep runs from the last pixel to the first, so
    // that values travel up and left as readily as down and right.
    for (int back = 0; back <= sweeps_back; ++back) {
      // Stays empty until an update answers with a change. That tells a sweep that found no pixel,
      // which answers false, from one in which all had settled, which answers true.
      std::optional<int64_t> total;
      for (int32_t i = 0; i < area.rows; ++i) {
        const int32_t y = back ? area.rows - 1 - i : i;
        for (int32_t j = 0; j < area.columns; ++j) {
          const int32_t x = back ? area.columns - 1 - j : j;
          if (area.masks.First(y, x) == 0) continue;
          const std::optional<int64_t> change = update(Stencil(area.plane, y, x), y, x);
          if (change) total = total.value_or(0) + *change;
        }
      }
      if (total.value_or(0) == 0) return total.has_value();
    }
  }
  // Also reached with a limit below 1, when no pixel has been looked at.
  return true;
}

// Calls `work(row, column)` for the area less a frame.
template <class Work>
void ForInside(const RelaxedArea& area, int32_t frame, const Work& work) {
  for (int32_t y = frame; y < area.rows - frame; ++y) {
    for (int32_t x = frame; x < area.columns - frame; ++x) work(y, x);
  }
}

struct Vector {
  int32_t h = 0;
  int32_t v = 0;
};

// How strongly a pixel diffuses, and in which direction.
struct Tensor {
  int8_t hh = 0;
  int8_t hv = 0;
  int8_t vv = 0;
  int8_t unused = 0;  // rows hold powers of two
};

// Finds the gradients in whole levels, upwards and to the right; false when all are 0.
bool FindGradients(const RelaxedArea& area, PlaneRows<Vector> gradients) {
  ScratchPlane<int32_t> smooth(area.rows, area.columns);
  ForInside(area, 1, [&](int32_t y, int32_t x) {
    const Stencil at(area.plane, y, x);
    smooth.Rows().Row(y)[x] = int32_t((4 * at.Centre() + at.Four(0, 1) + 4) >> 3);
  });
  bool has_any = false;
  ForInside(area, 2, [&](int32_t y, int32_t x) {
    const Stencil at(smooth.Rows(), y, x);
    const Vector gradient{int32_t((at.At(0, 1) - at.At(0, -1)) >> 16), int32_t((at.At(-1, 0) - at.At(1, 0)) >> 16)};
    gradients.Row(y)[x] = gradient;
    has_any |= gradient.h != 0 || gradient.v != 0;
  });
  return has_any;
}

// The gradients of 5 by 5 pixels have a main direction; the tensor lies across it.
Tensor FindTensor(PlaneRows<const Vector> gradients) {
  // 16 is half the sum of the weights, 4 + 4 * 2 + 20 * 1 = 32, and rounds the shift by 5 below.
  int64_t vv = 16, hh = 16, vh = 16;
  for (int y = -2; y <= 2; ++y) {
    for (int x = -2; x <= 2; ++x) {
      const int64_t weight = std::max(4 >> (std::abs(y) + std::abs(x)), 1);
      const Vector g = gradients.Row(y)[x];
      vv += weight * g.v * g.v;
      hh += weight * g.h * g.h;
      vh += weight * g.v * g.h;
    }
  }
  vv >>= 5, hh >>= 5, vh >>= 5;
  const auto spread = int64_t(std::sqrt(double(vv - hh) * double(vv - hh) + 4 * double(vh) * double(vh)));
  // The larger eigenvalue of the matrix of hh, vh and vv is (hh + vv + spread) / 2; less vv it
  // gives the main direction. An upright edge with hh = 100 and the others 0 has `down` = 100 and
  // `across` = 0.
  const auto down = double(((spread + hh + vv + 1) >> 1) - vv), across = double(vh);
  constexpr double kStrength = 65;  // of 256
  // The 0.1 prevents a division by zero at flat places. No entry gets beyond 65 either way, so all
  // fit into 8 bits; the upright edge above gets vv = 64 and 0 for the others.
  const auto scale = float(kStrength / (down * down + across * across + 0.1));
  // The gradients count v upwards, but the flow counts it downwards. With that change of sign,
  // across and down as the h and v parts point along the edge.
  return {int8_t(across * across * scale), int8_t(down * across * scale), int8_t(down * down * scale)};
}

}  // namespace

bool HarmonicFillKernel(const RelaxedArea& area, int32_t limit) {
  return Relax(area, limit, true, [&](const Stencil& at, int32_t y, int32_t x) -> std::optional<int64_t> {
    if (area.masks.Second(y, x) == 0) return {};
    // The centre stands in for a neighbour that isn't admitted, which then pulls nowhere: a centre
    // of 100 with three neighbours of 200 becomes (700 + 2) >> 2 = 175.
    const auto take = [&](int a, int b) { return area.masks.Second(y + a, x + b) != 0 ? at.At(a, b) : at.Centre(); };
    return at.Set((take(0, -1) + take(0, 1) + take(-1, 0) + take(1, 0) + 2) >> 2) >> kInvisibleBits;
  });
}

bool BiharmonicFillKernel(const RelaxedArea& area, int32_t limit) {
  return Relax(area, limit, true, [&](const Stencil& at, int32_t y, int32_t x) -> std::optional<int64_t> {
    // The 13 places within two steps are just those that `BiharmonicStep` reads. If one isn't
    // admitted, the pixel is left out and not counted. Without a second mask the loop ends at
    // once.
    for (int a = -2; a <= 2 && area.masks.HasSecond(); ++a) {
      for (int b = std::abs(a) - 2; b <= 2 - std::abs(a); ++b) {
        if (area.masks.Second(y + a, x + b) == 0) return {};
      }
    }
    return at.Set(BiharmonicStep(at)) >> kInvisibleBits;
  });
}

bool QuadharmonicFillKernel(const RelaxedArea& area, int32_t limit) {
  return area.masks.HasSecond() || Relax(area, limit, false, [](const Stencil& at, int32_t, int32_t) {
           // The fourth power of the Laplacian.
           const int64_t residue = 676 * at.Centre() - 400 * at.Four(0, 1) + 216 * at.Four(1, 1) + 112 * at.Four(0, 2) -
                                   48 * at.Eight(1, 2) + 6 * at.Four(2, 2) - 16 * at.Four(0, 3) + 4 * at.Eight(1, 3) +
                                   at.Four(0, 4);
           // The weights of the residue add up to 0, so a flat place stays. A centre of 2048 among
           // zeros has a residue of 676 * 2048 and falls by 676 to 1372.
           return at.Set(at.Centre() - (residue >> 11)) >> kInvisibleBits;
         });
}

void SmoothIterateKernel(const RelaxedArea& area, int32_t limit) {
  // Changes count in full here, without the shift, so the sweeps may go on where a fill would
  // stop.
  Relax({area.plane, area.rows, area.columns, {}}, limit, false,
        [](const Stencil& at, int32_t, int32_t) { return at.Set(BiharmonicStep(at)); });
}

bool GuidedRelaxation(const RelaxedArea& area, PlaneRows<const int32_t> guidance, int32_t limit) {
  return area.masks.HasSecond() || Relax(area, limit, true, [&](const Stencil& at, int32_t y, int32_t x) {
           const int64_t mean = (at.Four(0, 1) + 2) >> 2;
           // Has to be taken before `Set` overwrites the centre.
           const int64_t distance = std::abs(at.Centre() - mean);
           at.Set(mean - 2 * int64_t{guidance.Row(y)[x]});
           return distance >> kInvisibleBits;
         });
}

void CoherenceFillKernel(const RelaxedArea& area, int32_t limit) {
  VDProgressScope::UpdateCurrent();
  ScratchPlane<Vector> vectors(area.rows, area.columns);
  if (!FindGradients(area, vectors.Rows())) return;
  ScratchPlane<Tensor> tensor_memory(area.rows, area.columns);
  const PlaneRows<Tensor> tensors = tensor_memory.Rows();
  // The frame is the sum of what the stages read around a pixel: 1 for the smoothing, 1 for the
  // gradients, 2 for the window of the tensor and 1 for the differences of the flow.
  ForInside(area, kCoherenceFrame - 1,
            [&](int32_t y, int32_t x) { tensors.Row(y)[x] = FindTensor(Moved(vectors.Source(), y, x)); });

  // The tensors are done with the gradients, so the flow can take over their memory.
  const PlaneRows<Vector> flow = vectors.Rows();
  for (int32_t iteration = 0; iteration < limit; ++iteration) {
    PollEveryEighth(iteration);
    ForInside(area, kCoherenceFrame - 1, [&](int32_t y, int32_t x) {
      const Stencil at(area.plane, y, x);
      const Tensor tensor = tensors.Row(y)[x];
      // The shift takes out the 256 that the tensor's strength is counted in.
      const auto h = int32_t((at.At(0, 1) - at.At(0, -1)) >> 8), v = int32_t((at.At(1, 0) - at.At(-1, 0)) >> 8);
      flow.Row(y)[x] = {tensor.hh * h + tensor.hv * v, tensor.hv * h + tensor.vv * v};
    });
    int64_t total = 0;
    ForInside(area, kCoherenceFrame, [&](int32_t y, int32_t x) {
      if (area.masks.First(y, x) == 0) return;
      const Stencil at(area.plane, y, x);
      total += at.Set(at.Centre() + flow.Row(y + 1)[x].v - flow.Row(y - 1)[x].v + flow.Row(y)[x + 1].h -
                      flow.Row(y)[x - 1].h);
    });
    if (total == 0) return;
  }
}

}  // namespace FilterSuite
