#pragma once

#include <array>
#include <cstdint>
#include <map>
#include <memory>
#include <set>
#include <vector>

#include "foundation/shared_handle.h"
#include "foundation/text/unicode_string.h"
#include "framework/core/listener.h"
#include "framework/core/message_id.h"
#include "imaging/core/image_ids.h"
#include "target_settings/slice_id.h"
#include "webdoc/doc_data_item.h"
#include "webdoc/document_guides.h"
#include "webdoc/hot_spots/hot_spot_id.h"
#include "webdoc/hot_spots/image_map_list.h"
#include "webdoc/hot_spots/rollover.h"
#include "webdoc/output/output_settings.h"
#include "webdoc/slices/slice_list.h"

class CImage;
class LayerIDList;
class COptimizationSettings;
class ImageResources;
class TargetSettings;

namespace Tamarind {
class Animation;
class ImageEditor;
}  // namespace Tamarind

// The texts that describe a document, from its file information.
enum class DocText {
  kCaption,
  kCopyright,
  kTitle,
  kCaptionWriter,
  kHeadline,
  kInstructions,
  kAuthor,
  kAuthorsPosition,
  kCredit,
  kSource,
  kFileInfoTitle,
  kDateCreated,
  kCity,
  kAuxiliary,
  kState,
  kCountry,
  kTransmissionReference,
  kCategory,
  kKeywords,  // each on a line
  kCount,
};

// A selection of slices that the user keeps under a name.
struct NamedSliceSet {
  NanoTrellis::UnicodeString name;
  std::vector<SliceID> slices;
};

// Hot spots whose layers changed since they were last fitted to them.
struct PendingLayerChanges {
  std::set<SliceID> slices;
  std::set<ImageMapID> image_maps;
};

// Kept for exporters, which give them their meaning.
struct ExporterValues {
  int32_t first = 0;
  int32_t second = 0;
  GRect rect;
};

// A document as it goes to the web: the layered image, its records, slices and image maps, how each slice is optimised
// and how everything is saved. It tells its listeners of changes with the messages below; what has none changes
// silently.
//
// A copy is a document of its own, without the listeners, and shares memory with the first until one of them changes.
class CImageDocData : public SBroadcaster, private SListener {
 public:
  static const MessageId kSliceListChangedMessage;
  static const MessageId kImageMapListChangedMessage;
  static const MessageId kSliceSelectionChangedMessage;
  static const MessageId kImageMapSelectionChangedMessage;
  static const MessageId kOutputSettingsChangedMessage;
  static const MessageId kRolloverChangedMessage;     // parameter: its HotSpotID
  static const MessageId kDocDataItemChangedMessage;  // parameter: its int32_t key

  CImageDocData();
  CImageDocData(const CImageDocData& other);
  CImageDocData& operator=(const CImageDocData& other);
  ~CImageDocData() override;

  // The document that this very image belongs to; null when there is none.
  static CImageDocData* FindForImage(const CImage* image);

  const CImage& GetImage() const;
  CImage& GetImage();
  void SetImage(const CImage& image);  // also fits the slices to the new canvas
  // Whether the image has the layers that slices name, as one from a layered file does. The editor's image has only the
  // merged pixels, and its slices stay whatever layers they name.
  bool HasOwnLayers() const { return settings_->has_own_layers; }
  void SetHasOwnLayers(bool has) { settings_.Write().has_own_layers = has; }
  const Tamarind::Animation& GetAnimation() const;
  Tamarind::Animation& GetAnimation();
  const Tamarind::ImageEditor& GetImageEditor() const;
  Tamarind::ImageEditor& GetImageEditor();
  const LayerIDList& GetLayerSelection() const;
  void SetLayerSelection(const LayerIDList& layers);  // drops floating pixels, also when the layers are the same

  const ImageResources& GetImageResources() const;
  ImageResources& GetImageResources();
  // Bytes that these take in a file; 0 for what the document doesn't have.
  uint64_t GetEXIFSize() const;
  uint64_t GetCaptionRecordSize() const;
  uint64_t GetXMPSize() const;
  uint64_t GetColorProfileSize() const { return settings_->color_profile_size; }
  void SetColorProfileSize(uint64_t size) { settings_.Write().color_profile_size = size; }

  // How each group of slices is optimised; groups without settings of their own have those of the default group.
  const COptimizationSettings& GetOptimizationSettings() const;
  void SetOptimizationSettings(const COptimizationSettings& settings);
  const TargetSettings& GetTargetSettings(SliceGroupID group) const;
  void SetTargetSettings(const TargetSettings& settings, SliceGroupID group);

