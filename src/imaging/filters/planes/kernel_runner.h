// Runs a kernel over an area of a plane, piece by piece and on all cores. The result is the same however the area is
// cut. Progress goes to the current scope, and a cancel leaves the pieces that were written by then.
#pragma once

#include <cstdint>
#include <functional>

#include "imaging/filters/kernels/filter_context.h"
#include "imaging/pixels/areas/area_transfer.h"
#include "imaging/pixels/planes/pixel_plane.h"

// A plane, and what lies outside it.
struct PlaneReference {
  PlaneReference(CountedBlockRef plane, AreaEdge edge = kRepeatEdge) : plane(std::move(plane)), edge(edge) {}

  void Read(const VRect& rect, PlaneRows<uint8_t> pixels) const;
  // Later writes into the plane don't show in it.
  PlaneReference GetSnapshot() const;

  CountedBlockRef plane;
  AreaEdge edge;  // one that would be left is repeated too
};

// What a kernel reads beyond a pixel is added to the area side by side, so that top and left are negative.
constexpr VRect ReachOf(int32_t radius) { return {-radius, -radius, radius, radius}; }

// Called by several threads at a time, with the place of the piece's first pixel.
using PieceKernel = std::function<void(FilterSuite::KernelArea<uint8_t> piece, VPoint origin)>;

// Source and destination may be one plane. As far as the mask (may be null) isn't full the source stays; outside its
// bounds it counts as 0. A reach that no memory could hold fails as lack of memory.
void RunKernel(const PlaneReference& source, const CountedBlockRef& destination, const VRect& area, const VRect& reach,
               const PieceKernel& kernel, const CountedBlockRef& mask = nullptr);

// The same for the kernel of a kind. A kind without one does nothing.
void RunFilterKernel(const PlaneReference& source, const CountedBlockRef& destination, const VRect& area,
                     FilterSuite::KernelKind kind, const VRect& reach, const FilterSuite::FilterContext& context,
                     const CountedBlockRef& mask = nullptr);

inline void ApplyFilterKernel(const PlaneReference& source, const CountedBlockRef& destination, const VRect& area,
                              FilterSuite::KernelKind kind, int32_t radius, const FilterSuite::FilterContext& context,
                              const CountedBlockRef& mask = nullptr) {
  RunFilterKernel(source, destination, area, kind, ReachOf(radius), context, mask);
}

void CopyPlaneArea(const CountedBlockRef& source, const CountedBlockRef& destination, const VRect& area);

// A rectangle of a plane in plain memory, for a kernel: it may reach beyond the plane, be of any size and pass from
// thread to thread. A walk over the tiles of a plane takes a `CVMAccessor` instead.
class PlanePiece {
 public:
  explicit PlanePiece(const VRect& rect);  // undefined pixels
  PlanePiece(const PlaneReference& source, const VRect& rect) : PlanePiece(rect) { source.Read(rect, Rows()); }

  const VRect& GetRect() const { return rect_; }
  uint8_t* GetPixels() const { return pixels_.get(); }  // without gaps between the rows
  PlaneRows<uint8_t> Rows() const { return {pixels_.get(), rect_.Width()}; }
  PlaneRows<const uint8_t> From(VPoint point) const {
    return FilterSuite::ReadOnly(FilterSuite::Moved(Rows(), point.v - rect_.top, point.h - rect_.left));
  }

  void WriteTo(PixelPlane& plane) const { WritePlanePixels(plane, rect_, pixels_.get(), rect_.Width()); }

 private:
  VRect rect_;
  std::unique_ptr<uint8_t[]> pixels_;
};

// For work that is no kernel: cuts the area into pieces, computes them on all cores and writes them to the plane. None
// is written while others are computed, but later ones may find it there: let them read a snapshot.
void RunPieces(const CountedBlockRef& destination, const VRect& area, const VRect& reach,
               const std::function<PlanePiece(const VRect& piece)>& compute);
