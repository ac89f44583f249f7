// The editor as an extension of its image, and the selected layers.
#include "imaging/editing/image_editor.h"

#include <algorithm>
#include <utility>

#include "foundation/exceptions.h"
#include "imaging/core/animation/animation.h"
#include "imaging/core/image/image.h"
#include "imaging/core/image/layer_structure.h"
#include "imaging/core/layers/extension_slot.h"
#include "imaging/editing/layer_editor.h"
#include "imaging/editing/layer_enumerators.h"

using NanoTrellis::Require;
using NanoTrellis::ThrowNullPointerException;

namespace Tamarind {

MessageId GetLayerSelectionChangedMessage() {
  static const MessageId message = MessageFromString("ImageEditor/LayerSelectionChanged");
  return message;
}

void RegisterImageEditor() { ImageExtensionSlot<ImageEditor>::Register(); }

ImageEditor* FindImageEditor(CImage& image) { return ImageExtensionSlot<ImageEditor>::Find(image); }

ImageEditor& GetImageEditor(CImage& image) {
  ImageEditor* editor = FindImageEditor(image);
  if (!editor) ThrowNullPointerException();
  return *editor;
}

const ImageEditor& GetImageEditor(const CImage& image) { return GetImageEditor(const_cast<CImage&>(image)); }

ImageEditor::ImageEditor(CImage& image) : image_(image), floating_pixels_(image.GetColorSpace()) { ForgetSelection(); }

ImageEditor::ImageEditor(const ImageEditor& other, CImage& image)
    : image_(image), floating_pixels_(other.floating_pixels_) {
  TakeStateOf(other);
}

std::unique_ptr<ImageExtension> ImageEditor::Clone(CImage& new_image) const {
  return std::unique_ptr<ImageExtension>(new ImageEditor(*this, new_image));
}

void ImageEditor::Assign(const ImageExtension& extension) {
  const auto& other = static_cast<const ImageEditor&>(extension);
  layers_changed_pending_ |= selected_layers_ != other.selected_layers_;
  if ((HasSelection() || other.HasSelection()) && selection_ != other.selection_)
    selection_change_pending_ = selection_.GetBounds().Union(other.selection_.GetBounds());
  TakeStateOf(other);
}

void ImageEditor::TakeStateOf(const ImageEditor& other) {
  selected_layers_ = other.selected_layers_;
  selection_ = other.selection_;
  previous_selection_ = other.previous_selection_;
  selection_bounds_ = other.selection_bounds_;
  floating_layer_id_ = other.floating_layer_id_;
  floating_pixels_ = other.floating_pixels_;
  floating_mask_ = other.floating_mask_;
  floating_coverage_ = other.floating_coverage_;
  CLayer* original = other.FindSoleSelectedLayer();
  if (CLayer* copy = FindSoleSelectedLayer(); copy && original)
    GetLayerEditor(*copy).TakeExpansionOf(GetLayerEditor(*original));
}

void ImageEditor::BroadcastPendingChanges() {
  if (std::exchange(layers_changed_pending_, false))
    image_.BroadcastMessageNoThrow(GetLayerSelectionChangedMessage(), this);
  if (const std::optional<GRect> area = std::exchange(selection_change_pending_, std::nullopt))
    Broadcast(kSelectionReplacedMessage, *area);
}

void ImageEditor::Broadcast(MessageId message, GRect area) { image_.BroadcastMessageNoThrow(message, &area); }

void ImageEditor::ImageWillRemoveLayer(CLayer& layer) { DeselectLayer(layer.GetLayerID()); }

LayerID ImageEditor::GetSelectedLayerID(int32_t index) const {
  Require(index >= 0 && index < GetSelectedLayerCount());
  return selected_layers_[index];
}

CLayer& ImageEditor::GetSelectedLayer(int32_t index) const {
  CLayer* layer = image_.FindLayerByID(GetSelectedLayerID(index));
  if (!layer) ThrowNullPointerException();
  return *layer;
}

LayerID ImageEditor::GetSoleSelectedLayerID() const {
  Require(GetSelectedLayerCount() == 1);
  return selected_layers_[0];
}

CLayer& ImageEditor::GetSoleSelectedLayer() const {
  Require(GetSelectedLayerCount() == 1);
  return GetSelectedLayer(0);
}

CLayer* ImageEditor::FindSoleSelectedLayer() const {
  return GetSelectedLayerCount() == 1 ? image_.FindLayerByID(selected_layers_[0]) : nullptr;
}

void ImageEditor::PropagateSelectedLayer(uint32_t groups, FrameSetID set) {
  if (const CLayer* layer = FindSoleSelectedLayer())
    GetAnimation(image_).PropagateLayer(layer->GetLayerID(), groups, set);
}

bool ImageEditor::CanDeleteSelectedLayers() const {
  for (int32_t index = 0; index < GetSelectedLayerCount(); ++index) GetSelectedLayer(index);  // all must exist
  const Layers layers = CollectInStackOrder(image_, selected_layers_);
  return !layers.empty() && int32_t(layers.size()) < image_.GetLayerCount() &&
         std::ranges::all_of(layers, [this](const CLayer* layer) { return image_.CanDeleteLayer(*layer); });
}

int32_t ImageEditor::GetSelectedGroupDepth() const {
  int32_t depth = 0, deepest = 0;
  for (const CLayer* layer : CollectInStackOrder(image_, selected_layers_))
    if (const SectionDividerLayer* divider = AsDivider(*layer))
      deepest = std::max(deepest, depth += divider->IsFolder() ? 1 : -1);
  return deepest;
}

void ImageEditor::SetSelectedLayers(LayerIDList layers) {
  layers.RemoveGroupEnds(image_);
  if (layers == selected_layers_) return;
  DropFloating();
  TrimSoleSelectedLayer();
  selected_layers_ = std::move(layers);
  TryExpandSoleSelectedLayer();
  image_.BroadcastMessageNoThrow(GetLayerSelectionChangedMessage(), this);
}

void ImageEditor::SelectLayer(LayerID id, bool select) {
  if (IsLayerIDSelected(id) == select) return;
  LayerIDList layers = selected_layers_;
  if (select)
    layers.Add(id);
  else
    layers.Remove(id);
  SetSelectedLayers(std::move(layers));
}

void ImageEditor::DeselectAllLayers() {
  if (!selected_layers_.IsEmpty()) SetSelectedLayers({});
}

void ImageEditor::SelectOnlyLayerAt(int32_t position) { SelectOnlyLayer(image_.GetLayer(position).GetLayerID()); }

void ImageEditor::SelectOnlyEnclosingGroup(const CLayer& layer) {
  const CLayer* folder = GetParentSection(layer);
  SelectOnlyLayer((folder ? *folder : layer).GetLayerID());
}

void ImageEditor::TrimSoleSelectedLayer() {
  if (CLayer* layer = FindSoleSelectedLayer()) GetLayerEditor(*layer).TrimToContent();
}

void ImageEditor::ExpandSoleSelectedLayer() {
  if (CLayer* layer = FindSoleSelectedLayer()) GetLayerEditor(*layer).ExpandToImage();
}

void ImageEditor::TryExpandSoleSelectedLayer() noexcept {
  try {
    ExpandSoleSelectedLayer();
  } catch (...) {  // it would be too large; it looks the same as it is
  }
}

}  // namespace Tamarind
