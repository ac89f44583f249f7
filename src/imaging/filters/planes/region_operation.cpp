/*
 * Repairs or diffuses a plane by cutting the area into pieces, loading each with a margin into a
 * 32-bit accumulator, relaxing it there and writing the piece back without the margin.
 * RunRegionOperation drives this through RegionTile, whose constructor loads, whose
 * ProcessRegionTile computes and whose MakeResult converts back, in that order. Fills write each
 * piece before the next is loaded, so a later margin already holds earlier results, while the
 * coherence diffusion reads from a snapshot. Float smoothing uses the same cutting, but works in
 * floats and without RegionTile.
 */
#include "imaging/filters/planes/region_operation.h"

#include <optional>
#include <vector>

#include "foundation/exceptions.h"
#include "imaging/filters/kernels/regions/region_routines.h"
#include "imaging/filters/kernels/regions/relaxation.h"
#include "imaging/filters/planes/mask_merge.h"
#include "imaging/pixels/planes/tile_iterator.h"
#include "imaging/suites/memory/memory_suite.h"

using namespace FilterSuite;
using enum RegionOperation;
using enum RegionOperationRecord::Word;

namespace {

// Calls `work(piece)` for pieces that lie within one chunk of each of the planes.
template <class Work>
void ForPieces(const VRect& area, std::initializer_list<CountedBlockRef> planes, const Work& work) {
  // Starts with the whole area and lets each plane in turn cut what the one before has left, so
  // that the chunk borders of all planes add up.
  std::vector<VRect> pieces{area};
  for (const CountedBlockRef& plane : planes) {
    for (const VRect& whole : std::exchange(pieces, {})) {
      TileIterator tiles(whole, plane, false);
      for (VRect tile; tiles.Next(tile);) pieces.push_back(tile);
    }
  }
  int64_t remaining = area.Area();
  for (const VRect& piece : pieces) {
    VDProgressScope::UpdateCurrent();
    // A step takes its share of what is left, not of the whole: pieces of 100 and 300 pixels claim
    // 100/400 and then 300/300.
    StVDProgressStep step(double(piece.Area()) / double(remaining));
    work(piece);
    remaining -= piece.Area();
    step.Close();
  }
}

int32_t GetLeastMargin(const RegionOperationRecord& record, int16_t level) {
  switch (record.type) {
    case kCoherenceDiffusion:
    case kUnrelaxedFill:
    case kSeamlessFill:
    case kPassThrough:
      return 1;
    case kFloatDiffusion:
      return std::max(record.words[4], 1);
    default:
      // Follows the solvers that ProcessBand runs at this level: 4 pixels with the quadharmonic
      // one, 2 with the biharmonic one, otherwise 1. The level limits here and there must change
      // together.
      return level < 2 && record.words[kQuadharmonicLimit] > 0 ? 4 : level < 4 ? 2 : 1;
  }
}

// The coherence diffusion gets all that its iterations reach, so that no seams show.
int32_t GetMargin(const RegionOperationRecord& record) {
  if (record.type != kCoherenceDiffusion) return record.margin;
  // With the default limit of 40 this is the frame plus 80 pixels. The clamp takes a negative
  // limit as 0 and keeps the doubling within 32 bits.
  return kCoherenceFrame + 2 * std::clamp<int32_t>(record.words[kCoherenceLimit], 0, INT16_MAX);
}

// One piece on its way through an operation.
class RegionTile {
 public:
  // The initialisers depend on the order in which the members are declared: margin_ is needed for
  // grown_, and grown_ for the planes. The record is kept by reference, so it must outlive the
  // tile.
  RegionTile(const RegionPlanes& planes, const VRect& area, const VRect& piece, const RegionOperationRecord& record)
      : record_(record),
        piece_(piece),
        margin_(GetMargin(record)),
        grown_(piece + ReachOf(margin_)),
        target_(planes.target, grown_),
        mask_(grown_),
        accumulator_(grown_.Height(), grown_.Width()) {
    if (planes.source) source_.emplace(planes.source, grown_);
    if (planes.backdrop) backdrop_.emplace(planes.backdrop, grown_);
    if (planes.second_mask) second_mask_.emplace(planes.second_mask, grown_);
    // Nothing changes outside the area.
    PlaneReference(MakeViewPlane(planes.mask ? planes.mask : MakeConstantPlane(255, area), area), 0)
        .Read(grown_, mask_.Rows());
    LoadRegionTile();
  }

