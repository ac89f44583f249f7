// The editor's selection of pixels.
#include <utility>

#include "foundation/exceptions.h"
#include "imaging/core/image/image.h"
#include "imaging/editing/image_editor.h"
#include "imaging/editing/layer_editor.h"
#include "imaging/pixels/tiles/channel_buffer.h"

namespace Tamarind {

namespace {

constexpr uint8_t kAlmostFull = 254;

// The same selection in a channel that reaches over `rect`, too.
Channel GrownOver(Channel selection, const GRect& rect) {
  selection.SetBounds(selection.GetBounds().Union(rect));
  return selection;
}

ImageTileArray MakeTiles(const GRect& area, const ColorSpace* space, const TileFiller& fill, LProgressScope* progress) {
  ImageTileArray pixels(area.IsEmpty() ? GRect{} : area, space, 255, 0, true);
  FillTiles(pixels, area, fill, progress);
  return pixels;
}

}  // namespace

Channel GetLayerMaskChannel(const GRect& area, const CLayer& layer) {
  if (!layer.GetImage() || !layer.HasEnabledMask()) return Channel(area, 255);
  return MakeChannel(area, [&](ChannelBuffer& buffer) {
    buffer.SetConstant(255);
    layer.GetImage()->ApplyLayerMasks(buffer, layer, true);
  });
}

const ImageEditor::SelectionBounds& ImageEditor::GetBounds() const {
  if (!selection_bounds_) {
    SelectionBounds bounds{.any = selection_.GetNonZeroBounds()};
    if (!bounds.any.IsEmpty()) bounds.half = selection_.FindBoundsAbove(bounds.any, kHalfSelected);
    if (!bounds.half.IsEmpty() && selection_.IsAllFull(selection_.GetBounds())) bounds.solid = bounds.any;
    selection_bounds_ = bounds;
  }
  return *selection_bounds_;
}

GRect ImageEditor::GetSelectionBounds(uint8_t threshold) const {
  const SelectionBounds& bounds = GetBounds();
  const GRect& around = threshold < kHalfSelected ? bounds.any : bounds.half;
  if (threshold == 0 || threshold == kHalfSelected || around.IsEmpty()) return around;
  if (threshold == kAlmostFull && !bounds.solid.IsEmpty()) return bounds.solid;
  return selection_.FindBoundsAbove(around, threshold);
}

bool ImageEditor::IsSelectionUniformAbove(uint8_t threshold) const {
  if (!HasSelection()) return false;
  if (threshold == kAlmostFull) return GetBounds().solid.Contains(image_.GetBounds());
  return selection_.FindUniformValue(selection_.GetBounds()).value_or(0) > threshold;
}

void ImageEditor::FillSelectionMask(ChannelBuffer& buffer) const {
  if (GetBounds().solid.Contains(buffer.GetBounds()))
    buffer.SetConstant(255);
  else if (!GetBounds().any.Overlaps(buffer.GetBounds()))
    buffer.SetConstant(0);
  else
    selection_.ReadBuffer(buffer, EdgeMode::kDefault);
}

void ImageEditor::ApplySelection(Channel& channel) const {
  const GRect area = GetBounds().any.Intersection(channel.GetBounds());
  if (area.IsEmpty()) return;
  channel.ProcessTiles(area, [this](const GRect& piece, uint8_t* pixels, ptrdiff_t row_bytes) {
    StScratchChannelBuffer selected(piece);
    FillSelectionMask(selected);
    ChannelBuffer values(piece, pixels, row_bytes);
    values.Multiply(selected);
    values.Materialize();
    return true;
  });
}

bool ImageEditor::CanEditSelection(bool refuse_while_floating) const {
  if ((refuse_while_floating && HasFloatingPixels()) || !HasSelection()) return false;
  CLayer* layer = FindSoleSelectedLayer();
  return layer && GetLayerEditor(*layer).CanErase();
}

void ImageEditor::TakeSelection(Channel selection, std::optional<SelectionBounds> bounds) {
  selection_ = std::move(selection);
  selection_bounds_ = bounds;
}

void ImageEditor::ChangeSelection(Channel selection, std::optional<SelectionBounds> bounds) {
  if (HasSelection()) previous_selection_ = selection_;
  TakeSelection(std::move(selection), bounds);
}

void ImageEditor::SelectAll() {
  const GRect canvas = image_.GetBounds();
  TakeSelection(Channel(canvas, 255), SelectionBounds{canvas, canvas, canvas});
  Broadcast(kSelectionPixelsChangedMessage, canvas);
}

void ImageEditor::ForgetSelection() {
  TakeSelection(image_.GetBounds().IsEmpty() ? Channel() : Channel(image_.GetBounds()), SelectionBounds{});
  previous_selection_ = {};
}

void ImageEditor::DeselectAll() {
  ChangeSelection(Channel(image_.GetBounds()), SelectionBounds{});
  Broadcast(kSelectionPixelsChangedMessage, image_.GetBounds());
}

void ImageEditor::Reselect() {
  SetSelection(previous_selection_, ChannelCombineMode::kReplace, kSelectionReplacedMessage);
  previous_selection_ = {};
}

void ImageEditor::InvertSelection() {
  Channel inverted = selection_;
  inverted.SetBounds(image_.GetBounds());
  InvertChannel(inverted);
  ChangeSelection(std::move(inverted), std::nullopt);
  Broadcast(kSelectionPixelsChangedMessage, image_.GetBounds());
}

void ImageEditor::OffsetSelection(GPoint offset) {
  SelectionBounds bounds = GetBounds();
  for (GRect* rect : {&bounds.any, &bounds.half, &bounds.solid})
    if (!rect->IsEmpty()) rect->Offset(offset);
  Channel moved = selection_;
  moved.SetOrigin(moved.GetOrigin() + offset);
  moved.SetBounds(image_.GetBounds().Union(bounds.any));
  ChangeSelection(std::move(moved), bounds);
  Broadcast(kSelectionReplacedMessage, selection_.GetBounds());
}

void ImageEditor::FillSelectionRect(const GRect& rect, uint8_t value) {
  Channel filled = GrownOver(selection_, image_.GetBounds());
  filled.FillRect(rect, value);
  std::optional<SelectionBounds> bounds;
  if (!HasSelection()) {
    const GRect inside = rect.Intersection(filled.GetBounds());
    const auto above = [&](uint8_t threshold) { return value > threshold && !inside.IsEmpty() ? inside : GRect{}; };
    bounds = {above(0), above(kHalfSelected), above(kAlmostFull)};
  }
  ChangeSelection(std::move(filled), bounds);
  Broadcast(kSelectionPixelsChangedMessage, rect);
}

void ImageEditor::WriteSelectionPixels(const GRect& rect, const uint8_t* pixels, ptrdiff_t row_bytes,
                                       ptrdiff_t column_bytes) {
  Channel written = GrownOver(selection_, image_.GetBounds());
  written.WritePixels(rect, pixels, row_bytes, column_bytes);
  ChangeSelection(std::move(written), std::nullopt);
  Broadcast(kSelectionPixelsChangedMessage, rect);
}

void ImageEditor::SetSelection(Channel pixels, ChannelCombineMode mode, std::optional<MessageId> message) {
  // Intersecting, like replacing, also changes what lies outside the new pixels.
  const bool everywhere = mode == ChannelCombineMode::kReplace || mode == ChannelCombineMode::kIntersect;
  const GRect changed = everywhere ? pixels.GetBounds().Union(selection_.GetBounds()) : pixels.GetBounds();
  if (mode == ChannelCombineMode::kReplace) {
    if (pixels.GetBounds() == selection_.GetBounds() && pixels.SharesBodyWith(selection_)) return;
    ChangeSelection(GrownOver(std::move(pixels), image_.GetBounds()), std::nullopt);
  } else {
    Channel combined = GrownOver(selection_, pixels.GetBounds().Union(image_.GetBounds()));
    CombineChannels(pixels, combined, mode);
    ChangeSelection(std::move(combined), std::nullopt);
  }
  if (message) Broadcast(*message, changed);
}

void ImageEditor::SelectFromExtraChannel(int32_t index) { SetSelection(image_.GetChannel(index)); }

void ImageEditor::SelectLayerTransparency(LayerID id, ChannelCombineMode mode, MessageId message) {
  const CLayer& layer = image_.GetLayerByID(id);
  const GRect canvas = image_.GetBounds();
  const bool has_own = layer.HasPixels() && layer.GetLayerType() != LayerType::kFill;
  SetSelection(has_own ? image_.GetLayerTransparency(layer, canvas) : GetLayerMaskChannel(canvas, layer), mode,
               message);
}

void ImageEditor::SelectLayerMask(LayerID id, ChannelCombineMode mode) {
  const CLayer& layer = image_.GetLayerByID(id);
  if (!layer.HasLayerMask())
    NanoTrellis::ThrowOperationFailedText("$$$/Err/Coppice/CImage/NoLayerMask=The layer does not have a layer mask.");
  SetSelection(layer.GetLayerMask(), mode);
}

void ImageEditor::SelectFloatingPixels() {
  if (floating_pixels_.GetBounds().IsEmpty()) return;
  SetSelection(floating_pixels_.GetChannel(kAlphaChannel), ChannelCombineMode::kReplace, kSelectionReplacedMessage);
}

std::optional<ImageTileArray> ImageEditor::CopySelectedLayerPixels(LayerID id, LProgressScope* progress) const {
  if (!HasSelection()) return std::nullopt;
  if (id == floating_layer_id_ && HasFloatingPixels() && !HasFloatingMask()) return floating_pixels_;
  const CLayer& layer = image_.GetLayerByID(id);
  ImageTileArray pixels = MakeTiles(
      layer.GetBounds().Intersection(GetBounds().any), layer.GetColorSpace(),
      [&](ImageTile& tile) { image_.GetLayerTile(tile, layer); }, progress);
  CombineChannels(selection_, pixels.GetChannel(kAlphaChannel), ChannelCombineMode::kIntersect);
  return pixels;
}

std::optional<ImageTileArray> ImageEditor::CopySelectedLayerMask(LayerID id, LProgressScope* progress) const {
  if (!HasSelection()) return std::nullopt;
  const CLayer& layer = image_.GetLayerByID(id);
  const auto fill = [&](ImageTile& tile) {
    for (int channel = kAlphaChannel; channel < tile.GetChannelCount(); ++channel) {
      ChannelBuffer plane(tile, channel);
      if (channel == kAlphaChannel)
        selection_.ReadBuffer(plane, EdgeMode::kDefault);
      else
        layer.ReadLayerMask(plane);
      plane.Materialize();
    }
  };
  ImageTileArray pixels = MakeTiles(GetBounds().any, image_.GetColorSpace(), fill, progress);
  pixels.SetOrigin({});
  return pixels;
}

std::optional<ImageTileArray> ImageEditor::CopyMergedSelection(uint8_t threshold, LProgressScope* progress) const {
  if (!HasSelection()) return std::nullopt;
  ImageTileArray pixels = image_.GetCompositeArea(GetSelectionBounds(threshold), progress);
  ApplySelection(pixels.GetChannel(kAlphaChannel));
  return pixels;
}

}  // namespace Tamarind
