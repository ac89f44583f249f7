#include "imaging/pixels/areas/area_transfer.h"

#include <algorithm>
#include <type_traits>
#include <vector>

#include "foundation/exceptions.h"
#include "imaging/geometry/rect_pieces.h"
#include "imaging/pixels/planes/tile_iterator.h"
#include "imaging/pixels/scaling/transpose.h"
#include "imaging/suites/conversion/conversion_suite.h"
#include "imaging/suites/memory/memory_bits.h"
#include "imaging/suites/memory/memory_suite.h"
#include "imaging/suites/sample_math.h"

namespace {

// A rectangle of the view, for loops over its samples.
struct ViewPart {
  const AreaView& view;
  VRect rect;
  int32_t step;

  uint8_t* AddressOf(VPoint point) const { return view.PixelAddress(point.v, point.h, view.depth == 1 ? 1 : step); }
  uint8_t* GetAddress() const { return AddressOf(rect.TopLeft()); }

  // Calls `work` with the first sample in its own type; not for bits.
  template <class Work>
  void WithSamples(const Work& work) const {
    if (view.depth == 16) return work(reinterpret_cast<uint16_t*>(GetAddress()));
    if (view.depth == 32) return work(reinterpret_cast<float*>(GetAddress()));
    work(GetAddress());
  }

  // These copy from and to rows of bytes without gaps.
  void Take(const uint8_t* bytes) const {
    const auto [rows, columns] = rect.GetSize();
    if (view.depth == 1) {
      return MemorySuite::ThresholdToBits(bytes, GetAddress(), rows, columns, view.BitOffset(rect.left), columns,
                                          view.row_bytes);
    }
    WithSamples([&](auto* samples) { Convert(bytes, samples, rect.Width(), view.row_bytes, 1, step); });
  }

  void Give(uint8_t* bytes) const {
    const auto [rows, columns] = rect.GetSize();
    if (view.depth == 1) {
      return MemorySuite::BitsToSamples(GetAddress(), bytes, rows, columns, view.BitOffset(rect.left), view.row_bytes,
                                        columns);
    }
    WithSamples([&](const auto* samples) { Convert(samples, bytes, view.row_bytes, rect.Width(), step, 1); });
  }

  void Fill(uint8_t level) const {
    WithSamples([&]<class Sample>(Sample* samples) {
      MemorySuite::FillStrided(samples, rect.Height(), rect.Width(), view.row_bytes, step,
                               ConvertSample<Sample>(level));
    });
  }

  // Each sample becomes the nearest one of `filled`, beside which the part lies on one side or at one corner.
  void Repeat(const VRect& filled) const {
    VPoint nearest = rect.TopLeft();
    nearest.Pin(VRect::FromCorners(filled.TopLeft(), CornerPoint(filled, Corner::kBottomRight, true)));
    WithSamples([&]<class Sample>(Sample* samples) {
      MemorySuite::CopyStrided(reinterpret_cast<const Sample*>(AddressOf(nearest)), samples, rect.Height(),
                               rect.Width(), nearest.v == rect.top ? view.row_bytes : 0, view.row_bytes,
                               nearest.h == rect.left ? step : 0, step);
    });
  }

  template <class From, class To>
  void Convert(const From* from, To* to, ptrdiff_t from_row_bytes, ptrdiff_t to_row_bytes, ptrdiff_t from_step,
               ptrdiff_t to_step) const {
    if constexpr (std::is_same_v<From, To>) {
      MemorySuite::CopyStrided(from, to, rect.Height(), rect.Width(), from_row_bytes, to_row_bytes, from_step, to_step);
    } else {
      ConversionSuite::ConvertDepthStepped(from, to, rect.Height(), rect.Width(), from_row_bytes, to_row_bytes,
                                           from_step * ptrdiff_t{sizeof(From)}, to_step * ptrdiff_t{sizeof(To)});
    }
  }
};

// The bytes of one chunk on their way.
class Relay {
 public:
  uint8_t* Make(const VRect& rect) {
    bytes_.resize(size_t(rect.Area()));
    size_ = rect.GetSize();
    return bytes_.data();
  }

  const uint8_t* Get(bool transpose) {
    if (!transpose) return bytes_.data();
    transposed_.resize(bytes_.size());
    TransposeBytes(bytes_.data(), size_.h, size_.v, size_.h, transposed_.data(), size_.v);
    return transposed_.data();
  }