  void ProcessRegionTile(int16_t level) {
    // This kernel runs over the whole grown area at once, margin included; MakeResult later takes
    // only the middle.
    if (record_.type == kCoherenceDiffusion) {
      CoherenceFillKernel({accumulator_.Rows(), grown_.Height(), grown_.Width(), {ReadOnly(mask_.Rows())}},
                          record_.words[kCoherenceLimit]);
      return;
    }
    constexpr int32_t kBandBytes = 131072;
    // As many rows as fill 131072 bytes with 4-byte values, split by the divisor: a width of 256
    // gives 512 >> 2 = 128 rows, and a divisor of 2 makes that 64. A very wide piece still gets
    // one row, so that the loop below moves on.
    const int32_t band_rows = record_.band_divisor > 0
                                  ? std::max((kBandBytes / piece_.Width() >> 2) / record_.band_divisor, 1)
                                  : piece_.Height();
    for (int32_t top = 0; top < piece_.Height(); top += band_rows) {
      VDProgressScope::UpdateCurrent();
      // The bands share one accumulator, so the rows above a band hold what the band before it has
      // left there.
      ProcessBand(top, std::min(band_rows, piece_.Height() - top), level);
    }
  }

  PlanePiece MakeResult() {
    const VPoint corner = piece_.TopLeft();
    PlanePiece output(piece_);
    KernelArea<uint8_t> area{target_.From(corner), output.Rows(), piece_.Height(), piece_.Width()};
    CopyArea(area);
    const auto values = Moved(accumulator_.Source(), margin_, margin_);
    if (!source_ || record_.type == kSeamlessFill) {
      AccumulatorToPlaneKernel(values, area.destination, area.rows, area.columns, mask_.From(corner));
    } else {
      if (record_.has_limits) NanoTrellis::ThrowAssertionFailed();
      area.source = source_->From(corner);
      TexturePreservingBlendKernel(area, (backdrop_ ? *backdrop_ : target_).From(corner), values, GetMasks(), {});
    }
    return output;
  }

 private:
  void LoadRegionTile() {
    const int32_t rows = grown_.Height(), columns = grown_.Width();
    const auto target = ReadOnly(target_.Rows());
    if (source_ && record_.type != kSeamlessFill) {
      return AccumulatorFromDifferenceKernel(ReadOnly(source_->Rows()), target, accumulator_.Rows(), rows, columns,
                                             false);
    }
    const bool smooths =
        !source_ && !record_.skips_smoothing && record_.type != kFloatDiffusion && record_.type != kPassThrough;
    AccumulatorFromPlaneKernel(target, accumulator_.Rows(), rows, columns, smooths);
    if (record_.type == kSeamlessFill) guidance_.emplace(rows, columns);
    // A source gets this far only with the seamless fill, since the other types have returned
    // above; so guidance_ exists here.
    if (source_) LaplacianGuidance(ReadOnly(source_->Rows()), guidance_->Rows(), rows, columns);
  }

  RegionMasks GetMasks() const {
    return {mask_.From(piece_.TopLeft()),
            second_mask_ ? second_mask_->From(piece_.TopLeft()) : PlaneRows<const uint8_t>{}};
  }

  void ProcessBand(int32_t top, int32_t rows, int16_t level) {
    // Points at the piece's own pixels. The kernels find neighbours by reaching from here into the
    // margin, which is why RunRegionOperation insists on a least margin.
    RelaxedArea band{Moved(accumulator_.Rows(), margin_ + top, margin_), rows, piece_.Width(),
                     GetMasks().MovedBy(top, 0)};
    // Ten rows of 20 columns must give a count of 200. Dropping the mask affects this band only,
    // since GetMasks builds a new pair for each.
    if (auto& second = band.masks.second;
        second.base && record_.tests_full_mask &&
        MemorySuite::CountNonZeroRect(second.base, rows, band.columns, second.row_bytes) ==
            int64_t{rows} * band.columns) {
      second = {};
    }
    const auto& words = record_.words;
    switch (record_.type) {
      case kUnrelaxedFill:
      case kPassThrough:
        break;
      case kFloatDiffusion:
        FloatDiffusionRegion(band.plane, rows, band.columns, {words[0], words[1], words[2], words[3], words[4]}, level,
                             8);
        break;
      case kSeamlessFill:
        GuidedRelaxation(band, Moved(guidance_->Source(), margin_ + top, margin_), 100);
        break;
      default:
        if (level < 2) SmoothIterateKernel(band, words[kSmoothingLimit]);
        // The limit grows with the level: the default of 20 gives 10 at level 0, 20 at level 1 and
        // 40 at level 3. The product is taken in 64 bits and saturated. The default biharmonic
        // limit of 60 is halved to 30 below.
        HarmonicFillKernel(band, Saturate<int32_t>((level + 1) * int64_t{words[kHarmonicLimit]} >> 1));
        if (level < 4) BiharmonicFillKernel(band, words[kBiharmonicLimit] >> 1);
        if (level < 2) QuadharmonicFillKernel(band, words[kQuadharmonicLimit]);
    }
  }

