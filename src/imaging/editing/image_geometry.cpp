#include "imaging/editing/image_geometry.h"

#include <cmath>
#include <functional>

#include "foundation/exceptions.h"
#include "framework/core/progress_scope.h"
#include "imaging/core/animation/animation.h"
#include "imaging/core/layers/pixel_layer.h"
#include "imaging/core/layers/placed_channel.h"
#include "imaging/editing/image_editor.h"
#include "imaging/editing/image_merging.h"
#include "imaging/editing/layer_editor.h"
#include "imaging/editing/layer_enumerators.h"
#include "imaging/effects/combine_channels.h"
#include "imaging/pixels/scaling/transform_handles.h"
#include "imaging/pixels/tiles/pixel_exceptions.h"

using namespace Tamarind;

namespace {

// Works on a copy, so that a failure or a cancel in the middle changes nothing.
class Reshaping {
 public:
  // `transform` leads from the old positions to the new ones.
  Reshaping(CImage& image, const GRect& canvas, const FloatMatrix& transform, LProgressScope* progress)
      : image_(image), changed_(image), transform_(transform), progress_(progress) {
    if (canvas.IsEmpty()) throw OutOfImageBounds();
    GetImageEditor(changed_).DropFloating();  // it would stay behind
    changed_.SetSize(canvas.Width(), canvas.Height());
    GetImageEditor(changed_).DeselectAll();
  }

  CImage& GetChanged() { return changed_; }

  void ForEachLayer(const std::function<void(CLayer& layer, LProgressScope& progress)>& change) {
    for (int32_t position = 0; position < changed_.GetLayerCount(); ++position) {
      LProgressScope step = NextStep();
      change(changed_.GetLayer(position), step);
      step.SetProgress(1);
    }
  }
  void ForEachChannel(const std::function<void(Channel& pixels, LProgressScope& progress)>& change) {
    for (int32_t index = 0; index < changed_.GetChannelCount(); ++index) {
      LProgressScope step = NextStep();
      Channel pixels = changed_.GetChannel(index);
      if (!pixels.IsEmpty()) change(pixels, step);
      changed_.SetChannel(index, pixels);
      step.SetProgress(1);
    }
  }

  void Finish() {
    ReleaseHollowBackground(changed_);
    changed_.BroadcastSizeChange(transform_);
    if (progress_) progress_->SetProgress(1);  // the last chance to cancel
    const bool same_size = changed_.GetBounds() == image_.GetBounds();
    image_ = changed_;
    GetImageEditor(image_).TryExpandSoleSelectedLayer();                               // it ends elsewhere by now
    if (same_size) image_.BroadcastMessageNoThrow(kImageSizeChangedMessage, &image_);  // all has moved nevertheless
  }

 private:
  LProgressScope NextStep() {
    return LProgressScope(progress_, double(++steps_) / (changed_.GetLayerCount() + changed_.GetChannelCount()));
  }

