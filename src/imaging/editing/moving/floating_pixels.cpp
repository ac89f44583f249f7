// The image editor's floating piece.
#include <utility>

#include "foundation/exceptions.h"
#include "foundation/regions/grect_tile_iterator.h"
#include "framework/core/progress_scope.h"
#include "imaging/core/image/image.h"
#include "imaging/core/layers/pixel_layer.h"
#include "imaging/core/layers/placed_channel.h"
#include "imaging/editing/image_editor.h"
#include "imaging/editing/layer_editor.h"
#include "imaging/editing/moving/overlay_pixels.h"
#include "imaging/pixels/scaling/transform_handles.h"
#include "imaging/pixels/tiles/scratch_tile.h"

namespace Tamarind {

namespace {

// The pixels stay in their place; new ones are transparent.
ImageTileArray Resized(ImageTileArray pixels, const GRect& bounds) {
  // Each channel is refilled with the edge value that belongs to it, so alpha and colours can grow
  // with different values; equal bounds skip the work.
  if (bounds != pixels.GetBounds())
    pixels.ProcessChannels(
        [&](Channel& channel, uint8_t edge, LProgressScope&) { channel = Resized(channel, bounds, edge); });
  return pixels;
}

// Pixels of the tile outside the piece stay as they are. The scratch tile may be smaller than the
// shared area, so its size sets the step of the loop.
void OverlayPiece(const ImageTileArray& piece, ImageTile& tile) {
  const GRect area = tile.GetBounds().Intersection(piece.GetBounds());
  if (area.IsEmpty()) return;
  StScratchImageSubTile above(area, tile.GetColorSpace(), true);
  for (GRectTileIterator chunk(area, above.GetWidth(), above.GetHeight()); chunk.More(); chunk.Next()) {
    // The last chunks of a row or column can be smaller, and OverlayTile needs both tiles to have
    // the same bounds.
    above.SetBoundsAndRelayout(*chunk);
    piece.ReadTile(above);
    ImageTile beneath = tile.GetPart(*chunk);
    OverlayTile(beneath, above);
  }
}

// The buffer holds that channel of the layer, inside the piece's bounds.
void OverlayPieceChannel(const ImageTileArray& piece, const CLayer& layer, ChannelBuffer& buffer, int channel) {
  // Alpha needs only the union of both transparencies. A colour needs the piece's share in the
  // result, which depends on the layer's alpha too. TurnIntoShares uses up `other`, so that buffer
  // can then take the piece's colour values.
  StScratchChannelBuffer alpha(buffer.GetBounds());
  piece.GetChannel(kAlphaChannel).ReadBuffer(alpha, EdgeMode::kFail);
  if (channel == kAlphaChannel) return OverlayTransparency(buffer, alpha);
  StScratchChannelBuffer other(buffer.GetBounds());
  layer.GetChannelBuffer(other, kAlphaChannel);
  TurnIntoShares(alpha, other);
  piece.GetChannel(channel).ReadBuffer(other, EdgeMode::kFail);
  MixByShares(buffer, other, alpha);
}

// The buffer lies inside the piece's bounds.
void OverlayMaskPiece(const Channel& piece, const Channel& coverage, ChannelBuffer& mask) {
  StScratchChannelBuffer values(mask.GetBounds()), shares(mask.GetBounds());
  piece.ReadBuffer(values, EdgeMode::kFail);
  // The coverage may have other bounds than the values, since SetFloatingMask replaces only the
  // values; so this read must not demand that it fills the rectangle.
  coverage.ReadBuffer(shares, EdgeMode::kDefault);
  MixByShares(mask, values, shares);
}

// A layer grows to take all of a piece, so that nothing is lost; the background keeps its size.
ImageTileArray GetPixelsWithPiece(const PixelLayer& layer, const ImageTileArray& piece) {
  // A layer spanning 0 to 100 with a piece from 80 to 130 grows to 0 to 130; a background stays at
  // 0 to 100 and takes only the piece's first 20 columns.
  const GRect bounds = layer.IsBackground() ? layer.GetBounds() : layer.GetBounds().Union(piece.GetBounds());
  CheckLayerSize(bounds);
  ImageTileArray pixels = Resized(layer.GetPixels(), bounds);
  pixels.ProcessTiles(bounds.Intersection(piece.GetBounds()), [&](ImageTile& tile) {
    OverlayPiece(piece, tile);
    return true;
  });
  return pixels;
}

Channel GetMaskWithPiece(const CLayer& layer, const Channel& piece, const Channel& coverage) {
  const GRect bounds = layer.GetMaskRect().Union(piece.GetBounds());
  CheckLayerSize(bounds);
  // The pixels that the mask gains get the layer's default mask colour, which is what counted
  // there before, so growing alone changes nothing.
  Channel mask = Resized(layer.GetLayerMask(), bounds, layer.GetLayerMaskDefaultColor());
  mask.ProcessTiles(piece.GetBounds(), [&](const GRect& rect, uint8_t* pixels, ptrdiff_t row_bytes) {
    ChannelBuffer part(rect, pixels, row_bytes);
    OverlayMaskPiece(piece, coverage, part);
    return true;
  });
  return mask;
}

bool ShowsAnything(const std::optional<ImageTileArray>& pixels) {
  return pixels && !pixels->IsTransparent(pixels->GetBounds());
}

}  // namespace

// A mask piece and a pixel piece never float together, so a mask that isn't empty decides.
GRect ImageEditor::GetFloatingBounds() const {
  return floating_mask_.IsEmpty() ? floating_pixels_.GetBounds() : floating_mask_.GetBounds();
}

GRect ImageEditor::GetFloatingContentBounds(bool solid) const {
  const Channel& values = HasFloatingMask() ? floating_mask_ : floating_pixels_.GetChannel(kAlphaChannel);
  // A pixel of alpha 100 counts for the loose bounds but not for the solid ones, which ask for
  // more than 127.
  return values.FindBoundsAbove(values.GetBounds(), solid ? 127 : 0);
}

bool ImageEditor::SelectionHoldsLayerPixels() const {
  const CLayer* layer = FindSoleSelectedLayer();
  return layer && ShowsAnything(CopySelectedLayerPixels(layer->GetLayerID()));
}

// Copies the selected part of the layer or its mask into the floating members, then erases the
// source if it is cut. If a cut is asked for and the layer can't be erased, nothing happens at
// all. An empty selection throws before the new piece is stored, though an earlier mask piece may
// have landed by then.
void ImageEditor::FloatSelection(bool cut, const Color& background) {
  CLayer& layer = GetSoleSelectedLayer();
  if (cut && !GetLayerEditor(layer).CanErase()) return;
  const bool of_mask = IsLayerMaskEdited(layer);
  if (of_mask || HasFloatingMask()) DropFloating();  // there is room for one piece
  const Channel selection = selection_;
  const GRect area = GetSelectionBounds();

  const auto pixels = of_mask ? std::nullopt : CopySelectedLayerPixels(layer.GetLayerID());
  if (of_mask ? area.IsEmpty() : !ShowsAnything(pixels))
    NanoTrellis::ThrowOperationFailedText("$$$/Err/Tamarind/General/SelectedAreaIsEmpty=The selected area is empty.");
  if (of_mask) {
    // A mask piece needs two channels: the values, and how strongly the selection covers each of
    // them. Any mask value is a valid one, so the values alone can't tell what belongs to the
    // piece.
    floating_mask_ = Resized(layer.GetLayerMask(), area, layer.GetLayerMaskDefaultColor());
    floating_coverage_ = Resized(selection, area, 0);
  } else {
    if (!dynamic_cast<const PixelLayer*>(&layer)) NanoTrellis::ThrowNullPointerException();  // they could never land
    floating_pixels_ = *pixels;
  }
  floating_layer_id_ = layer.GetLayerID();

  // The piece must hold its copy before this, or it would pick up erased pixels.
  if (cut) GetLayerEditor(layer).Erase(area, selection, background, 255);
  // There is no old place to redraw, so the empty rectangle leaves just the new bounds.
  InvalidateFloating({});
  if (!of_mask) SelectFloatingPixels();
}

void ImageEditor::MoveFloating(GPoint offset) {
  if (!HasFloatingPixels()) return;
  const GRect old_bounds = GetFloatingBounds();
  if (HasFloatingMask()) {
    // Values and coverage have to shift by the same offset, or the coverage would let through the
    // wrong values.
    floating_mask_ = MovedBy(floating_mask_, offset);
    floating_coverage_ = MovedBy(floating_coverage_, offset);
  } else {
    floating_pixels_.SetOrigin(old_bounds.Origin() + offset);
  }
  InvalidateFloating(old_bounds);
}

// Only the old origin is kept: the new pixels' own position is ignored and their size may differ.
// Nothing happens without a pixel piece, and another colour space is refused.
void ImageEditor::SetFloatingPixels(const ImageTileArray& pixels) {
  if (!HasFloatingPixels() || HasFloatingMask()) return;
  NanoTrellis::Require(pixels.GetColorSpace() == floating_pixels_.GetColorSpace());
  const GRect old_bounds = GetFloatingBounds();
  floating_pixels_ = PixelLayer(pixels).GetPixels();  // with alpha
  floating_pixels_.SetOrigin(old_bounds.Origin());
  InvalidateFloating(old_bounds);
}

void ImageEditor::SetFloatingMask(const Channel& mask) {
  if (!HasFloatingMask()) return;
  // An empty mask would make the piece look like a pixel piece to GetFloatingBounds, so it ends
  // the floating instead.
  if (mask.IsEmpty()) return ClearFloating();
  const GRect old_bounds = GetFloatingBounds();
  floating_mask_ = mask;
  floating_mask_.SetOrigin(old_bounds.Origin());
  InvalidateFloating(old_bounds);
}

void ImageEditor::TransformFloating(const PixelTransform& transform, int32_t interpolation, LProgressScope* progress) {
  if (!HasFloatingPixels()) return;
  const GRect old_bounds = GetFloatingBounds();
  if (HasFloatingMask()) {
    // Both transforms work on copies, and the members change only after the second is done, so an
    // exception on the way leaves values and coverage matching.
    Channel mask = floating_mask_, coverage = floating_coverage_;
    const uint8_t outside = image_.GetLayerByID(floating_layer_id_).GetLayerMaskDefaultColor();
    LProgressScope first(progress, 0.5);
    // Outside its old area the mask takes the layer's default colour, while the coverage takes 0,
    // so that what comes in there has no effect.
    transform.TransformPixels(mask, interpolation, true, outside, &first);
    LProgressScope second(progress);
    transform.TransformPixels(coverage, interpolation, transform.KeepsRectangles(), 0, &second);
    floating_mask_ = mask;
    floating_coverage_ = coverage;
  } else {
    ImageTileArray pixels = floating_pixels_;
    transform.TransformPixels(pixels, interpolation, 255, progress);
    // Trims the margins without content that a transform can leave, for instance the corners
    // around a rotated shape.
    floating_pixels_ = Resized(pixels, pixels.GetContentBounds());
  }
  InvalidateFloating(old_bounds);
}

// Lands the piece in its layer; with `keep_floating` it goes on floating as well. The merged
// result is computed while the piece still exists, and the piece is forgotten before the layer
// changes, so that whoever reads the layer then doesn't get the piece laid over it twice.
void ImageEditor::DropFloating(bool keep_floating) {
  if (!HasFloatingPixels()) return;
  CLayer* layer = image_.FindLayerByID(floating_layer_id_);
  auto* pixel_layer = dynamic_cast<PixelLayer*>(layer);
  // A mask piece can land in any kind of layer, a pixel piece only in a pixel layer. Unless it is
  // to be kept, the piece is cleared before the throw, so the next call doesn't fail over it
  // again.
  if (HasFloatingMask() ? !layer : !pixel_layer) {
    if (!keep_floating) ClearFloating();
    NanoTrellis::ThrowNullPointerException();
  }
  if (HasFloatingMask()) {
    if (!layer->HasLayerMask()) return ClearFloating();  // the piece was deleted with the rest
    const Channel mask = GetMaskWithPiece(*layer, floating_mask_, floating_coverage_);
    if (!keep_floating) ForgetFloating();
    layer->SetLayerMask(mask);
  } else {
    const ImageTileArray pixels = GetPixelsWithPiece(*pixel_layer, floating_pixels_);
    if (!keep_floating) ForgetFloating();
    pixel_layer->SetPixels(pixels);
  }
}

void ImageEditor::ClearFloating() {
  // The layer may be gone already, and then the piece's bounds have to do without its effects.
  // They must be read before ForgetFloating, which empties them.
  const CLayer* layer = image_.FindLayerByID(floating_layer_id_);
  const GRect shown = layer ? layer->GetEffectsBounds(GetFloatingBounds()) : GetFloatingBounds();
  ForgetFloating();
  image_.InvalidateRect(shown, true, true, ChangeReason::kWholeImage);
}

void ImageEditor::AdjustLayerTile(ImageTile& tile, LayerID layer) const {
  if (OverridesLayerPixels(layer) && !HasFloatingMask()) OverlayPiece(floating_pixels_, tile);
}

void ImageEditor::AdjustLayerChannel(ChannelBuffer& buffer, LayerID layer, int channel) const {
  // A mask piece changes the mask channel alone, and a pixel piece every channel but that one;
  // other pairs leave the buffer as it is.
  if (!OverridesLayerPixels(layer) || HasFloatingMask() != (channel == kLayerMaskChannel)) return;
  const GRect area = buffer.GetBounds().Intersection(GetFloatingBounds());
  if (area.IsEmpty()) return;
  // The overlay functions need equal bounds, and OverlayPieceChannel may not read outside the
  // piece, so only the shared part is passed on.
  ChannelBuffer part = buffer.GetPartForWriting(area);
  if (HasFloatingMask())
    OverlayMaskPiece(floating_mask_, floating_coverage_, part);
  else
    OverlayPieceChannel(floating_pixels_, image_.GetLayerByID(layer), part, channel);
  // OverlayTransparency may end by setting a constant; this makes sure that the values stand in
  // the pixels themselves.
  part.Materialize();
}

void ImageEditor::AdjustLayerBounds(GRect& bounds, LayerID layer) const {
  if (OverridesLayerPixels(layer) && !HasFloatingMask()) bounds.UnionWith(GetFloatingBounds());
}

// The counterpart of AdjustLayerBounds: each piece widens only the bounds of what it floats over.
void ImageEditor::AdjustLayerMaskBounds(GRect& bounds, LayerID layer) const {
  if (OverridesLayerPixels(layer) && HasFloatingMask()) bounds.UnionWith(GetFloatingBounds());
}

// Needs `floating_layer_id_` to name an existing layer. Covers the old and the new place in one
// rectangle: a piece moved from 0 to 10 over to 30 to 40 redraws 0 to 40, plus the reach of the
// effects.
void ImageEditor::InvalidateFloating(const GRect& old_bounds) {
  const GRect changed = image_.GetLayerByID(floating_layer_id_).GetEffectsBounds(old_bounds.Union(GetFloatingBounds()));
  image_.InvalidateLayer(floating_layer_id_, changed, true, true, ChangeReason::kFloatingPixels);
}

// Redraws nothing, so a caller must invalidate the area or change the layer itself.
void ImageEditor::ForgetFloating() {
  floating_layer_id_ = kNoLayer;
  floating_pixels_ = ImageTileArray(image_.GetColorSpace());
  floating_mask_ = floating_coverage_ = {};
}

}  // namespace Tamarind