  const RegionOperationRecord& record_;
  VRect piece_;
  int32_t margin_;
  VRect grown_;  // all of the following cover it
  PlanePiece target_;
  PlanePiece mask_;
  std::optional<PlanePiece> source_, backdrop_, second_mask_;
  ScratchPlane<int32_t> accumulator_;
  std::optional<ScratchPlane<int32_t>> guidance_;
};

}  // namespace

void RunRegionOperation(const RegionPlanes& planes, const VRect& area, const RegionOperationRecord& record,
                        int16_t level, int32_t repetitions) {
  if (!planes.target) return;
  if (record.margin < GetLeastMargin(record, level)) NanoTrellis::ThrowAssertionFailed();
  VRect working = area;
  // The backdrop isn't in this list, so its bounds don't narrow the work as those of the other
  // planes do.
  for (const CountedBlockRef& plane : {planes.target, planes.mask, planes.source, planes.second_mask}) {
    if (plane) working = working.Intersection(GetPlaneBounds(*plane));
  }
  if (working.IsEmpty()) return;

  for (int32_t left = repetitions; left >= 1; --left) {
    // Three repetitions claim 1/3, 1/2 and 1 of what remains, which makes equal thirds. A count of
    // 0 or less runs nothing.
    StVDProgressStep step(1.0 / left);
    RegionPlanes read = planes;
    // Holds `read` by reference, so the snapshot that is put into it further down is what the
    // tiles load.
    const auto compute = [&](const VRect& piece) {
      RegionTile tile(read, working, piece, record);
      tile.ProcessRegionTile(level);
      return tile.MakeResult();
    };
    if (record.type == kCoherenceDiffusion) {
      // Without the snapshot, pieces already written would show up in the margins of others. It is
      // taken anew in each repetition, so that each builds on the one before.
      read.target = PlaneReference(planes.target).GetSnapshot().plane;
      RunPieces(planes.target, working, ReachOf(GetMargin(record)), compute);
    } else {
      ForPieces(working, {planes.mask, planes.second_mask, planes.target, planes.source},
                [&](const VRect& piece) { compute(piece).WriteTo(*planes.target); });
    }
    step.Close();
  }
}

void RunFloatSmoothingOperation(const CountedBlockRef& plane, const VRect& area, const RegionOperationRecord& record,
                                KernelKind kind, int16_t n) {
  if (kind != KernelKind::kFloatSmoothing || record.margin < 1) NanoTrellis::ThrowAssertionFailed();
  if (!plane) return;
  ForPieces(area, {plane}, [&](const VRect& piece) {
    // The smoothing reads one pixel of the margin.
    const int32_t rows = piece.Height(), columns = piece.Width();
    const PlanePiece input(plane, piece + ReachOf(1)), output(piece);
    ScratchPlane<float> levels(rows, columns, 1);
    const auto convert = []<class From, class To>(From& from, To& to) { to = ConvertSample<To>(from); };
    // The shift by -1, -1 begins in the corner of the frame around the levels, so that the piece's
    // first pixel lands at row 0, column 0.
    ForSamples(rows + 2, columns + 2, convert, input.Rows(), Moved(levels.Rows(), -1, -1));
    FloatBlockSmoothing(levels.Rows(), rows, columns, record.words[0], record.words[1], record.words[2] > 0, n);
    // Only the piece itself goes back; the frame was there to be read.
    ForSamples(rows, columns, convert, levels.Rows(), output.Rows());
    output.WriteTo(*plane);
  });
}

void ApplyAnisotropicDiffuse(const CountedBlockRef& source, const CountedBlockRef& destination, const VRect& area,
                             KernelKind kind, const CountedBlockRef& mask) {
  if (kind != KernelKind::kAnisotropicDiffuse) NanoTrellis::ThrowAssertionFailed();
  if (!source || !destination) return;
  RegionOperationRecord record;
  // This clears the first four words only, so the coherence limit keeps its default of 40.
  InitCoherenceRecord(record);
  // The diffusion works on a copy of all the source, since it looks beyond the area.
  const CountedBlockRef diffused = PlaneReference(source).GetSnapshot().plane;
  StVDProgressStep step(0.95);
  RunRegionOperation({.target = diffused}, area, record, 0, 1);
  step.Close();
  // The merge reads the source, so the destination is written last. That order matters when both
  // are the same plane.
  MergeSinglePlaneThroughMask(source, diffused, mask, ToGRect(area));
  CopyPlaneArea(diffused, destination, area);
}
