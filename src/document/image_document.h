#pragma once

#include <cstdint>
#include <functional>
#include <map>
#include <memory>
#include <optional>
#include <set>
#include <string>
#include <vector>

#include "document/image_document_records.h"
#include "document/image_source.h"
#include "document/interpolation_method.h"
#include "document/settings/css_layers_settings.h"
#include "framework/core/listener.h"
#include "webdoc/image_doc_data.h"

class CFramesPlayer;
class COptimizationManager;
class LProgressScope;
class SlicePreviewStateIndicator;
namespace Tamarind {
class ImageTileArray;
}

using TargetSettingsMap = std::map<SliceGroupID, TargetSettings>;

enum class WhichSlices : int32_t { kAll = 0, kSelected = 1, kUser = 2 };

// What the last save wrote, or the next one will.
struct SaveChoices {
  bool html = false;
  bool images = true;
  WhichSlices slices = WhichSlices::kAll;
};

// What a document begins with where it has no records of its own.
struct FirstSettings {
  TargetSettings target = MakeDefaultSettings(FileFormat::kGIF);
  OutputSettings output = {};
  ResampleMethod interpolation = kUsualInterpolationMethod;
  std::vector<int32_t> selection = {};  // goes before the editor's; named as in recordings (recorded_slices.h)
};

// The document of one run of the plug-in: joins what the editor gives with how it goes to the web. Every panel, the
// recorded action and the save work on it and listen to it. It starts with the records of earlier exports; the picture
// comes with ReloadFromHost().
//
// The settings of targets are kept by group of slices. Those of the default group also serve every slice without
// settings of its own.
class CImageDocument : public SBroadcaster, private SListener {
 public:
  static const MessageId kTargetSettingsChangedMessage;  // parameter: the document
  static const MessageId kSliceListChangedMessage;
  static const MessageId kSliceSelectionChangedMessage;
  static const MessageId kSettingsRememberedMessage;       // parameter: the document
  static const MessageId kOptimizedImageValidatedMessage;  // parameter: the COptimizationSettings that have new results

  explicit CImageDocument(ImageSource& source, FirstSettings first = {});  // the source must outlive the document
  ~CImageDocument() override;

  static CImageDocument* GetCurrent();  // the newest one that lives; null without any

  // For those whom other listeners ask at once: they have heard of all changes before the others hear of any.
  void AddEarlyListener(SListener* listener) { early_listeners_.AddListener(listener); }

  ImageSource& GetImageSource() { return source_; }
  const ImageSource& GetImageSource() const { return source_; }
  CImageDocData& GetDocData() { return data_; }
  const CImageDocData& GetDocData() const { return data_; }
  void AssignDocData(const CImageDocData& data);

  // Makes the picture anew, in the size that the image source is set to. The slices come from the editor: with
  // `take_stored_slices` all of them and what is selected there, else only their places.
  void ReloadFromHost(LProgressScope& progress, bool take_stored_slices);
  // Stores in the editor's document what differs from its records; false when the editor doesn't keep one. When it
  // fails at one, the others are stored before that is thrown.
  bool WriteBackResources();
  void WriteBackResourcesOrFail();  // because somebody asked for just that; listeners hear of it
  const ImageDocumentRecords& GetStoredRecords() const { return stored_; }  // as they were at the beginning
  // What the editor's document holds now, or the first settings.
  COptimizationSettings ReadStoredOptimizationSettings() const;
  OutputSettings ReadStoredOutputSettings() const;

  // Slices. When the document consists of one user slice, that slice is always selected.
  const Vireo::SliceList& GetSliceLists() const { return data_.GetSliceLists(); }
  std::vector<Vireo::Slice> GetAllSlices() const { return GetSliceLists().GetAllCells(); }
  void SetSliceLists(const Vireo::SliceList& slices);  // selection and settings follow
  void UpdateSliceDependents();                        // after slices were stored in the data without that
  static bool GetShowAutoSlices();                     // the user's preference
  // Sets all in one change: listeners never see a group without its settings, or a selection of slices that are gone.
  void SetSlicesAndSettings(const Vireo::SliceList& slices, const COptimizationSettings& settings,
                            const std::vector<SliceID>& selection);
  bool HasSeveralSlices() const { return GetSliceLists().CountSlices(SliceDepth::kAll) > 1; }
  const std::vector<SliceID>& GetSelectedSlices() const { return data_.GetSelectedSlices(); }
  size_t GetSelectedSliceCount() const { return GetSelectedSlices().size(); }
  bool IsSliceSelected(SliceID slice) const;
  void SetSelectedSlices(const std::vector<SliceID>& slices);
  void SelectAllSlices(bool all);  // or none

