#pragma once

#include <cstddef>
#include <cstdint>
#include <memory>
#include <optional>
#include <span>

#include "foundation/regions/gregion.h"
#include "foundation/text/four_char_code.h"
#include "framework/core/message_id.h"
#include "imaging/core/image/image_extension.h"
#include "imaging/core/image/layer_id_list.h"
#include "imaging/effects/combine_channels.h"
#include "imaging/pixels/tiles/image_tile_array.h"

class LProgressScope;

namespace Tamarind {

class PixelTransform;
class TrackerCompositor;
enum class TrackingMode : uint32_t;

// What the image broadcasts for its editor.
MessageId GetLayerSelectionChangedMessage();                                // ImageEditor*
inline constexpr MessageId kSelectionPixelsChangedMessage{FourCC("ime0")};  // GRect*: where
inline constexpr MessageId kSelectionReplacedMessage{FourCC("ime1")};       // GRect*; also when it was moved

// What editing needs to know beyond the image itself: the layers that commands act on, the selection of pixels, and a
// piece that floats over a layer. Every image has one, and a copy of the image has the same state. Commands that change
// the image as a whole are in `image_geometry.h` and `image_merging.h`.
//
// A layer that is selected alone is kept as large as the canvas, so that it can be painted anywhere, and is trimmed to
// its content when that ends.
class ImageEditor : public ImageExtension {
 public:
  explicit ImageEditor(CImage& image);

  CImage& GetImage() const { return image_; }

  // The selected layers. An index outside the list fails, and so does asking for the sole one when there is none.
  const LayerIDList& GetSelectedLayers() const { return selected_layers_; }
  int32_t GetSelectedLayerCount() const { return selected_layers_.GetCount(); }
  bool IsLayerIDSelected(LayerID id) const { return selected_layers_.Contains(id); }
  LayerID GetSelectedLayerID(int32_t index) const;
  CLayer& GetSelectedLayer(int32_t index) const;
  LayerID GetSoleSelectedLayerID() const;
  CLayer& GetSoleSelectedLayer() const;
  CLayer* FindSoleSelectedLayer() const;  // null unless exactly one is selected
  bool CanDeleteSelectedLayers() const;
  int32_t GetSelectedGroupDepth() const;  // how many levels of groups the selected layers bring along

  // Group ends are never selected. Any change drops what floats.
  void SetSelectedLayers(LayerIDList layers);
  void SelectLayer(LayerID id, bool select = true);
  void DeselectLayer(LayerID id) { SelectLayer(id, false); }
  void DeselectAllLayers();
  void SelectOnlyLayer(LayerID id) { SetSelectedLayers({id}); }
  void SelectOnlyLayerAt(int32_t position);
  void SelectOnlyEnclosingGroup(const CLayer& layer);  // or the layer itself, outside all groups

  void TrimSoleSelectedLayer();
  void ExpandSoleSelectedLayer();
  void TryExpandSoleSelectedLayer() noexcept;  // ends an edit of the stack or the canvas; a failure leaves it smaller
  // Gives the frames of a set these `SettingsGroups` of the layer that is selected alone, if one is.
  void PropagateSelectedLayer(uint32_t groups, FrameSetID set = kCurrentFrameSet);

  // The selection: how much of each pixel is selected, 0 outside the channel. Thresholds count the values above them.
  const Channel& GetSelection() const { return selection_; }
  static constexpr uint8_t kHalfSelected = 127;  // the outline runs around what is above
  bool HasSelection() const { return !GetBounds().any.IsEmpty(); }
  GRect GetSelectionBounds(uint8_t threshold = 0) const;
  bool HasSelectionAbove(uint8_t threshold) const { return !GetSelectionBounds(threshold).IsEmpty(); }
  bool IsSelectionUniformAbove(uint8_t threshold) const;
  uint8_t GetSelectionPixel(GPoint point) const { return selection_.GetPixel(point, EdgeMode::kDefault); }
  void FillSelectionMask(ChannelBuffer& buffer) const;
  void ApplySelection(Channel& channel) const;  // multiplies it, inside the bounds of the selection
  bool CanEditSelection(bool refuse_while_floating) const;
  bool CanReselect() const { return !HasSelection() && !previous_selection_.IsEmpty(); }

  // All changes but the first two keep what was selected before for Reselect().
  void SelectAll();
  void ForgetSelection();  // also the one before, and without a message
  void DeselectAll();
  void Reselect();
  void InvertSelection();  // inside the canvas
  void OffsetSelection(GPoint offset);
  void FillSelectionRect(const GRect& rect, uint8_t value);
  void WriteSelectionPixels(const GRect& rect, const uint8_t* pixels, ptrdiff_t row_bytes, ptrdiff_t column_bytes = 1);
  void SetSelection(Channel pixels, ChannelCombineMode mode = ChannelCombineMode::kReplace,
                    std::optional<MessageId> message = kSelectionPixelsChangedMessage);
  void SelectFromExtraChannel(int32_t index);
  // When a layer has no transparency of its own, its masks count.
  void SelectLayerTransparency(LayerID id, ChannelCombineMode mode, MessageId message = kSelectionPixelsChangedMessage);
  void SelectLayerMask(LayerID id, ChannelCombineMode mode);
  void SelectFloatingPixels();

