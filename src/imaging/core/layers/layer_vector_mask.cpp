#include "foundation/rounding.h"
#include "imaging/core/animation/frame_edit_scope.h"
#include "imaging/core/image/image.h"
#include "imaging/core/layers/layer.h"
#include "imaging/geometry/paths/vector_path.h"
#include "imaging/pixels/tiles/channel_buffer.h"
#include "imaging/suites/memory/memory_suite.h"

using Tamarind::ChannelBuffer;

namespace {

// Where a path is said to lie: the top-left corner of its anchors and control points.
GPoint GetPlaceOf(const VDPathRef& path) {
  if (!path) return {};
  FloatRect points = FloatRect::Absent();
  for (const VDPathComponent& component : path->GetComponents())
    for (const VDSubPath& subpath : component.GetSubPaths())
      for (const VDPathKnot& knot : subpath.GetKnots())
        for (FloatPoint point : {knot.in, knot.anchor, knot.out}) points.Include(point);
  return {.x = RoundToLong(points.left), .y = RoundToLong(points.top)};
}

}  // namespace

void CLayer::ApplyVectorMask(ChannelBuffer& buffer) const {
  if (!HasVectorMask() || buffer.IsConstant(0)) return;
  const VDPath& path = *GetVectorMask();
  const GRect& rect = buffer.GetBounds();
  if (!rect.Overlaps(ToGRect(GetPathBoundsRect(path)))) {
    if (path.GetBounds().starts_filled == IsVectorMaskInverted()) buffer.SetConstant(0);
    return;
  }
  StScratchBuffer memory(size_t(rect.Area()));
  RenderShapeIntoBuffer(path, memory.data(), ToVRect(rect), rect.Width());
  if (IsVectorMaskInverted())
    MemorySuite::InvertRect(memory.data(), memory.data(), rect.Height(), rect.Width(), rect.Width(), rect.Width());
  buffer.Multiply(ChannelBuffer(rect, memory.data(), rect.Width()));
}

void CLayer::SyncVectorMaskOffset() { state_.settings.SetVectorMaskOffset(GetPlaceOf(GetVectorMask())); }

// The distance is taken from the settings, not from the path: a half rounds another way on the other side of zero, and
// the path would creep.
void CLayer::MoveVectorMaskTo(GPoint offset) {
  if (!HasVectorMask() || offset == GetVectorMaskOffset()) return;
  const auto moved = std::make_shared<VDPath>(*GetVectorMask());
  moved->Offset(FloatPoint::From(ToVPoint(offset)) - FloatPoint::From(ToVPoint(GetVectorMaskOffset())));
  state_.vector_mask = moved;
}

void CLayer::InitVectorMask(VDPathRef path, bool inverted) {
  state_.settings.SetVectorMaskInverted(inverted);
  state_.vector_mask = std::move(path);
  SyncVectorMaskOffset();
}

void CLayer::SetVectorMask(VDPathRef path) {
  const StFrameEditScope all_frames;  // nobody must take the new place for a move, and move them again
  ChangeLayer(ChangeReason::kVectorMask, [&] {
    const GPoint old_place = GetVectorMaskOffset();
    if (!path) state_.settings.ForgetVectorMask();
    InitVectorMask(std::move(path), IsVectorMaskInverted());
    // Frames name the place of the old path, and would put the new one there.
    const Tamarind::LayerMove move{.layer = GetLayerID(), .vector_mask = old_place - GetVectorMaskOffset()};
    if (image_ && move.vector_mask != GPoint{}) image_->NotifyLayersMoved({&move, 1});
  });
}

void CLayer::DeleteVectorMask() {
  if (!HasVectorMask()) return;
  SetVectorMaskTarget(false);
  SetVectorMask(nullptr);
}

void CLayer::SetVectorMaskEnabled(bool enabled) {
  ChangeSettings(ChangeReason::kVectorMask, false, [&](CLayerSettings& own) { own.SetVectorMaskEnabled(enabled); });
}

void CLayer::SetVectorMaskInverted(bool inverted) {
  ChangeSettings(ChangeReason::kVectorMask, false, [&](CLayerSettings& own) { own.SetVectorMaskInverted(inverted); });
}

void CLayer::SetVectorMaskOffset(GPoint offset) {
  ChangeSettings(ChangeReason::kVectorMask, false, [&](CLayerSettings& own) { own.SetVectorMaskOffset(offset); });
}

void CLayer::SetVectorMaskLinked(bool linked) {
  if (linked == IsVectorMaskLinked()) return;
  state_.settings.SetVectorMaskLinked(linked);
  ReportLinkChange(ChangeReason::kVectorMask);
}

void CLayer::SetVectorMaskTarget(bool target) {
  if (target == IsVectorMaskTarget()) return;
  if (target) SetLayerMaskTarget(false);
  state_.edit_target = target ? EditTarget::kVectorMask : EditTarget::kContent;
  Invalidate({}, false, false, ChangeReason::kVectorMask);
}