  // Settings of targets. The current group is that of all selected slices, or the default one when they differ.
  SliceGroupID GetCurrentTargetKey() const;
  std::set<SliceGroupID> GetSelectedTargetKeys() const;
  const TargetSettings& GetTargetSettings(SliceGroupID key) const { return data_.GetTargetSettings(key); }
  const TargetSettings& GetCurrentTargetSettings() const { return GetTargetSettings(GetCurrentTargetKey()); }
  void SetTargetSettings(const TargetSettings& settings, SliceGroupID key);
  void SetCurrentTargetSettings(const TargetSettings& settings) { SetTargetSettings(settings, GetCurrentTargetKey()); }
  TargetSettingsMap GetSelectionTargetSettings() const;          // without a selection: of the default group
  const TargetSettings& GetFirstSelectedSettings() const;        // the first of these, where one stands for all
  void SetTargetSettingsMap(const TargetSettingsMap& settings);  // one message for all
  const COptimizationSettings& GetOptimizationSettings() const { return data_.GetOptimizationSettings(); }
  void SetOptimizationSettings(const COptimizationSettings& settings);  // each group gets settings of its own

  const OutputSettings& GetOutputSettings() const { return data_.GetOutputSettings(); }
  const OutputSettings& GetOpenedOutputSettings() const { return stored_.output ? *stored_.output : first_.output; }
  void SetOutputSettings(const OutputSettings& settings) { data_.SetOutputSettings(settings); }
  bool GetUseImageAsBackground() const { return GetOutputSettings().background.use_image_as_background; }

  // Results for any settings, of the current frame. They are made when first asked for, and kept while they hold.
  COptimizationManager& GetOptimizationManager() const;
  // While the preference "AutoOptimize" is off, these two show only what is there already.
  Tamarind::ImageTileArray GetOptimizedTiles(const COptimizationSettings& settings, LProgressScope& progress);
  Tamarind::ImageTileArray GetOptimizedDisplayTiles(const COptimizationSettings& settings,
                                                    LProgressScope& progress);  // as a browser of 256 colours dithers
  Tamarind::ImageTileArray OptimizeTiles(const COptimizationSettings& settings, LProgressScope& progress);
  // The palette of a group as its files hold it, and as it was before the user's edits.
  ColorTable GetColorTable(const COptimizationSettings& settings, SliceGroupID key);
  ColorTable GetColorTableForKey(const COptimizationSettings& settings, SliceGroupID key);
  int64_t GetOptimizedFileSize(const COptimizationSettings& settings, SliceID slice);  // -1 after a failure
  // Whether the picture, or the palette of a group, has yet to be made. Asking makes nothing.
  bool NeedsOptimization(const COptimizationSettings& settings) const;
  bool IsTargetUnavailable(const COptimizationSettings& settings, SliceGroupID key) const;
  bool IsCurrentTargetUnavailable(SliceGroupID key) const {
    return IsTargetUnavailable(GetOptimizationSettings(), key);
  }
  void ReleaseOptimizationCaches();
  void RefreshTargets();  // also has everybody ask anew
  // From the first call on it keeps the property "SlicePreviewIndicator" true to the selection.
  SlicePreviewStateIndicator& GetSlicePreviewIndicator();

  const SaveChoices& GetSaveChoices() const { return save_choices_; }
  void SetSaveChoices(const SaveChoices& choices) { save_choices_ = choices; }
  bool IsNoDialog() const { return no_dialog_; }  // a save then doesn't judge the files' names
  void SetNoDialog(bool no_dialog) { no_dialog_ = no_dialog; }

  // Names. The extension is that of the current settings' format: "photo.jpg" for the document "photo.tif".
  NanoTrellis::UnicodeString GetDocumentName() const { return source_.GetDocumentName(); }
  std::string GetDefaultOutputName() const;
  // What the user is offered: with several slices the page is the file that is named.
  NanoTrellis::UnicodeString GetDefaultFileName() const;
  NanoTrellis::UnicodeString GetDefaultExtension() const;  // without the full stop

