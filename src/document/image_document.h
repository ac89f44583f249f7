#pragma once

#include <cstdint>
#include <memory>
#include <set>
#include <string>
#include <vector>

#include "document/css_layers_settings.h"
#include "document/image_document_records.h"
#include "document/image_source.h"
#include "framework/core/listener.h"
#include "webdoc/image_doc_data.h"

class CFramesPlayer;
class LProgressScope;

enum class WhichSlices : int32_t { kAll = 0, kSelected = 1, kUser = 2 };

// What the last save wrote, or the next one will.
struct SaveChoices {
  bool html = false;
  bool images = true;
  WhichSlices slices = WhichSlices::kAll;
};

// The document of one run of the plug-in: joins what the editor gives with how it goes to the web. Every panel, the
// recorded action and the save work on it and listen to it. It starts with the records of earlier exports; the picture
// comes with ReloadFromHost().
//
// The settings of targets are kept by group of slices. Those of the default group also serve every slice without
// settings of its own.
class CImageDocument : public SBroadcaster, private SListener {
 public:
  static const MessageId kTargetSettingsChangedMessage;
  static const MessageId kSliceListChangedMessage;
  static const MessageId kSliceSelectionChangedMessage;

  explicit CImageDocument(ImageSource& source);  // which must outlive the document
  ~CImageDocument() override;

  static CImageDocument* GetCurrent();  // the newest one that lives; null without any

  ImageSource& GetImageSource() { return source_; }
  const ImageSource& GetImageSource() const { return source_; }
  CImageDocData& GetDocData() { return data_; }
  const CImageDocData& GetDocData() const { return data_; }

  // Makes the picture anew, in the size that the image source is set to. The slices come from the editor: with
  // `take_stored_slices` all of them and what is selected there, else only their places.
  void ReloadFromHost(LProgressScope& progress, bool take_stored_slices);
  // Stores in the editor's document what differs from its records.
  void WriteBackResources();
  const ImageDocumentRecords& GetStoredRecords() const { return stored_; }  // as they were at the beginning

  // Slices. When the document consists of one user slice, that slice is always selected.
  const Vireo::SliceList& GetSliceLists() const { return data_.GetSliceLists(); }
  void SetSliceLists(const Vireo::SliceList& slices) { data_.SetSliceLists(slices, true); }
  bool HasSeveralSlices() const { return GetSliceLists().CountSlices(SliceDepth::kAll) > 1; }
  const std::vector<SliceID>& GetSelectedSlices() const { return data_.GetSelectedSlices(); }
  bool IsSliceSelected(SliceID slice) const;
  void SetSelectedSlices(const std::vector<SliceID>& slices);
  void SelectAllSlices(bool all);  // or none
  // Selects what the editor has selected, or else the first visible user slice.
  void InitSelection(bool from_host);

  // Settings of targets. The current group is that of all selected slices, or the default one when they differ.
  SliceGroupID GetCurrentTargetKey() const;
  std::set<SliceGroupID> GetSelectedTargetKeys() const;
  const TargetSettings& GetTargetSettings(SliceGroupID key) const { return data_.GetTargetSettings(key); }
  const TargetSettings& GetCurrentTargetSettings() const { return GetTargetSettings(GetCurrentTargetKey()); }
  void SetTargetSettings(const TargetSettings& settings, SliceGroupID key);
  void SetCurrentTargetSettings(const TargetSettings& settings) { SetTargetSettings(settings, GetCurrentTargetKey()); }
  void SetOptimizationSettings(const COptimizationSettings& settings);

  const OutputSettings& GetOutputSettings() const { return data_.GetOutputSettings(); }
  void SetOutputSettings(const OutputSettings& settings) { data_.SetOutputSettings(settings); }
  ResampleMethod GetInterpolationMethod() const { return interpolation_method_; }
  void SetInterpolationMethod(ResampleMethod method) { interpolation_method_ = method; }

  const SaveChoices& GetSaveChoices() const { return save_choices_; }
  void SetSaveChoices(const SaveChoices& choices) { save_choices_ = choices; }
  // "photo.jpg" for the document "photo.tif": its name with the extension of the current settings' format.
  std::string GetDefaultOutputName() const;

  CCSSLayersSettings& GetCSSLayersSettings() { return css_layers_settings_; }
  CFramesPlayer& GetFramesPlayer();  // of the document's image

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

  COptimizationSettings MakeFirstSettings() const;
  void TakeOverColorProfile();
  Vireo::SliceList ScaleToImage(const Vireo::SliceList& slices) const;
  std::vector<SliceID> FindFirstSelection(bool from_host) const;

  ImageSource& source_;
  CurrentDocument current_;
  CImageDocData data_;
  ImageDocumentRecords stored_;
  ResampleMethod interpolation_method_;
  SaveChoices save_choices_;
  CCSSLayersSettings css_layers_settings_;
  std::unique_ptr<CFramesPlayer> frames_player_;  // once somebody asked for it
};
