#include "imaging/core/image/image.h"

#include <algorithm>

#include "foundation/exceptions.h"
#include "imaging/core/image/current_image.h"
#include "imaging/core/image/layer_structure.h"
#include "imaging/core/layers/pixel_layer.h"
#include "imaging/pixels/colors/rgb_color_space.h"

using NanoTrellis::Require;
using NanoTrellis::ThrowOperationFailedText;

namespace {

[[noreturn]] void ThrowBadLayerPosition() {
  ThrowOperationFailedText("$$$/Err/Tamarind/CImage/BadLayerPosition=The layer at that position could not be found.");
}

}  // namespace

CImage::CImage(int32_t width, int32_t height, const Tamarind::ColorSpace* color_space)
    : width_(width), height_(height), color_space_(color_space ? color_space : Tamarind::RGBColorSpace::Instance()) {
  extensions_.Create(*this, Tamarind::GetImageExtensions());
}

CImage::CImage(const CImage& other)
    : width_(other.width_),
      height_(other.height_),
      color_space_(other.color_space_),
      settings_(other.settings_),
      has_background_(other.has_background_),
      layers_(CloneLayersOf(other)),
      index_(MakeIndex(layers_)),
      extra_channels_(other.extra_channels_),
      composite_cache_(other.composite_cache_) {
  extensions_.CloneFrom(*this, other.extensions_);
}

CImage& CImage::operator=(const CImage& other) {
  if (this == &other) return *this;
  const auto get_ids = [this] {
    std::vector<LayerID> ids;
    for (const auto& layer : layers_) ids.push_back(layer->GetLayerID());
    return ids;
  };
  const std::vector<LayerID> old_ids = get_ids();
  const size_t old_channel_count = extra_channels_.size();
  const bool resized = width_ != other.width_ || height_ != other.height_;
  const bool was_indexed = HasIndexedLayer();
  const bool same_pixels = composite_cache_.SharesPixelsWith(other.composite_cache_);

  Layers layers = CloneLayersOf(other);
  Index index = MakeIndex(layers);
  extra_channels_ = other.extra_channels_;
  composite_cache_ = other.composite_cache_;
  compositor_ = nullptr;
  settings_ = other.settings_;
  // From here on nothing fails: a failure leaves the layers as they were.
  layers_.swap(layers);
  index_.swap(index);
  width_ = other.width_;
  height_ = other.height_;
  color_space_ = other.color_space_;
  has_background_ = other.has_background_;
  extensions_.AssignFrom(other.extensions_);

  for (const auto& extension : extensions_) extension->BroadcastPendingChanges();
  if (extra_channels_.size() != old_channel_count) BroadcastMessageNoThrow(kExtraChannelsChangedMessage);
  Report({.rect = GetBounds(), .pixels_changed = !same_pixels, .reason = ChangeReason::kWholeImage});
  if (layers_.size() != old_ids.size()) BroadcastMessageNoThrow(kLayerListChangedMessage);
  if (get_ids() != old_ids) BroadcastMessageNoThrow(kLayerIDsChangedMessage);
  if (HasIndexedLayer() != was_indexed) BroadcastMessageNoThrow(kIndexedChangedMessage);
  if (resized) BroadcastMessageNoThrow(kImageSizeChangedMessage, this);
  BroadcastMessageNoThrow(kImageAssignedMessage);
  return *this;
}

CImage::~CImage() { ForgetCurrentImage(*this); }

CImage::Layers CImage::CloneLayersOf(const CImage& other) {
  Layers layers;
  for (const auto& layer : other.layers_) {
    layers.push_back(layer->Clone());
    layers.back()->image_ = this;
    layers.back()->position_ = layer->position_;
  }
  return layers;
}

bool CImage::IndexEntry::operator<(const IndexEntry& other) const {
  if (id != other.id) return id < other.id;
  return other.layer && (!layer || layer->position_ < other.layer->position_);
}

CImage::Index CImage::MakeIndex(const Layers& layers) {
  Index index;
  for (const auto& layer : layers) index.insert({layer->GetLayerID(), layer.get()});
  return index;
}

void CImage::UpdateIndex(const CLayer& layer, LayerID old_id) {
  if (layer.GetLayerID() == old_id || GetLayerPosition(layer) < 0) return;
  Index::node_type entry = index_.extract({old_id, &layer});
  entry.value().id = layer.GetLayerID();
  index_.insert(std::move(entry));
}

void CImage::NumberLayersFrom(int32_t position) {
  for (; position < GetLayerCount(); ++position) layers_[size_t(position)]->position_ = position;
}

const CLayer& CImage::GetLayer(int32_t position) const {
  if (position < 0 || position >= GetLayerCount()) ThrowBadLayerPosition();
  return *layers_[size_t(position)];
}

CLayer& CImage::GetLayer(int32_t position) { return const_cast<CLayer&>(std::as_const(*this).GetLayer(position)); }

const CLayer* CImage::FindLayerByID(LayerID id) const {
  const int32_t position = GetLayerPositionByID(id);
  return position < 0 ? nullptr : layers_[size_t(position)].get();
}

