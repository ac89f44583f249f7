#include "foundation/regions/grect_tile_iterator.h"
#include "foundation/values/nearest_color.h"
#include "framework/core/progress_scope.h"
#include "imaging/core/layers/indexed_layer.h"
#include "imaging/core/layers/pixel_layer.h"
#include "imaging/editing/blend_rect.h"
#include "imaging/editing/layer_editor.h"
#include "imaging/pixels/tiles/channel_buffer.h"
#include "imaging/pixels/tiles/scratch_tile.h"

namespace Tamarind {

namespace {

struct Paint {
  GRect rect;
  const Channel& coverage;
  const Color& color;
  BlendMode mode;
  uint8_t opacity;
  LProgressScope* progress = nullptr;
};

// Hands `visit` the coverage of every piece inside `bounds` that has any.
template <class Visit>
void ForEachCoveredPiece(const Paint& paint, const GRect& bounds, int plane_count, Visit visit) {
  const GRect area = paint.rect.Intersection(bounds).Intersection(paint.coverage.GetBounds());
  if (area.IsEmpty()) return;
  const GRect chunk = GetTileChunkRect(area, plane_count);
  int64_t done = 0;
  for (GRectTileIterator piece(area, chunk.Width(), chunk.Height()); piece.More(); piece.Next()) {
    done += (*piece).Area();
    StScratchChannelBuffer coverage(*piece);
    paint.coverage.ReadBuffer(coverage, EdgeMode::kDefault);
    if (coverage.IsAllValue(0)) continue;
    visit(coverage);
    if (paint.progress) paint.progress->SetProgress(double(done) / double(area.Area()));
  }
}

void PaintLayerMask(CLayer& layer, const Paint& paint) {
  const uint8_t gray = paint.color.GetGray8();
  ForEachCoveredPiece(paint, layer.GetMaskRect(), 1, [&](ChannelBuffer& coverage) {
    StScratchChannelBuffer mask(coverage.GetBounds());
    layer.ReadLayerMask(mask);
    mask.Materialize();
    coverage.MultiplyConstant(paint.opacity);
    coverage.Materialize();
    BlendPlaneValueDispatch(mask.GetBounds(), gray, {coverage.GetBase(), coverage.GetRowBytes()},
                            {mask.GetBase(), mask.GetRowBytes()}, paint.mode);
    layer.WriteLayerMask(mask);
  });
}

void PaintPixels(PixelLayer& layer, const Paint& paint, bool preserve_transparency) {
  const ColorSpace* space = layer.GetColorSpace();
  ForEachCoveredPiece(paint, layer.GetBounds(), space->GetChannelCount() + 1, [&](ChannelBuffer& coverage) {
    StScratchImageTile tile(coverage.GetBounds(), space, !preserve_transparency);
    layer.GetTile(tile);
    coverage.MultiplyConstant(paint.opacity);
    tile.CompositeColor(paint.color, coverage, paint.mode);
    layer.WritePixels(tile);
  });
}

void ReplaceWhereCovered(uint8_t* indexes, const uint8_t* coverage, size_t count, uint8_t index) {
  for (size_t i = 0; i < count; ++i) indexes[i] = coverage[i] != 0 ? index : indexes[i];
}

// Indexes can't be blended: however faintly a pixel is covered, it takes the entry that looks most like the paint.
void PaintIndexes(IndexedLayer& layer, const Paint& paint) {
  NativeQuad wanted = paint.color.GetNativeQuadPixel();
  wanted.alpha = paint.opacity;
  const auto index = uint8_t(std::min(FindNearestColorIndex(layer.GetPalette(), wanted), 255));
  ForEachCoveredPiece(paint, layer.GetBounds(), 1, [&](ChannelBuffer& coverage) {
    const GRect& piece = coverage.GetBounds();
    if (coverage.IsConstant()) return layer.FillIndexRect(piece, index);
    StScratchChannelBuffer indexes(piece);
    layer.GetIndexChannel().ReadPixels(piece, indexes.GetBase(), indexes.GetRowBytes());
    for (GPoint row = piece.Origin(); row.y < piece.bottom; ++row.y)
      ReplaceWhereCovered(indexes.GetAddress(row), coverage.GetAddress(row), size_t(piece.Width()), index);
    layer.WriteIndexBuffer(indexes);
  });
}

bool KeepsTransparency(const CLayer& layer) { return layer.IsLocked(LayerLocks::Kind::kTransparency, true); }

}  // namespace

bool LayerEditor::CanFill() const {
  const CLayer& layer = GetLayer();
  if (IsLayerMaskEdited(layer)) return layer.IsPartlyUnlocked();
  if (layer.IsLocked(LayerLocks::Kind::kPixels, true)) return false;
  return dynamic_cast<const PixelLayer*>(&layer) || dynamic_cast<const IndexedLayer*>(&layer);
}

void LayerEditor::Fill(const GRect& rect, const Channel& coverage, const Color& color, BlendMode mode, uint8_t opacity,
                       bool preserve_transparency, LProgressScope* progress) {
  const Paint paint{rect, coverage, color, mode, opacity, progress};
  CLayer& layer = GetLayer();
  if (IsLayerMaskEdited(layer)) {
    PaintLayerMask(layer, paint);
  } else if (auto* pixels = dynamic_cast<PixelLayer*>(&layer)) {
    if (keep_expanded_) layer.ExpandToImage();  // another frame may show it elsewhere
    PaintPixels(*pixels, paint, preserve_transparency || KeepsTransparency(layer));
    const GRect area = rect.Intersection(layer.GetBounds());
    if (!area.IsEmpty()) layer.Invalidate(layer.GetEffectsBounds(area), true, true, ChangeReason::kWholeLayer);
  } else if (auto* indexed = dynamic_cast<IndexedLayer*>(&layer)) {
    PaintIndexes(*indexed, paint);
  }
  if (progress) progress->SetProgress(1);
}

void LayerEditor::Erase(const GRect& rect, const Channel& coverage, const Color& color, uint8_t opacity) {
  CLayer& layer = GetLayer();
  if (IsLayerMaskEdited(layer)) {
    PaintLayerMask(layer, {rect, coverage, color, BlendMode::kNormal, 255});
  } else if (auto* pixels = dynamic_cast<PixelLayer*>(&layer)) {
    const bool paints = KeepsTransparency(layer);
    PaintPixels(*pixels, {rect, coverage, color, paints ? BlendMode::kNormal : BlendMode::kClear, opacity}, paints);
  } else if (auto* indexed = dynamic_cast<IndexedLayer*>(&layer)) {
    PaintIndexes(*indexed, {rect, coverage, color, BlendMode::kNormal, opacity});
  }
}

}  // namespace Tamarind
