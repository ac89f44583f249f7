#pragma once

#include <cstddef>
#include <cstdint>

#include "imaging/core/layers/layer_extension.h"
#include "imaging/suites/blend_mode.h"

class CImage;
class LProgressScope;
enum class ResampleMethod : int32_t;

namespace Tamarind {

class Channel;
class Color;
class PixelTransform;

// Goes along with every layer and changes its place, shape and pixels, whatever its kind. The layer's edit target and
// its links decide which of content, layer mask and vector mask take part. Only pixel layers and indexed layers have
// content to change; indexes are never mixed.
//
// A failure takes no step back: edit a copy of the image where that matters.
class LayerEditor : public LayerExtension {
 public:
  using LayerExtension::LayerExtension;

  // The editor of a copy starts afresh.
  std::unique_ptr<LayerExtension> Clone(CLayer& new_layer) const override;
  void Assign(const LayerExtension&) override {}
  void AddBounds(GRect& bounds) const override;

  // A move: BeginEdit(), any number of offsets, EndEdit(). A mask moves when it is the target or linked; the content
  // stays when a mask that isn't linked is the target.
  void BeginEdit();
  void Offset(GPoint delta);
  void EndEdit();  // the mask that moved covers the image again, and so does an expanded layer
  void OffsetAll(GPoint delta);

  // What a transform changes; with `force`, all that the layer has.
  bool ContentFollows(bool force) const;
  bool LayerMaskFollows(bool force) const;
  bool VectorMaskFollows(bool force) const;
  // `interpolation` is that of PixelTransform::TransformPixels().
  void Transform(const PixelTransform& transform, int32_t interpolation, bool force,
                 LProgressScope* progress = nullptr);
  void SetBounds(const GRect& rect, LProgressScope* progress = nullptr);  // crops or extends pixels and layer mask

  // The content alone.
  void TransformContent(const PixelTransform& transform, int32_t interpolation, LProgressScope* progress = nullptr);
  void Resample(double scale_x, double scale_y, ResampleMethod method, LProgressScope* progress = nullptr);
  void Rotate(GPoint center, double degrees, bool interpolate, LProgressScope* progress = nullptr);
  void SetPixelBounds(const GRect& rect, LProgressScope* progress = nullptr);

  // Between these two the layer has pixels all over the image, also after a move.
  void ExpandToImage();
  void TrimToContent();
  void TakeExpansionOf(const LayerEditor& original) { keep_expanded_ = original.keep_expanded_; }  // for a copied image

  // Between these two, gradients that are aligned with the layer stay where they are.
  void BeginBoundsTracking();
  void EndBoundsTracking();

  // Both paint the edit target inside `rect` as far as `coverage` says, a layer mask in the grey of the colour. Erasing
  // takes opacity away; it paints `color` only where that can't be done.
  bool CanFill() const;
  bool CanErase() const { return CanFill(); }
  void Fill(const GRect& rect, const Channel& coverage, const Color& color, BlendMode mode, uint8_t opacity,
            bool preserve_transparency, LProgressScope* progress = nullptr);
  void Erase(const GRect& rect, const Channel& coverage, const Color& color, uint8_t opacity);

 protected:
  // For the editor of a kind of layer that must follow an edit. The first three are left out when only a mask moves.
  virtual void EditBegun() {}
  virtual void ContentMoved(GPoint /*delta*/) {}
  virtual void EditEnded() {}
  virtual void TrackingBegun() {}
  virtual void TrackingEnded() {}

 private:
  void ReportReshaping(const GRect& old_reach);

  bool keep_expanded_ = false;
  GRect tracked_bounds_;  // empty unless they are being tracked
};

size_t RegisterLayerEditor();                // answers the slot, for editors of other kinds
LayerEditor& GetLayerEditor(CLayer& layer);  // fails for a layer that was made before that

bool IsLayerMaskEdited(const CLayer& layer);  // it has one, and that is the target

// What LayerEditor::Offset() would move if the layer had the links of other settings; null stands for its own.
bool ContentFollowsSettings(const CLayer& layer, const CLayerSettings* settings);
bool LayerMaskFollowsSettings(const CLayer& layer, const CLayerSettings* settings);
// Moves settings for a layer of the image, such as those of a frame, as the layer would move.
void OffsetLayerSettings(const CImage& image, CLayerSettings& settings, GPoint delta);

}  // namespace Tamarind