CLayer* CImage::FindLayerByID(LayerID id) { return const_cast<CLayer*>(std::as_const(*this).FindLayerByID(id)); }

const CLayer& CImage::GetLayerByID(LayerID id) const {
  const CLayer* layer = FindLayerByID(id);
  if (!layer) ThrowOperationFailedText("$$$/Err/Tamarind/CImage/BadLayerID=The layer with that ID could not be found.");
  return *layer;
}

CLayer& CImage::GetLayerByID(LayerID id) { return const_cast<CLayer&>(std::as_const(*this).GetLayerByID(id)); }

LayerID CImage::GetLayerIDAt(int32_t position) const {
  return position < GetLayerCount() ? GetLayer(position).GetLayerID() : kNoLayer;
}

int32_t CImage::GetLayerPositionByID(LayerID id) const {
  const auto found = index_.lower_bound({id, nullptr});
  return found != index_.end() && found->id == id ? found->layer->position_ : -1;
}

int32_t CImage::GetLayerPosition(const CLayer& layer) const {
  const size_t position = size_t(layer.position_);
  return position < layers_.size() && layers_[position].get() == &layer ? layer.position_ : -1;
}

std::vector<const CLayer*> CImage::GetLayerStack() const {
  std::vector<const CLayer*> stack;
  stack.reserve(layers_.size());
  for (const auto& layer : layers_) stack.push_back(layer.get());
  return stack;
}

LayerID CImage::NewLayerID() const {
  return NewRandomID<LayerID>([this](LayerID id) { return FindLayerByID(id) != nullptr; });
}

bool CImage::AnyLayer(const std::function<bool(const CLayer&)>& test) const {
  return std::ranges::any_of(layers_, [&](const auto& layer) { return test(*layer); });
}

bool CImage::HasLayerOfType(LayerType type) const {
  return AnyLayer([type](const CLayer& layer) { return layer.GetLayerType() == type; });
}

bool CImage::HasLayerOfType6() const {
  return HasLayerOfType(LayerType{6}) || AnyLayer([](const CLayer& layer) {
           return layer.GetLayerType() == LayerType::kFill && layer.HasEnabledVectorMask();
         });
}

CLayer* CImage::FindEmptyLayerBelow(int32_t position) {
  const int32_t below = (position == kOnTop ? GetLayerCount() : std::min(position, GetLayerCount())) - 1;
  if (below < 0) return nullptr;
  CLayer& layer = GetLayer(below);
  const bool empty = dynamic_cast<const Tamarind::PixelLayer*>(&layer) && layer.IsEmpty();
  return empty && !IsClippingGroupBase(layer) ? &layer : nullptr;
}

CLayer& CImage::AddLayer(std::unique_ptr<CLayer> layer, int32_t position, const AddLayerOptions& options) {
  if (!layer) ThrowOperationFailedText("$$$/Err/Tamarind/CImage/AddLayerNil=The layer is invalid.");
  if (options.replace_empty_below)
    if (const CLayer* empty = FindEmptyLayerBelow(position))
      return ReplaceLayer(empty->GetLayerID(), std::move(layer), true);

  CLayer& added = *layer;
  if (added.GetLayerID() == kNoLayer || HasLayerID(added.GetLayerID())) added.SetLayerID(NewLayerID());
  const int32_t place = position == kOnTop ? GetLayerCount() : std::clamp(position, 0, GetLayerCount());
  Index entry{{added.GetLayerID(), &added}};  // first, so that a lack of memory changes nothing
  layers_.insert(layers_.begin() + place, std::move(layer));
  NumberLayersFrom(place);
  index_.merge(entry);
  added.image_ = this;
  if (position != kOnTop) AdjustClippingOnInsert(added);

  for (const auto& extension : extensions_) extension->ImageDidAddLayer(added, options.show_in_other_frames);
  BroadcastMessageNoThrow(kLayerListChangedMessage);
  // A new background makes an ordinary layer of the old one, which layers that knock out tell apart; a divider puts
  // layers into another group, which may be hidden.
  const bool changes_others = IsBackgroundLayer(added) || AsDivider(added);
  const GRect shown = changes_others ? GetBounds() : added.IsVisible() ? added.GetReach() : GRect{};
  Invalidate({.rect = shown,
              .layer = added.GetLayerID(),
              .pixels_changed = !shown.IsEmpty(),
              .empty_change = shown.IsEmpty(),
              .reason = ChangeReason::kWholeLayer});
  return added;
}

bool CImage::CanDeleteLayer(const CLayer& layer) const {
  if (layers_.size() <= 1 || layer.IsLocked(LayerLocks::Kind::kEverything, true)) return false;
  if (layer.GetLayerType() != LayerType::kSectionDivider) return true;
  const auto& divider = static_cast<const Tamarind::SectionDividerLayer&>(layer);
  const int32_t group_size = GetLayerPosition(layer) - GetGroupBottom(divider) + 1;
  return !divider.IsFolder() || group_size < GetLayerCount();
}