  const Vireo::SliceList& GetSliceLists() const;
  // With `notify` the list is fitted to the canvas, and selection, settings and links follow the new slices. Without it
  // the list is only stored.
  void SetSliceLists(const Vireo::SliceList& lists, bool notify);
  const std::vector<SliceID>& GetSelectedSlices() const { return settings_->selected_slices; }
  void SetSelectedSlices(const std::vector<SliceID>& slices);

  // The sets stand in the order in which they were first named. An index must be that of a set.
  const std::vector<NamedSliceSet>& GetNamedSliceSets() const { return settings_->named_slice_sets; }
  void SetNamedSliceSet(const NanoTrellis::UnicodeString& name, const std::vector<SliceID>& slices);
  void RemoveNamedSliceSet(size_t index);
  void PruneNamedSliceSets(const Vireo::SliceList& slices);  // forgets slices that the list doesn't have

  const CImageMapList& GetImageMaps() const;
  void SetImageMaps(const CImageMapList& maps, bool notify);
  const std::vector<ImageMapID>& GetSelectedImageMaps() const { return settings_->selected_image_maps; }
  void SetSelectedImageMaps(const std::vector<ImageMapID>& maps);
  const DocumentGuides& GetGuides() const { return settings_->guides; }
  void SetGuides(const DocumentGuides& guides) { settings_.Write().guides = guides; }

  bool HasHotSpot(HotSpotID hot_spot) const;

  const PendingLayerChanges& GetPendingLayerChanges() const { return settings_->pending_layer_changes; }
  PendingLayerChanges& GetPendingLayerChanges() { return settings_.Write().pending_layer_changes; }
  const ExporterValues& GetExporterValues() const { return settings_->exporter_values; }

  const OutputSettings& GetOutputSettings() const { return settings_->output; }
  void SetOutputSettings(const OutputSettings& settings);
  MetadataOutputSettings& GetMetadataOutputSettings() { return settings_.Write().output.metadata; }

  const NanoTrellis::UnicodeString& GetText(DocText text) const { return settings_->texts[size_t(text)]; }
  void SetText(DocText text, const NanoTrellis::UnicodeString& value) { settings_.Write().texts[size_t(text)] = value; }

  using Rollovers = std::map<HotSpotID, Vireo::Rollover>;  // slices first, then image maps
  const Rollovers& GetRollovers() const { return settings_->rollovers; }
  bool HasRollover(HotSpotID hot_spot) const { return GetRollovers().contains(hot_spot); }
  bool HasRollovers() const;                                     // with at least one state
  const Vireo::Rollover& GetRollover(HotSpotID hot_spot) const;  // an empty one when there is none
  void SetRollover(HotSpotID hot_spot, const Vireo::Rollover& rollover);
  void RemoveRollover(HotSpotID hot_spot);
  void ClearRollovers() { settings_.Write().rollovers.clear(); }  // their frame sets stay
  bool RolloversEqual(const CImageDocData& other) const { return GetRollovers() == other.GetRollovers(); }
  HotSpotID FindHotSpotOfFrameSet(FrameSetID frame_set) const;  // whose rollover has a state with that frame set

  // The hot spot that is selected when the page opens; it needs a rollover with a selected state.
  HotSpotID GetDefaultSelectedHotSpot() const { return settings_->default_selected; }
  void SetDefaultSelectedHotSpot(HotSpotID hot_spot) { settings_.Write().default_selected = hot_spot; }

  bool HasDocDataItem(int32_t key) const { return settings_->items.contains(key); }
  const Vireo::DocDataItem& GetDocDataItem(int32_t key) const;  // must exist
  void SetDocDataItem(int32_t key, std::shared_ptr<const Vireo::DocDataItem> item);

 private:
  struct Content;  // what is copied with the document

  void ListenToMessage(MessageId message, void* parameter) override;  // of the image

  struct Settings {  // what copies share until one of them changes
    OutputSettings output;
    std::vector<SliceID> selected_slices;
    std::vector<NamedSliceSet> named_slice_sets;
    std::vector<ImageMapID> selected_image_maps;
    bool has_own_layers = false;
    PendingLayerChanges pending_layer_changes;
    uint64_t color_profile_size = 0;
    ExporterValues exporter_values;
    std::array<NanoTrellis::UnicodeString, size_t(DocText::kCount)> texts;
    DocumentGuides guides;
    Rollovers rollovers;
    HotSpotID default_selected;
    std::map<int32_t, std::shared_ptr<const Vireo::DocDataItem>> items;
  };

  std::unique_ptr<Content> content_;
  SharedHandle<Settings> settings_;
};
