#include "webdoc/image_doc_data.h"

#include <algorithm>
#include <mutex>

#include "foundation/exceptions.h"
#include "imaging/core/animation/animation.h"
#include "imaging/core/image/image.h"
#include "imaging/editing/image_editor.h"
#include "imaging/persistence/image_resources.h"
#include "target_settings/optimization_settings.h"
#include "webdoc/slices/reconcile.h"
#include "webdoc/slices/slice_iterator.h"

using Vireo::Rollover;
using Vireo::SliceList;

const MessageId CImageDocData::kSliceListChangedMessage = MessageFromString("ImageDocData/SliceListChanged");
const MessageId CImageDocData::kImageMapListChangedMessage = MessageFromString("ImageDocData/ImageMapListChanged");
const MessageId CImageDocData::kSliceSelectionChangedMessage = MessageFromString("ImageDocData/SliceSelectionChanged");
const MessageId CImageDocData::kImageMapSelectionChangedMessage =
    MessageFromString("ImageDocData/ImageMapSelectionChanged");
const MessageId CImageDocData::kOutputSettingsChangedMessage = MessageFromString("ImageDocData/OutputSettingsChanged");
const MessageId CImageDocData::kRolloverChangedMessage = MessageFromString("ImageDocData/RolloverChanged");
const MessageId CImageDocData::kDocDataItemChangedMessage = MessageFromString("ImageDocData/DocDataItemChanged");

struct CImageDocData::Content {
  CImage image;
  ImageResources resources;
  COptimizationSettings optimization;
  SliceList slices;
  CImageMapList image_maps;
};

namespace {

// All documents that live, the oldest first, to find the one that an image belongs to.
struct Registry {
  std::mutex mutex;
  std::vector<CImageDocData*> documents;
};

Registry& GetRegistry() {
  static Registry& registry = *new Registry;
  return registry;
}

void RegisterDocument(CImageDocData* document) {
  std::lock_guard lock(GetRegistry().mutex);
  GetRegistry().documents.push_back(document);
}

}  // namespace

CImageDocData::CImageDocData() : content_(std::make_unique<Content>()) {
  GetImage().AddListener(this);
  RegisterDocument(this);
}

CImageDocData::CImageDocData(const CImageDocData& other)
    : SBroadcaster(), SListener(), content_(std::make_unique<Content>(*other.content_)), settings_(other.settings_) {
  GetAnimation().SetCurrentFrame(other.GetAnimation().GetCurrentFrame());
  GetImage().AddListener(this);
  RegisterDocument(this);
}

CImageDocData& CImageDocData::operator=(const CImageDocData& other) {
  *content_ = *other.content_;
  settings_ = other.settings_;
  GetAnimation().SetCurrentFrame(other.GetAnimation().GetCurrentFrame());
  return *this;
}

CImageDocData::~CImageDocData() {
  std::lock_guard lock(GetRegistry().mutex);
  std::erase(GetRegistry().documents, this);
}

CImageDocData* CImageDocData::FindForImage(const CImage* image) {
  std::lock_guard lock(GetRegistry().mutex);
  auto found = std::ranges::find(GetRegistry().documents, image,
                                 [](const CImageDocData* document) { return &document->GetImage(); });
  return found == GetRegistry().documents.end() ? nullptr : *found;
}

const CImage& CImageDocData::GetImage() const { return content_->image; }
CImage& CImageDocData::GetImage() { return content_->image; }

void CImageDocData::SetImage(const CImage& image) {
  content_->image = image;
  content_->slices.SetBounds(image.GetBounds());
}

// Layers don't tell when they are resized, turned or cut with the whole image, nor when another frame becomes the
// first.
void CImageDocData::ListenToMessage(MessageId message, void*) {
  if (message != kImageSizeChangedMessage && message != Tamarind::kFrameListChangedMessage &&
      message != Tamarind::kFrameMovedMessage)
    return;
  PendingLayerChanges& pending = GetPendingLayerChanges();
  for (const auto& map : GetImageMaps())
    if (map->IsLayerBased()) pending.image_maps.insert(map->id);
  for (const Vireo::Slice& slice : SliceIterator(GetSliceLists(), SliceDepth::kAll, SliceMask::kLayer))
    pending.slices.insert(slice.GetSliceID());
}

const Tamarind::Animation& CImageDocData::GetAnimation() const { return Tamarind::GetAnimation(GetImage()); }
Tamarind::Animation& CImageDocData::GetAnimation() { return Tamarind::GetAnimation(GetImage()); }

const Tamarind::ImageEditor& CImageDocData::GetImageEditor() const { return Tamarind::GetImageEditor(GetImage()); }
Tamarind::ImageEditor& CImageDocData::GetImageEditor() { return Tamarind::GetImageEditor(GetImage()); }

const LayerIDList& CImageDocData::GetLayerSelection() const { return GetImageEditor().GetSelectedLayers(); }

void CImageDocData::SetLayerSelection(const LayerIDList& layers) {
  GetImageEditor().DropFloating();
  GetImageEditor().SetSelectedLayers(layers);
}

const ImageResources& CImageDocData::GetImageResources() const { return content_->resources; }
ImageResources& CImageDocData::GetImageResources() { return content_->resources; }

uint64_t CImageDocData::GetEXIFSize() const { return GetImageResources().GetData(ResourceID::kEXIF).GetSize(); }
uint64_t CImageDocData::GetXMPSize() const { return GetImageResources().GetData(ResourceID::kXMP).GetSize(); }
uint64_t CImageDocData::GetCaptionRecordSize() const {
  return GetImageResources().GetData(ResourceID::kCaption).GetSize();
}