 private:
  VPoint size_;
  std::vector<uint8_t> bytes_;
  std::vector<uint8_t> transposed_;
};

template <class Work>
void ForChunks(const VRect& rect, const PixelPlane& plane, bool updates_progress, const Work& work) {
  TileIterator chunks(rect, &plane);
  for (VRect chunk; chunks.Next(chunk);) {
    if (updates_progress) VDProgressScope::UpdateCurrent();
    work(chunk);
  }
  if (updates_progress) VDProgressScope::UpdateCurrent();
}

// The part of `rect` that lies nearest to `other`: what they have in common, or else a line or a corner.
VRect NearestPart(const VRect& rect, const VRect& other) {
  return {std::clamp(other.top, rect.top, rect.bottom - 1), std::clamp(other.left, rect.left, rect.right - 1),
          std::clamp(other.bottom, rect.top + 1, rect.bottom), std::clamp(other.right, rect.left + 1, rect.right)};
}

void FillMargins(const AreaView& view, const VRect& filled, AreaEdge edge, int32_t step) {
  if (edge == kLeaveEdge || (edge == kRepeatEdge && filled.IsEmpty())) return;
  RectSplitIterator pieces(view.bounds, filled);
  bool is_inside = false;
  for (VRect piece; pieces.Next(piece, is_inside);) {
    if (is_inside) continue;
    const ViewPart margin{view, piece, step};
    edge == kRepeatEdge ? margin.Repeat(filled) : margin.Fill(uint8_t(edge));
  }
}

}  // namespace

void ReadAreaFromPlane(const PixelPlane& plane, const AreaView& view, AreaEdge edge, const AreaLayout& layout,
                       bool updates_progress) {
  if (view.depth == 1 && (layout.transpose || edge != kLeaveEdge)) NanoTrellis::ThrowAssertionFailed();

  // Both in the view's coordinates.
  const VRect bounds = AsRows(GetPlaneBounds(plane), !layout.transpose);
  VRect source = IntersectRect(bounds, view.bounds), destination = source;
  if ((edge == kLeaveEdge || edge == kRepeatEdge) && !bounds.IsEmpty() && !view.bounds.IsEmpty()) {
    source = NearestPart(bounds, view.bounds);
    destination = NearestPart(view.bounds, bounds);
  }

  Relay relay;
  ForChunks(AsRows(source, !layout.transpose), plane, updates_progress, [&](const VRect& chunk) {
    const VRect rect = AsRows(chunk, !layout.transpose).Offsetted(destination.TopLeft() - source.TopLeft());
    const ViewPart part{view, rect, layout.step};
    if (view.depth == 8 && !layout.transpose) {
      ReadPlanePixels(plane, chunk, part.GetAddress(), view.row_bytes, layout.step);
      return;
    }
    const std::optional<uint8_t> uniform = ReadPlanePixels(plane, chunk, relay.Make(chunk), chunk.Width());
    uniform&& view.depth != 1 ? part.Fill(*uniform) : part.Take(relay.Get(layout.transpose));
  });
  FillMargins(view, destination, edge, layout.step);
}

void WriteAreaToPlane(const AreaView& view, PixelPlane& plane, const AreaLayout& layout, bool updates_progress) {
  Relay relay;
  ForChunks(AsRows(view.bounds, !layout.transpose), plane, updates_progress, [&](const VRect& chunk) {
    const ViewPart part{view, AsRows(chunk, !layout.transpose), layout.step};
    if (view.depth == 8 && !layout.transpose)
      return WritePlanePixels(plane, chunk, part.GetAddress(), view.row_bytes, layout.step);
    part.Give(relay.Make(part.rect));
    WritePlanePixels(plane, chunk, relay.Get(layout.transpose), chunk.Width());
  });
}

CVMAccessor::CVMAccessor(const PixelPlane& plane, const VRect& rect)
    : buffer_(rect.IsEmpty() ? GRect{} : ToGRect(rect)) {
  if (!rect.IsEmpty()) ReadPlane(plane, buffer_);
}

uint8_t* CVMAccessor::GetMemory() {
  buffer_.Materialize();
  return buffer_.GetBase();
}