  // Copies with the selection in their transparency; nothing without a selection.
  std::optional<ImageTileArray> CopySelectedLayerPixels(LayerID id, LProgressScope* progress = nullptr) const;
  std::optional<ImageTileArray> CopySelectedLayerMask(LayerID id, LProgressScope* progress = nullptr) const;  // at 0, 0
  std::optional<ImageTileArray> CopyMergedSelection(uint8_t threshold, LProgressScope* progress = nullptr) const;

  // A piece of a layer, or of its mask, that was lifted off and shows over it until it is dropped.
  bool HasFloatingPixels() const { return floating_layer_id_ != kNoLayer; }
  bool HasFloatingMask() const { return HasFloatingPixels() && !floating_mask_.IsEmpty(); }
  LayerID GetFloatingLayerID() const { return floating_layer_id_; }
  const ImageTileArray& GetFloatingPixels() const { return floating_pixels_; }
  const Channel& GetFloatingMask() const { return floating_mask_; }
  GRect GetFloatingBounds() const;
  GRect GetFloatingContentBounds(bool solid) const;  // of the values above 0, or above 127
  bool SelectionHoldsLayerPixels() const;
  // Lifts the selected part of the sole selected layer's edit target, or a copy of it. Where a cut can't leave a hole
  // it leaves the colour. Throws when that part is transparent.
  void FloatSelection(bool cut, const Color& background = Color(255, 255, 255));
  void MoveFloating(GPoint offset);
  void SetFloatingPixels(const ImageTileArray& pixels);  // these two go to the top-left corner of what they replace
  void SetFloatingMask(const Channel& mask);
  void TransformFloating(const PixelTransform& transform, int32_t interpolation, LProgressScope* progress = nullptr);
  // Writes the piece into its layer. When that fails it goes on floating, unless the layer is gone.
  void DropFloating(bool keep_floating = false);
  void ClearFloating();  // throws it away

  // Dragging layers: while it lasts the image shows them through a TrackerCompositor, if their masks move along.
  void BeginLayerTracking(std::span<CLayer* const> layers, TrackingMode mode, uint8_t ghost_opacity = 255);
  void MoveTrackedLayers(std::span<CLayer* const> layers, GPoint offset);
  void EndLayerTracking(std::span<CLayer* const> layers);

  // ImageExtension
  std::unique_ptr<ImageExtension> Clone(CImage& new_image) const override;
  void Assign(const ImageExtension& other) override;
  void BroadcastPendingChanges() override;
  void ImageWillRemoveLayer(CLayer& layer) override;
  void CommitEdits() override { DropFloating(); }
  bool OverridesLayerPixels(LayerID layer) const override { return HasFloatingPixels() && layer == floating_layer_id_; }
  void AdjustLayerTile(ImageTile& tile, LayerID layer) const override;
  void AdjustLayerChannel(ChannelBuffer& buffer, LayerID layer, int channel) const override;
  void AdjustLayerBounds(GRect& bounds, LayerID layer) const override;
  void AdjustLayerMaskBounds(GRect& bounds, LayerID layer) const override;

 private:
  struct SelectionBounds {
    GRect any = {};    // of the values above 0
    GRect half = {};   // of those above 127
    GRect solid = {};  // of those that are 255, when that is known to be all inside it; else empty
  };

  ImageEditor(const ImageEditor& other, CImage& image);

  void TakeStateOf(const ImageEditor& other);
  const SelectionBounds& GetBounds() const;
  // Without `bounds` they are found when next asked for. The second keeps what was selected for Reselect().
  void TakeSelection(Channel selection, std::optional<SelectionBounds> bounds);
  void ChangeSelection(Channel selection, std::optional<SelectionBounds> bounds);
  void Broadcast(MessageId message, GRect area);
  void InvalidateFloating(const GRect& old_bounds);  // and where it is now
  void ForgetFloating();

  CImage& image_;
  LayerIDList selected_layers_;

  Channel selection_;
  Channel previous_selection_;
  mutable std::optional<SelectionBounds> selection_bounds_ = SelectionBounds{};  // so no query is for other threads

  LayerID floating_layer_id_ = kNoLayer;
  ImageTileArray floating_pixels_;  // either these are in use
  Channel floating_mask_;           // or these two
  Channel floating_coverage_;
  std::shared_ptr<TrackerCompositor> compositor_;  // while layers are being dragged; not part of a copy

  // What an assignment has changed, until it is complete.
  bool layers_changed_pending_ = false;
  std::optional<GRect> selection_change_pending_;
};

void RegisterImageEditor();  // by RegisterEditing()

ImageEditor* FindImageEditor(CImage& image);  // null for an image that was made before the registration
ImageEditor& GetImageEditor(CImage& image);
const ImageEditor& GetImageEditor(const CImage& image);

// What the enabled masks of a layer let through, over `area`.
Channel GetLayerMaskChannel(const GRect& area, const CLayer& layer);

}  // namespace Tamarind