const COptimizationSettings& CImageDocData::GetOptimizationSettings() const { return content_->optimization; }
void CImageDocData::SetOptimizationSettings(const COptimizationSettings& settings) {
  content_->optimization = settings;
}

const TargetSettings& CImageDocData::GetTargetSettings(SliceGroupID group) const {
  return content_->optimization.GetTargetSettings(group);
}

void CImageDocData::SetTargetSettings(const TargetSettings& settings, SliceGroupID group) {
  content_->optimization.SetTargetSettings(settings, group);
}

const SliceList& CImageDocData::GetSliceLists() const { return content_->slices; }

void CImageDocData::SetSliceLists(const SliceList& lists, bool notify) {
  SliceList fitted = lists;
  if (notify) fitted.SetBounds(GetImage().GetBounds());
  bool changes = fitted != GetSliceLists();
  if (changes) content_->slices = fitted;
  if (!notify) return;
  ReconcileAfterSliceChange(*this);
  if (changes) BroadcastMessageNoThrow(kSliceListChangedMessage);
}

void CImageDocData::SetSelectedSlices(const std::vector<SliceID>& slices) {
  if (slices == GetSelectedSlices()) return;
  settings_.Write().selected_slices = slices;
  BroadcastMessageNoThrow(kSliceSelectionChangedMessage);
}

void CImageDocData::SetNamedSliceSet(const NanoTrellis::UnicodeString& name, const std::vector<SliceID>& slices) {
  NamedSliceSet named{name, slices};  // they may be those of a set
  std::vector<NamedSliceSet>& sets = settings_.Write().named_slice_sets;
  const auto known = std::ranges::find(sets, named.name, &NamedSliceSet::name);
  (known == sets.end() ? sets.emplace_back() : *known) = std::move(named);
}

void CImageDocData::RemoveNamedSliceSet(size_t index) {
  NanoTrellis::Require(index < GetNamedSliceSets().size());
  std::vector<NamedSliceSet>& sets = settings_.Write().named_slice_sets;
  sets.erase(sets.begin() + ptrdiff_t(index));
}

void CImageDocData::PruneNamedSliceSets(const SliceList& slices) {
  if (GetNamedSliceSets().empty()) return;
  for (NamedSliceSet& set : settings_.Write().named_slice_sets)
    std::erase_if(set.slices, [&](SliceID id) { return !slices.ContainsSlice(id); });
}

const CImageMapList& CImageDocData::GetImageMaps() const { return content_->image_maps; }

void CImageDocData::SetImageMaps(const CImageMapList& maps, bool notify) {
  if (maps == GetImageMaps()) return;
  content_->image_maps = maps;
  if (notify) BroadcastMessageNoThrow(kImageMapListChangedMessage);
}

void CImageDocData::SetSelectedImageMaps(const std::vector<ImageMapID>& maps) {
  if (maps == GetSelectedImageMaps()) return;
  settings_.Write().selected_image_maps = maps;
  BroadcastMessageNoThrow(kImageMapSelectionChangedMessage);
}

bool CImageDocData::HasHotSpot(HotSpotID hot_spot) const {
  switch (hot_spot.GetType()) {
    case HotSpotType::kSlice:
      return GetSliceLists().ContainsSlice(hot_spot.GetSliceID());
    case HotSpotType::kImageMap:
      return GetImageMaps().FindImageMap(hot_spot.GetImageMapID()) != nullptr;
    default:
      return false;
  }
}

void CImageDocData::SetOutputSettings(const OutputSettings& settings) {
  if (settings == GetOutputSettings()) return;
  settings_.Write().output = settings;
  BroadcastMessageNoThrow(kOutputSettingsChangedMessage);
}

bool CImageDocData::HasRollovers() const {
  return std::ranges::any_of(GetRollovers(), [](const auto& entry) { return entry.second.CountStates() > 0; });
}

const Rollover& CImageDocData::GetRollover(HotSpotID hot_spot) const {
  static const Rollover& none = *new Rollover;
  auto found = GetRollovers().find(hot_spot);
  return found == GetRollovers().end() ? none : found->second;
}

void CImageDocData::SetRollover(HotSpotID hot_spot, const Rollover& rollover) {
  if (hot_spot.IsType(HotSpotType::kNone)) return;
  if (HasRollover(hot_spot) && GetRollover(hot_spot) == rollover) return;
  settings_.Write().rollovers[hot_spot] = rollover;
  ValidateDefaultSelectedHotSpot(*this);
  BroadcastMessageNoThrow(kRolloverChangedMessage, &hot_spot);
}

void CImageDocData::RemoveRollover(HotSpotID hot_spot) {
  if (!HasRollover(hot_spot)) return;
  settings_.Write().rollovers.erase(hot_spot);
  BroadcastMessageNoThrow(kRolloverChangedMessage, &hot_spot);
}

HotSpotID CImageDocData::FindHotSpotOfFrameSet(FrameSetID frame_set) const {
  if (frame_set == kCurrentFrameSet) frame_set = GetAnimation().GetCurrentFrameSet();
  for (const auto& [hot_spot, rollover] : GetRollovers())
    if (rollover.HasState(frame_set)) return hot_spot;
  return {};
}

const Vireo::DocDataItem& CImageDocData::GetDocDataItem(int32_t key) const {
  NanoTrellis::Require(HasDocDataItem(key));
  return *settings_->items.at(key);
}

void CImageDocData::SetDocDataItem(int32_t key, std::shared_ptr<const Vireo::DocDataItem> item) {
  if (!item) NanoTrellis::ThrowNullPointerException();
  settings_.Write().items[key] = std::move(item);
  BroadcastMessageNoThrow(kDocDataItemChangedMessage, &key);
}
