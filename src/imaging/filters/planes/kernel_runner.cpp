/*
 * Runs kernels over a plane in pieces. RunFilterKernel looks up the kernel and wraps it for
 * RunKernel, which takes a snapshot of the source and lets RunPieces call ComputePiece for each
 * piece. ComputePiece reads the piece with its surroundings, runs the kernel into fresh memory and
 * mixes the source back in by the mask. Results are written group by group, after the whole group
 * has been computed.
 */
#include "imaging/filters/planes/kernel_runner.h"

#include <limits>
#include <optional>
#include <vector>

#include "foundation/exceptions.h"
#include "foundation/parallel.h"
#include "imaging/filters/kernels/kernel_kinds.h"
#include "imaging/suites/blend/blend_suite.h"
#include "imaging/suites/progress_steps.h"

using namespace FilterSuite;

namespace {

// A piece that reads no more is done before anybody could cancel it.
constexpr int64_t kPixelsWithoutWatch = 1 << 20;

// What neighbouring pieces both read is work done twice, so that they grow with the reach.
std::vector<VRect> CutIntoPieces(const VRect& area, const VRect& reach) {
  // The span is what the reach adds in this direction. Downwards, a radius of 10 gives pieces of
  // about 128 rows, 50 gives 400 and 1000 gives 2000. An area of 1000 rows at 400 is cut into 3.
  const auto count = [](int32_t extent, int64_t span, int64_t least) {
    constexpr int64_t kLarge = 1024;
    const int64_t size = std::max({least, std::min(4 * span, kLarge), span});
    return (extent + size - 1) / size;
  };
  const int64_t down = count(area.Height(), reach.Height(), 128), across = count(area.Width(), reach.Width(), 1024);
  const auto corner = [&](int64_t row, int64_t column) {
    // Neighbours compute their common corner by the same formula, so that they leave no gap and
    // don't overlap: 1000 rows in 3 pieces are cut at 333 and 666. The products need 64 bits.
    return area.TopLeft() + VPoint{int32_t(area.Height() * row / down), int32_t(area.Width() * column / across)};
  };
  std::vector<VRect> pieces;
  for (int64_t row = 0; row < down; ++row) {
    for (int64_t column = 0; column < across; ++column) {
      pieces.push_back(VRect::FromCorners(corner(row, column), corner(row + 1, column + 1)));
    }
  }
  return pieces;
}

PlanePiece ComputePiece(const PlaneReference& source, const VRect& rect, const VRect& reach, const PieceKernel& kernel,
                        const CountedBlockRef& mask) {
  // Nothing is selected here, so that the source is the result and the kernel can be spared.
  if (mask && IsPlaneAllZero(*mask, rect)) return {source, rect};
  const PlanePiece input(source, rect + reach);
  // Points at the piece's own first pixel inside the larger input, so that the kernel may step
  // back by as much as the reach.
  const PlaneRows<const uint8_t> from = input.From(rect.TopLeft());
  PlanePiece output(rect);
  kernel({from, output.Rows(), rect.Height(), rect.Width()}, rect.TopLeft());
  if (mask) {
    const PlanePiece weights({mask, 0}, rect);
    // Under a full mask the kernel's result stays; elsewhere the unfiltered source comes back. The
    // input has wider rows than the other two, hence its own row length.
    BlendSuite::MaskedSelect8(from.base, output.GetPixels(), weights.GetPixels(), rect.Height(), rect.Width(),
                              from.row_bytes, rect.Width(), rect.Width());
  }
  return output;
}

}  // namespace

void PlaneReference::Read(const VRect& rect, PlaneRows<uint8_t> pixels) const {
  ReadPlanePixels(*plane, rect, pixels.base, pixels.row_bytes, 1,
                  edge < 0 ? Tamarind::EdgeMode::kRepeat : Tamarind::EdgeMode::kDefault, edge < 0 ? 0 : uint8_t(edge));
}

PlaneReference PlaneReference::GetSnapshot() const {
  return {plane ? MakePlaneSharingChannel(PlaneToChannel(*plane)) : nullptr, edge};
}

PlanePiece::PlanePiece(const VRect& rect) : rect_(rect) {
  // Checked before the allocation, because a large reach can push the area past 32 bits.
  if (rect.Area() > std::numeric_limits<int32_t>::max()) NanoTrellis::ThrowBadAlloc();
  // The memory isn't cleared, and WriteTo writes the whole rectangle: whoever fills a piece must
  // set every pixel.
  pixels_ = std::make_unique_for_overwrite<uint8_t[]>(size_t(rect.Area()));
}

void RunPieces(const CountedBlockRef& destination, const VRect& area, const VRect& reach,
               const std::function<PlanePiece(const VRect& piece)>& compute) {
  const VRect covered = area.Intersection(GetPlaneBounds(*destination));
  if (covered.IsEmpty()) return;
  const std::vector<VRect> pieces = CutIntoPieces(covered, reach);

  constexpr size_t kGroupSize = 64;  // so many results are in memory at a time
  for (size_t done = 0; done < pieces.size();) {
    std::vector<std::optional<PlanePiece>> results(std::min(kGroupSize, pieces.size() - done));
    // The share is of what is still left: 150 pieces take 64/150, then 64/86, then all of the
    // rest.
    StVDProgressStep step(double(results.size()) / double(pieces.size() - done));
    const auto compute_result = [&](int64_t i) { results[size_t(i)] = compute(pieces[done + size_t(i)]); };
    VDProgressScope::UpdateCurrent();
    if (results.size() == 1 && (pieces[done] + reach).Area() <= kPixelsWithoutWatch) {
      compute_result(0);
    } else {
      ParallelForWatched(std::ssize(results), compute_result, [](double) { VDProgressScope::UpdateCurrent(); });
    }
    for (const auto& result : results) result->WriteTo(*destination);
    done += results.size();
    step.Close();
  }
}

void RunKernel(const PlaneReference& source, const CountedBlockRef& destination, const VRect& area, const VRect& reach,
               const PieceKernel& kernel, const CountedBlockRef& mask) {
  if (!source.plane || !destination) return;
  // Where source and destination are one plane, a later group would otherwise read the filtered
  // pixels of an earlier one around its edges.
  const PlaneReference unchanged = source.GetSnapshot();
  RunPieces(destination, area, reach,
            [&](const VRect& piece) { return ComputePiece(unchanged, piece, reach, kernel, mask); });
}

void RunFilterKernel(const PlaneReference& source, const CountedBlockRef& destination, const VRect& area,
                     KernelKind kind, const VRect& reach, const FilterContext& context, const CountedBlockRef& mask) {
  ContextKernel<uint8_t>* const kernel = FindKernel<uint8_t>(kind);
  if (kernel == nullptr) return;
  RunKernel(
      source, destination, area, reach,
      [&](KernelArea<uint8_t> piece, VPoint origin) {
        // Pieces run at the same time and each has its own origin, so that each needs its own copy
        // of the context.
        FilterContext here = context;
        here.tile_origin = origin;
        kernel(piece, here);
      },
      mask);
}

void CopyPlaneArea(const CountedBlockRef& source, const CountedBlockRef& destination, const VRect& area) {
  if (source && destination) CopyPlaneRect(*destination, *source, area);
}