  const StFrameEditScope all_frames_;
  CImage& image_;
  CImage changed_;
  FloatMatrix transform_;
  LProgressScope* progress_;
  int32_t steps_ = 0;
};

void MoveWithMasks(CLayer& layer, GPoint offset) {
  GetLayerEditor(layer).OffsetAll(offset);
  if (layer.HasLayerMask()) layer.GrowLayerMaskToImage();
}

// The part of a layer or of its mask, which lie at `place` and reach over `stored`, that a cut leaves: the canvas, and
// what is moved into it by the other frames and the comps.
GRect FindKeptPart(const CLayer& layer, GPoint (CLayerSettings::*place)() const, const GRect& stored,
                   const GRect& canvas) {
  GRect kept = canvas;
  const auto add = [&](const CFrameInfo&, const CLayerSettings& there) {
    const GPoint way_back = (layer.GetSettings().*place)() - (there.*place)();
    kept.UnionWith(canvas.MovedBy(way_back).Intersection(stored));
  };
  GetAnimation(*layer.GetImage()).EnumLayerIn(Animation::Records::kOtherFramesAndComps, layer.GetLayerID(), add);
  return kept;
}

// Where a layer keeps samples. Fills, adjustments and folders are as large as the canvas, the new one by now.
GRect GetStoredBounds(const CLayer& layer) {
  const bool has_samples = layer.HasPixels() && layer.GetLayerType() != LayerType::kFill;
  return has_samples ? layer.GetBounds().Union(layer.GetMaskRect()) : layer.GetMaskRect();
}

void TransformAll(Reshaping& reshaping, const PixelTransform& transform, ResampleMethod method) {
  for (const CLayer* layer : reshaping.GetChanged().GetLayerStack())
    if (const GRect stored = GetStoredBounds(*layer); !stored.IsEmpty()) CheckLayerSize(transform.MapBounds(stored));
  reshaping.ForEachLayer([&](CLayer& layer, LProgressScope& progress) {
    GetLayerEditor(layer).Transform(transform, int32_t(method), true, &progress);
  });
  reshaping.ForEachChannel([&](Channel& pixels, LProgressScope& progress) {
    transform.TransformPixels(pixels, int32_t(method), transform.KeepsRectangles(), 0, &progress);
  });
}

// The layer with the nothing around it, as far as the canvas goes. Where it ends because the canvas does, also in
// another frame, there is nothing to add.
GRect FindScaledArea(const CLayer& layer, const GRect& canvas) {
  const GRect own = layer.GetBounds();
  GRect area = canvas.Union(own);
  const auto fit = [&](const CFrameInfo&, const CLayerSettings& there) {
    const GRect shown = own.MovedBy(there.Origin() - layer.GetOrigin());
    if (shown.left == canvas.left) area.left = own.left;
    if (shown.top == canvas.top) area.top = own.top;
    if (shown.right == canvas.right) area.right = own.right;
    if (shown.bottom == canvas.bottom) area.bottom = own.bottom;
  };
  GetAnimation(*layer.GetImage()).EnumLayerIn(Animation::Records::kOtherFramesAndComps, layer.GetLayerID(), fit);
  return area;
}

// Scaling mixes the nothing around a layer into its edges. Where the layer ends only because the canvas does, it goes
// on as it ends instead.
void ScaleOpacityAtCanvasEdges(const CImage& image, const GRect& canvas, CImage& scaled, const PixelTransform& scaling,
                               ResampleMethod method) {
  for (int32_t position = 0; position < image.GetLayerCount(); ++position) {
    const auto* layer = dynamic_cast<const PixelLayer*>(&image.GetLayer(position));
    if (!layer) continue;
    Channel alpha = Resized(layer->GetPixels().GetChannel(kAlphaChannel), FindScaledArea(*layer, canvas), 0);
    scaling.TransformPixels(alpha, int32_t(method), true, 0);
    auto& scaled_layer = static_cast<PixelLayer&>(scaled.GetLayer(position));
    ImageTileArray pixels = scaled_layer.GetPixels();
    pixels.GetChannel(kAlphaChannel).CopyFrom(alpha, pixels.GetBounds(), pixels.GetBounds().Origin());
    scaled_layer.SetPixels(pixels);
  }
}

void FlipImage(CImage& image, bool horizontal, LProgressScope* progress) {
  const PixelFlip flip(image.GetBounds(), horizontal, !horizontal);
  Reshaping reshaping(image, image.GetBounds(), flip.GetMatrix().value(), progress);
  TransformAll(reshaping, flip, ResampleMethod::kBicubic);
  reshaping.Finish();
}

GRect FindUntrimmed(const ImageTileArray& composite, TrimBasis basis) {
  if (basis == TrimBasis::kTransparent) return composite.GetContentBounds();
  const GRect& canvas = composite.GetBounds();
  const bool left = basis == TrimBasis::kTopLeft || basis == TrimBasis::kBottomLeft;
  const bool top = basis == TrimBasis::kTopLeft || basis == TrimBasis::kTopRight;
  const GPoint corner{left ? canvas.left : canvas.right - 1, top ? canvas.top : canvas.bottom - 1};
  GRect different;
  for (int channel = 0; channel < composite.GetChannelCount(); ++channel) {
    const Channel& pixels = composite.GetChannel(channel);
    different.UnionWith(pixels.FindBoundsNotEqual(canvas, pixels.GetPixel(corner)));
  }
  return different;
}

LayerMove GetPlaces(const CLayer& layer) {
  return {layer.GetLayerID(), layer.GetOrigin(), layer.GetLayerMaskOffset(), layer.GetVectorMaskOffset()};
}

GPoint GetNudgeOffset(NudgeDirection direction, int32_t distance) {
  if (direction == NudgeDirection::kUp) return {0, -distance};
  if (direction == NudgeDirection::kDown) return {0, distance};
  return {direction == NudgeDirection::kRight ? distance : -distance, 0};
}

}  // namespace