std::unique_ptr<CLayer> CImage::RemoveLayer(CLayer& layer) {
  if (!CanDeleteLayer(layer))
    ThrowOperationFailedText("$$$/Err/Image/RemoveLayer/OnlyOneLayer=The last layer can^}t be deleted.");
  std::unique_ptr<CLayer> removed = TakeLayerOut(layer);
  BroadcastMessageNoThrow(kLayerListChangedMessage);
  return removed;
}

void CImage::DeleteLayerByID(LayerID id) {
  if (CLayer* layer = FindLayerByID(id)) RemoveLayer(*layer);
}

void CImage::DeleteLayerRange(int32_t first, int32_t last, const CLayer* keep, const CLayerFilterProc& filter) {
  if (first < 0 || last >= GetLayerCount()) ThrowBadLayerPosition();
  if (first > last) return;
  std::vector<CLayer*> doomed;
  for (int32_t position = last; position >= first; --position)
    if (CLayer& layer = GetLayer(position); &layer != keep && filter(layer, position)) doomed.push_back(&layer);
  if (doomed.size() == layers_.size())
    ThrowOperationFailedText("$$$/Err/Image/DeleteLayerRange/DeletingAllLayers=All the layers can^}t be deleted.");
  for (CLayer* layer : doomed) TakeLayerOut(*layer);
  BroadcastMessageNoThrow(kLayerListChangedMessage);
}

std::unique_ptr<CLayer> CImage::TakeLayerOut(CLayer& layer) {
  const int32_t position = GetLayerPosition(layer);
  Require(position >= 0);
  if (IsBackgroundLayer(layer)) has_background_ = false;
  for (const auto& extension : extensions_) extension->ImageWillRemoveLayer(layer);
  if (IsClippingGroupBase(layer)) ReleaseClippingGroup(layer);

  index_.erase({layer.GetLayerID(), &layer});
  std::unique_ptr<CLayer> removed = std::move(layers_[size_t(position)]);
  layers_.erase(layers_.begin() + position);
  NumberLayersFrom(position);
  LayerID id = removed->GetLayerID();
  // Only now: a listener that draws at once must not see the layer any more.
  const bool has_pixels = !GetBounds().IsEmpty();
  Invalidate({.rect = GetBounds(),
              .layer = id,
              .position = position,
              .pixels_changed = has_pixels,
              .all_frames = has_pixels,
              .reason = ChangeReason::kVisibility});
  removed->NotifyExtensionsRemoved();  // they may need the image
  removed->image_ = nullptr;
  for (const auto& extension : extensions_) extension->ImageDidRemoveLayer(*removed);
  BroadcastMessageNoThrow(kLayerRemovedMessage, &id);
  return removed;
}

CLayer& CImage::ReplaceLayer(LayerID id, std::unique_ptr<CLayer> layer, bool keep_settings) {
  const CLayer* old = &GetLayerByID(id);
  if (!layer) NanoTrellis::ThrowNullPointerException();

  layer->SetLayerID(id);
  layer->SetBlendMode(old->GetBlendMode());
  layer->SetLinkGroup(old->GetLinkGroup());
  layer->extensions_.AssignFrom(old->extensions_);
  if (layer->GetFlags() == 0) layer->SetFlags(old->GetFlags());
  if (keep_settings) {
    if (layer->GetName().kind == LayerName::Kind::kNumbered) layer->SetName(old->GetName());
    if (old->HasLayerMask() && !layer->HasLayerMask()) {
      layer->SetLayerMaskDefaultColor(old->GetLayerMaskDefaultColor());
      layer->SetLayerMask(old->GetLayerMask());
    }
    if (old->HasVectorMask() && !layer->HasVectorMask())
      layer->InitVectorMask(old->GetVectorMask(), old->IsVectorMaskInverted());
  }
  // Only now: a path that was taken over has brought its place along.
  const GPoint origin_offset = layer->GetOrigin() - old->GetOrigin();
  const GPoint mask_offset = layer->GetLayerMaskOffset() - old->GetLayerMaskOffset();
  const GPoint path_offset = layer->GetVectorMaskOffset() - old->GetVectorMaskOffset();
  CLayer& added = *layer;
  added.position_ = old->position_;
  Index::node_type entry = index_.extract({id, old});
  entry.value().layer = &added;
  index_.insert(std::move(entry));
  layers_[size_t(added.position_)] = std::move(layer);
  added.image_ = this;

  for (const auto& extension : extensions_)
    extension->ImageDidReplaceLayer(added, origin_offset, mask_offset, path_offset);
  added.Invalidate(GetBounds(), true, true, ChangeReason::kWholeLayer);
  BroadcastMessageNoThrow(kLayerReplacedMessage, &id);
  return added;
}

void CImage::SetHasBackground(bool has_background) {
  Require(!layers_.empty());
  if (has_background == has_background_) return;
  CLayer& bottom = *layers_.front();
  bottom.SetName(has_background ? MakeBackgroundLayerName() : MakeNumberedLayerName(0));
  has_background_ = has_background;
  InvalidateLayer(bottom.GetLayerID(), GetBounds(), true, true, ChangeReason::kBackground);
}
