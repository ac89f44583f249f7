#include "imaging/editing/image_geometry.h"

#include <algorithm>
#include <functional>

#include "foundation/exceptions.h"
#include "foundation/rounding.h"
#include "framework/core/progress_scope.h"
#include "imaging/core/layers/pixel_layer.h"
#include "imaging/core/pixels/pixel_exceptions.h"

using Tamarind::Channel;
using Tamarind::PixelLayer;

namespace {

// Works on a copy, so that a failure or a cancel in the middle changes nothing.
class Resizing {
 public:
  Resizing(CImage& image, int32_t width, int32_t height, LProgressScope* progress)
      : image_(image), changed_(image), progress_(progress), has_background_(image.HasBackground()) {
    if (width < 1 || height < 1) throw Tamarind::OutOfImageBounds();
    changed_.SetSize(width, height);
  }

  void ForEachLayer(const std::function<void(CLayer& layer, LProgressScope& progress)>& change) {
    for (int32_t position = 0; position < changed_.GetLayerCount(); ++position) {
      LProgressScope step = NextStep();
      change(changed_.GetLayer(position), step);
      step.SetProgress(1);
    }
  }
  void ForEachChannel(const std::function<Channel(Channel pixels, LProgressScope& progress)>& change) {
    for (int32_t index = 0; index < changed_.GetChannelCount(); ++index) {
      LProgressScope step = NextStep();
      changed_.SetChannel(index, change(changed_.GetChannel(index), step));
      step.SetProgress(1);
    }
  }

  const CImage& GetChanged() const { return changed_; }
  bool HasBackground() const { return has_background_; }

  void Finish(const FloatMatrix& transform) {
    if (has_background_) changed_.SetHasBackground(true);  // moving it made it an ordinary layer
    changed_.BroadcastSizeChange(transform);
    image_ = changed_;
    if (progress_) progress_->SetProgress(1);
  }

 private:
  LProgressScope NextStep() {
    return LProgressScope(progress_, double(++steps_) / (changed_.GetLayerCount() + changed_.GetChannelCount()));
  }

  CImage& image_;
  CImage changed_;
  LProgressScope* progress_;
  bool has_background_;
  int32_t steps_ = 0;
};

void MoveWithMask(CLayer& layer, GPoint offset) {
  layer.OffsetOrigins(offset);
  if (layer.HasLayerMask()) layer.SetLayerMaskOffset(layer.GetLayerMaskOffset() + offset);
}

Channel Cut(const Channel& pixels, const GRect& rect) {
  const GRect kept = pixels.GetBounds().Intersection(rect);
  if (kept.IsEmpty()) return {};
  Channel cut(kept);
  cut.CopyFrom(pixels, kept, kept.Origin());
  return cut;
}

Channel MoveChannel(Channel pixels, GPoint offset) {
  pixels.SetOrigin(pixels.GetOrigin() + offset);
  return pixels;
}

}  // namespace

void CropImage(CImage& image, const GRect& rect, CropMode mode, LProgressScope* progress) {
  if (rect.IsEmpty()) throw Tamarind::OutOfImageBounds();
  const GPoint offset = GPoint{} - rect.Origin();
  Resizing resizing(image, rect.Width(), rect.Height(), progress);
  const GRect canvas = resizing.GetChanged().GetBounds();
  resizing.ForEachLayer([&](CLayer& layer, LProgressScope&) {
    MoveWithMask(layer, offset);
    if (mode == CropMode::kKeepPixels) return;
    if (layer.HasLayerMask()) layer.ResizeLayerMask(canvas);
    layer.SetPixelBounds(canvas);
  });
  resizing.ForEachChannel([&](Channel pixels, LProgressScope&) {
    const Channel moved = MoveChannel(std::move(pixels), offset);
    return mode == CropMode::kKeepPixels ? moved : Cut(moved, canvas);
  });
  resizing.Finish(FloatMatrix::Shift(offset.x, offset.y));
}

void ResizeCanvas(CImage& image, int32_t width, int32_t height, GPoint offset, const Tamarind::Color& background,
                  LProgressScope* progress) {
  if (width == image.GetWidth() && height == image.GetHeight() && offset == GPoint{}) return;
  Resizing resizing(image, width, height, progress);
  const GRect canvas = resizing.GetChanged().GetBounds();
  const CLayer* bottom = resizing.HasBackground() ? &resizing.GetChanged().GetLayer(0) : nullptr;
  resizing.ForEachLayer([&](CLayer& layer, LProgressScope&) {
    MoveWithMask(layer, offset);
    if (&layer != bottom) return;
    auto& pixel_layer = dynamic_cast<PixelLayer&>(layer);
    const Tamarind::ImageTileArray old_pixels = pixel_layer.GetPixels();
    Tamarind::ImageTileArray pixels(canvas, layer.GetColorSpace(), background, 255, true);
    const GRect kept = old_pixels.GetBounds().Intersection(canvas);
    if (!kept.IsEmpty()) pixels.CopyFrom(old_pixels, kept, kept.Origin());
    pixel_layer.SetPixels(pixels);
  });
  resizing.ForEachChannel([&](Channel pixels, LProgressScope&) { return MoveChannel(std::move(pixels), offset); });
  resizing.Finish(FloatMatrix::Shift(offset.x, offset.y));
}

void ResizeImage(CImage& image, int32_t width, int32_t height, ResampleMethod method, LProgressScope* progress) {
  Resizing resizing(image, width, height, progress);
  const double scale_x = double(width) / image.GetWidth(), scale_y = double(height) / image.GetHeight();
  const auto map = [&](const GRect& rect) {
    const int32_t left = RoundToLong(rect.left * scale_x), top = RoundToLong(rect.top * scale_y);
    const GRect mapped{left, top, std::max(RoundToLong(rect.right * scale_x), left + 1),
                       std::max(RoundToLong(rect.bottom * scale_y), top + 1)};
    if (mapped.Width() > kMaxImageSide || mapped.Height() > kMaxImageSide)
      NanoTrellis::ThrowOperationFailedText("$$$/Err/ImageTooLarge=The result would make the image too big.");
    return mapped;
  };
  map(image.GetBounds());  // the image has the same limit as its layers
  resizing.ForEachLayer([&](CLayer& layer, LProgressScope& layer_progress) {
    if (layer.HasLayerMask()) {
      const Channel mask = layer.GetLayerMask();
      layer.SetLayerMask(ResampleChannel(mask, mask.GetBounds(), map(mask.GetBounds()), method));
    }
    layer.ScalePixels(map(layer.GetBounds()), method, &layer_progress);
  });
  resizing.ForEachChannel([&](const Channel& pixels, LProgressScope& channel_progress) {
    return ResampleChannel(pixels, pixels.GetBounds(), map(pixels.GetBounds()), method, &channel_progress);
  });
  resizing.Finish(FloatMatrix::Scale(scale_x, scale_y));
}