  // What the editor tells.
  NativeQuad GetForegroundColor() const { return foreground_color_; }
  NativeQuad GetBackgroundColor() const { return background_color_; }
  void SetForegroundColor(NativeQuad color) { foreground_color_ = {color.blue, color.green, color.red, 255}; }
  void SetBackgroundColor(NativeQuad color) { background_color_ = {color.blue, color.green, color.red, 255}; }
  const MemBlockRef& GetColorProfile() const { return color_profile_; }  // at first the image source's; may be null
  void SetColorProfile(MemBlockRef profile) { color_profile_ = std::move(profile); }
  ResampleMethod GetInterpolationMethod() const { return interpolation_; }  // for pictures in another size
  void SetInterpolationMethod(ResampleMethod method) { interpolation_ = method; }
  int64_t GetImageMemorySize() const { return source_.GetImageMemorySize(); }
  CImageMapList GetSourceImageMaps() const { return source_.GetImageMaps(); }
  bool CheckSourceState(NanoTrellis::UnicodeString& reason) const { return source_.CanOptimize(reason); }
  bool SetSourceOption(bool on, bool* was_on = nullptr);  // false when the editor leaves it off

  Tamarind::Animation& GetAnimation() { return data_.GetAnimation(); }
  const Tamarind::Animation& GetAnimation() const { return data_.GetAnimation(); }
  int32_t GetCurrentFrame() const;
  // What the user has chosen holds also when the picture is made anew, and for further documents of the run.
  void SetAnimationLoop(int32_t count, bool is_chosen = true);
  CFramesPlayer& GetFramesPlayer();  // of the document's image

  // Layers of the page. An index must be that of a layer.
  CCSSLayersSettings& GetCSSLayersSettings() { return css_layers_settings_; }
  const CCSSLayersSettings& GetCSSLayersSettings() const { return css_layers_settings_; }
  void SetCSSLayersEnabled(bool enabled) { css_layers_settings_.enabled = enabled; }
  CCSSLayerInfo GetCSSLayerInfo(size_t index) const;
  void SetCSSLayerInfo(size_t index, const CCSSLayerInfo& layer);
  // Leaves slices and settings with the image source, and takes those that it has for the other layers.
  void SetActiveCSSLayerSet(const CSSLayerSet& layers);
  void SaveLayerSetState();

 private:
  // The document that the process works on, for as long as it lives, also when its making fails.
  class CurrentDocument {
   public:
    explicit CurrentDocument(CImageDocument* document);
    ~CurrentDocument();
    CurrentDocument(const CurrentDocument&) = delete;
    CurrentDocument& operator=(const CurrentDocument&) = delete;

   private:
    CImageDocument* before_;
  };

  void ListenToMessage(MessageId message, void* parameter) override;

  void Tell(const std::vector<MessageId>& messages);
  void FitConversion() const;
  // Makes a change that takes several steps, and tells what it did when all fits together again.
  void ChangeAtOnce(const std::function<void()>& change, std::optional<MessageId> in_any_case = {});

  void TakeOverHotSpots();
  void TakeOverSlices(const Vireo::SliceList& before, const std::vector<SliceID>& selected_before);
  void TakeOverStoredSlices(const std::optional<Vireo::SliceList>& stored);
  void TakeOverColorProfile();
  Vireo::SliceList ScaleToImage(const Vireo::SliceList& slices) const;
  // Selects what the first settings or else the editor have selected, or else the first visible user slice.
  void InitSelection(bool from_host);

  ImageSource& source_;
  CurrentDocument current_;
  CImageDocData data_;
  ImageDocumentRecords stored_;
  const FirstSettings first_;
  ResampleMethod interpolation_;
  bool is_loop_chosen_ = false;
  SaveChoices save_choices_;
  bool no_dialog_ = false;
  NativeQuad foreground_color_ = NativeQuad::FromNumber(0xFFFFFFFF);
  NativeQuad background_color_ = NativeQuad::FromNumber(0xFFFFFFFF);
  MemBlockRef color_profile_;
  CCSSLayersSettings css_layers_settings_;
  SBroadcaster early_listeners_;

  // Once somebody asked for them. They listen to the data, so they end before it.
  mutable std::unique_ptr<COptimizationManager> manager_;
  std::unique_ptr<SlicePreviewStateIndicator> indicator_;
  std::unique_ptr<CFramesPlayer> frames_player_;
};