GPoint CropImage(CImage& image, const GRect& rect, CropMode mode, LProgressScope* progress) {
  const bool cuts = mode == CropMode::kCutPixels;
  if (rect == image.GetBounds() && !cuts) {
    GetImageEditor(image).DeselectAll();
    image.InvalidateRect(rect, false, false, ChangeReason::kWholeImage);
    return {};
  }
  const GPoint offset = GPoint{} - rect.Origin();
  const GRect canvas = rect.MovedBy(offset);
  Reshaping reshaping(image, canvas, FloatMatrix::Shift(offset.x, offset.y), progress);
  reshaping.ForEachLayer([&](CLayer& layer, LProgressScope&) {
    if (!cuts) return MoveWithMasks(layer, offset);
    const GRect pixels = FindKeptPart(layer, &CLayerSettings::Origin, layer.GetBounds(), rect);
    const GRect mask = FindKeptPart(layer, &CLayerSettings::LayerMaskOffset, layer.GetMaskRect(), rect);
    GetLayerEditor(layer).OffsetAll(offset);
    if (layer.HasLayerMask()) layer.ResizeLayerMask(mask.MovedBy(offset));
    GetLayerEditor(layer).SetPixelBounds(pixels.MovedBy(offset));
  });
  if (cuts && image.HasBackground()) reshaping.GetChanged().SetHasBackground(true);  // it was lost in moving
  reshaping.ForEachChannel([&](Channel& pixels, LProgressScope&) {
    pixels = MovedBy(pixels, offset);
    if (cuts) pixels.SetBounds(pixels.GetBounds().Overlaps(canvas) ? pixels.GetBounds().Intersection(canvas) : GRect{});
  });
  reshaping.Finish();
  return offset;
}

GPoint CropToSelection(CImage& image, CropMode mode, LProgressScope* progress) {
  ImageEditor& editor = GetImageEditor(image);
  const GRect area = editor.GetSelectionBounds().Intersection(image.GetBounds());
  if (area.IsEmpty()) return {};
  const Channel selection = editor.GetSelection();
  const GPoint offset = CropImage(image, area, mode, progress);
  editor.SetSelection(MovedBy(selection, offset), ChannelCombineMode::kReplace, std::nullopt);
  GRect canvas = image.GetBounds();
  image.BroadcastMessageNoThrow(kSelectionPixelsChangedMessage, &canvas);
  return offset;
}

GPoint Trim(CImage& image, TrimBasis basis, CropMode mode, TrimSides sides, LProgressScope* progress) {
  const GRect canvas = image.GetBounds();
  if (canvas.IsEmpty()) return {};
  LProgressScope looking(progress, 0.2);
  const GRect content = FindUntrimmed(image.GetComposite(&looking), basis);
  const GRect kept{sides.left ? content.left : canvas.left, sides.top ? content.top : canvas.top,
                   sides.right ? content.right : canvas.right, sides.bottom ? content.bottom : canvas.bottom};
  if (content.IsEmpty() || (kept == canvas && mode == CropMode::kKeepPixels)) return {};
  LProgressScope cropping(progress);
  return CropImage(image, kept, mode, &cropping);
}

void ResizeCanvas(CImage& image, int32_t width, int32_t height, GPoint offset, const Color& background,
                  LProgressScope* progress) {
  const GRect canvas = GRect::FromSize(width, height);
  if (canvas == image.GetBounds() && offset == GPoint{}) return;
  CheckLayerSize(canvas);
  Reshaping reshaping(image, canvas, FloatMatrix::Shift(offset.x, offset.y), progress);
  reshaping.ForEachLayer([&](CLayer& layer, LProgressScope&) { MoveWithMasks(layer, offset); });
  reshaping.ForEachChannel([&](Channel& pixels, LProgressScope&) { pixels = MovedBy(pixels, offset); });
  if (image.HasBackground()) {
    auto* bottom = dynamic_cast<PixelLayer*>(&reshaping.GetChanged().GetLayer(0));
    if (!bottom) NanoTrellis::ThrowNullPointerException();
    ImageTileArray pixels(canvas, bottom->GetColorSpace(), background, 255, true);
    ImageTileArray old = bottom->GetPixels();
    PutMatteBehind(old, background);
    const GRect kept = old.GetBounds().Intersection(canvas);
    if (!kept.IsEmpty()) pixels.CopyFrom(old, kept, kept.Origin());
    bottom->SetPixels(pixels);
    reshaping.GetChanged().SetHasBackground(true);
  }
  reshaping.Finish();
}

