#pragma once

#include <cstdint>
#include <map>
#include <memory>
#include <set>
#include <vector>

#include "api/save_procedures.h"
#include "document/image_scale.h"
#include "foundation/streams/mem_block.h"
#include "foundation/text/four_char_code.h"
#include "foundation/text/unicode_string.h"
#include "imaging/pixels/scaling/resample_channel.h"
#include "target_settings/color_tables/color_table.h"
#include "target_settings/zoned_settings.h"
#include "webdoc/image_doc_data.h"

class CImage;
class FilePath;
class LProgressScope;
class OutputFilePlan;
struct CCSSLayerInfo;
struct CCSSLayersSettings;

// What the plug-in keeps in the editor's document, so that the next export finds it.
enum class DocumentRecord : uint32_t {
  kSlices = FourCC("mslc"),
  kOptimization = FourCC("mopt"),
  kOutput = FourCC("mset"),
  kInterpolation = FourCC("mtmw"),
};

using CSSLayerSet = std::set<int32_t>;  // indexes of the editor's layers

// Where an image document comes from: the open document of an editor. What an editor doesn't offer has a neutral
// answer.
class ImageSource {
 public:
  explicit ImageSource(ImageSize size) : size_(size), scaled_{size, {}} {}
  virtual ~ImageSource() = default;
  ImageSource(const ImageSource&) = delete;
  ImageSource& operator=(const ImageSource&) = delete;

  virtual NanoTrellis::UnicodeString GetDocumentName() const = 0;
  virtual std::string GetDocumentPath() const { return {}; }           // where it is stored; empty when nobody knows
  virtual const VDSaveProcs* GetSaveProcs() const { return nullptr; }  // null: files are written in place
  virtual NanoTrellis::UnicodeString GetText(DocText) const { return {}; }
  virtual bool HasTransparency() const { return false; }
  // The palette of a document that has one, else null.
  virtual const ColorTable* GetColorTable() const { return nullptr; }
  virtual MemBlockRef GetColorProfile() const { return nullptr; }
  // The slices of this list that are selected in the editor.
  virtual std::vector<SliceID> GetSelectedSlices(const Vireo::SliceList&) const { return {}; }
  // The ID of the document's first alpha channel of that name, or ZonedInfo::kNoChannel.
  virtual int32_t FindAlphaChannel(const NanoTrellis::UnicodeString& name) const = 0;

  // Records. A missing one is null, and false means that the document doesn't hold it now. An editor that keeps records
  // and fails at it throws.
  virtual MemBlockRef ReadRecord(DocumentRecord) const { return nullptr; }
  virtual bool WriteRecord(DocumentRecord, const MemBlock&) { return false; }
  virtual bool DeleteRecord(DocumentRecord) { return false; }  // false when it stays
  // Whether this run has changed one.
  bool WasModified() const { return modified_; }

  // The document's own size, and the one that it is exported in.
  ImageSize GetSize() const { return size_; }
  ImageSize GetScaledSize() const { return scaled_.size; }
  bool IsScaled() const { return GetScaledSize() != size_; }
  double GetScaleX() const { return double(GetScaledSize().width) / size_.width; }
  double GetScaleY() const { return double(GetScaledSize().height) / size_.height; }
  // These hold for the images that are made from now on.
  void SetScaledSize(ImageSize size) { scaled_ = {size, FindScale(size_, size)}; }
  void SetScale(ImageScale scale) { scaled_ = {ScaleSize(size_, scale), scale}; }
  // What other documents take that are to be scaled alike: as it was set, before sides were rounded.
  ImageScale GetScale() const { return scaled_.scale; }
  int64_t GetImageMemorySize() const;  // bytes of the pixels in that size

  // The document in its scaled size, with its frames and alpha channels. After a failure the size of the last one
  // holds again, or the document's own.
  std::unique_ptr<CImage> MakeImage(ResampleMethod method, LProgressScope& progress);

  // Hot spots, which a document takes over when it is made. It then shows the source what became of all it has read.
  virtual CImageMapList GetImageMaps() const { return {}; }
  virtual std::map<ImageMapID, Vireo::Rollover> GetImageMapRollovers() const { return {}; }
  virtual std::map<SliceID, Vireo::Rollover> GetSliceRollovers() const { return {}; }
  virtual void DocumentDataLoaded(CImageDocData&) {}

  // For editors whose layers become the layers of a page. Each set of layers has slices and settings of its own; those
  // of the active set are loaded and saved.
  virtual void ReadCSSLayersSettings(CCSSLayersSettings&) const {}
  virtual void WriteCSSLayersSettings(const CCSSLayersSettings&) {}
  const CSSLayerSet& GetCSSLayerSet() const { return css_layer_set_; }
  virtual void SetCSSLayerSet(const CSSLayerSet& layers) { css_layer_set_ = layers; }
  const CSSLayerSet& GetActiveCSSLayerSet() const { return active_css_layer_set_; }
  virtual void SetActiveCSSLayerSet(const CSSLayerSet& layers) { active_css_layer_set_ = layers; }
  virtual void LoadLayerSetState(Vireo::SliceList&, COptimizationSettings&) {}
  virtual void SaveLayerSetState(const Vireo::SliceList&, const COptimizationSettings&) {}
  // Makes a copy of the document show one layer of an export by layers. `bounds` is where that lies in the page.
  virtual void PrepareLayerExport(const CCSSLayerInfo&, CImageDocData& /*copy*/, GRect& /*bounds*/, LProgressScope&) {}

  // A save is about to write the images of its plan.
  virtual void WillSaveImages(const FilePath& /*target*/, const OutputSettings&, CImageDocData&, const OutputFilePlan&,
                              LProgressScope&) {}

  // Before its files get to their places: the picture behind the page, or an empty path, and whether the user has typed
  // the folder for images in this window, or changed anything else of the output settings.
  virtual void WillSavePage(const FilePath& /*background*/, bool /*has_typed_image_folder*/,
                            bool /*has_changed_output*/) {}

  // When it can't be, `reason` is shown in place of the settings.
  virtual bool CanOptimize(NanoTrellis::UnicodeString& /*reason*/) const { return true; }

  // A switch that belongs to the editor.
  virtual bool TurnSourceOptionOn() { return false; }  // false when it stays off
  virtual void TurnSourceOptionOff() {}
  virtual bool IsSourceOptionOn() const { return false; }

  virtual void WriteAnimationLoop(int32_t /*count*/) {}  // into the editor's document; 0 is forever

 protected:
  virtual std::unique_ptr<CImage> BuildImage(ResampleMethod method, LProgressScope& progress) = 0;
  void SetModified() { modified_ = true; }

 private:
  struct Scaled {
    ImageSize size;
    ImageScale scale;
  };

  ImageSize size_;
  Scaled scaled_;
  Scaled last_made_ = scaled_;
  bool modified_ = false;
  CSSLayerSet css_layer_set_;
  CSSLayerSet active_css_layer_set_;
};