void ResizeImage(CImage& image, int32_t width, int32_t height, ResampleMethod method, LProgressScope* progress) {
  if (progress) progress->SetProgress(0.001);  // shows at once that something goes on
  const GRect canvas = GRect::FromSize(width, height);
  if (canvas.IsEmpty() || image.GetBounds().IsEmpty()) throw OutOfImageBounds();
  CheckLayerSize(canvas);
  const ScalingTransform scaling(image.GetBounds(), canvas);
  Reshaping reshaping(image, canvas, scaling.GetMatrix().value(), progress);
  const CImage before(reshaping.GetChanged());
  TransformAll(reshaping, scaling, method);
  ScaleOpacityAtCanvasEdges(before, image.GetBounds(), reshaping.GetChanged(), scaling, method);
  GetImageEditor(reshaping.GetChanged()).ForgetSelection();
  reshaping.Finish();
}

void RotateImage(CImage& image, double degrees, ResampleMethod method, LProgressScope* progress) {
  NanoTrellis::Require(std::isfinite(degrees));
  degrees = std::fmod(degrees, 360);
  const FloatMatrix turn = FloatMatrix::Rotate(degrees);
  CornerQuad corners = QuadFromRect(image.GetBounds());
  corners.TransformQuad(turn);
  const FloatRect around = corners.GetBounds();
  const FloatMatrix shift = FloatMatrix::Shift(-std::floor(around.left), -std::floor(around.top));
  corners.TransformQuad(shift);
  const GRect canvas =
      GRect::FromSize(int32_t(std::ceil(around.right) + shift.tx), int32_t(std::ceil(around.bottom) + shift.ty));
  CheckLayerSize(canvas);

  Reshaping reshaping(image, canvas, turn.Concat(shift), progress);
  TransformAll(reshaping, DistortTransform(image.GetBounds(), corners, DistortMode::kAffine), method);
  reshaping.Finish();
}

void FlipImageHorizontal(CImage& image, LProgressScope* progress) { FlipImage(image, true, progress); }

void FlipImageVertical(CImage& image, LProgressScope* progress) { FlipImage(image, false, progress); }

void TransformSelected(CImage& image, const PixelTransform& transform, ResampleMethod method,
                       LProgressScope* progress) {
  ImageEditor& editor = GetImageEditor(image);
  if (editor.HasFloatingPixels())
    editor.TransformFloating(transform, int32_t(method), progress);
  else if (editor.GetSelectedLayerCount() > 0)
    TransformSelectionLinkedLayers(image, editor.GetSelectedLayers(), transform, method, progress);
}

void TransformSelectionLinkedLayers(CImage& image, const LayerIDList& ids, const PixelTransform& transform,
                                    ResampleMethod method, LProgressScope* progress) {
  const Layers layers = CollectSelectionLinkedLayers(image, ids);
  const StFrameEditScope all_frames;
  const CImage before(image);
  try {
    const StStopBroadcasting silence(image);
    std::vector<LayerMove> moves;
    for (CLayer* layer : layers) {
      LProgressScope step(progress, double(moves.size() + 1) / double(layers.size()));
      const LayerMove old = GetPlaces(*layer);
      GetLayerEditor(*layer).Transform(transform, int32_t(method), false, &step);
      const LayerMove now = GetPlaces(*layer);
      // A new vector mask has told of its place itself.
      moves.push_back({old.layer, old.origin - now.origin, old.layer_mask - now.layer_mask, {}});
    }
    image.NotifyLayersMoved(moves);
    ReleaseHollowBackground(image);
  } catch (...) {
    image = before;
    throw;
  }
  GetImageEditor(image).TryExpandSoleSelectedLayer();
  image.InvalidateRect(image.GetBounds(), true, true, ChangeReason::kTransform);
}

void NudgeLayer(CImage& image, LayerID id, NudgeDirection direction, int32_t distance) {
  CLayer& nudged = image.GetLayerByID(id);
  const bool mask_alone = IsLayerMaskEdited(nudged) && !nudged.IsLayerMaskLinked();
  const StInvalDefer one_report(image);
  for (CLayer* layer : mask_alone ? Layers{&nudged} : CollectLinkedLayers(nudged)) {
    LayerEditor& editor = GetLayerEditor(*layer);
    editor.BeginEdit();
    editor.Offset(GetNudgeOffset(direction, distance));
    editor.EndEdit();
  }
}

void NudgeSelection(CImage& image, NudgeDirection direction, int32_t distance) {
  GetImageEditor(image).OffsetSelection(GetNudgeOffset(direction, distance));
}
