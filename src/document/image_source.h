#pragma once

#include <cstdint>
#include <memory>
#include <vector>

#include "foundation/streams/mem_block.h"
#include "foundation/text/four_char_code.h"
#include "foundation/text/unicode_string.h"
#include "imaging/core/scaling/resample_channel.h"
#include "target_settings/color_table.h"
#include "target_settings/zoned_settings.h"
#include "webdoc/image_doc_data.h"

class CImage;
class LProgressScope;

// What the plug-in keeps in the editor's document, so that the next export finds it.
enum class DocumentRecord : uint32_t {
  kSlices = FourCC("mslc"),
  kOptimization = FourCC("mopt"),
  kOutput = FourCC("mset"),
  kInterpolation = FourCC("mtmw"),
};

struct ImageSize {
  int32_t width = 0;
  int32_t height = 0;

  friend bool operator==(const ImageSize&, const ImageSize&) = default;
};

// Where an image document comes from: the open document of an editor. What an editor doesn't offer has a neutral
// answer.
class ImageSource {
 public:
  explicit ImageSource(ImageSize size) : size_(size), scaled_size_(size) {}
  virtual ~ImageSource() = default;
  ImageSource(const ImageSource&) = delete;
  ImageSource& operator=(const ImageSource&) = delete;

  virtual NanoTrellis::UnicodeString GetDocumentName() const = 0;
  virtual std::string GetDocumentPath() const { return {}; }  // where it is stored; empty when nobody knows
  virtual NanoTrellis::UnicodeString GetText(DocText) const { return {}; }
  virtual bool HasTransparency() const { return false; }
  // The palette of a document that has one, else null.
  virtual const ColorTable* GetColorTable() const { return nullptr; }
  virtual MemBlockRef GetColorProfile() const { return nullptr; }
  // Of the slices of this list, those that are selected in the editor.
  virtual std::vector<SliceID> GetSelectedSlices(const Vireo::SliceList&) const { return {}; }
  // The ID of the document's first alpha channel of that name, or ZonedInfo::kNoChannel.
  virtual int32_t FindAlphaChannel(const NanoTrellis::UnicodeString& name) const = 0;

  // Records. A missing one is null, and false means that the document doesn't hold it now.
  virtual MemBlockRef ReadRecord(DocumentRecord) const { return nullptr; }
  virtual bool WriteRecord(DocumentRecord, const MemBlock&) { return false; }
  bool WasModified() const { return modified_; }

  // The document's own size, and the one that it is exported in.
  ImageSize GetSize() const { return size_; }
  ImageSize GetScaledSize() const { return scaled_size_; }
  bool IsScaled() const { return scaled_size_ != size_; }
  double GetScaleX() const { return double(scaled_size_.width) / size_.width; }
  double GetScaleY() const { return double(scaled_size_.height) / size_.height; }
  void SetScaledSize(ImageSize size);  // for the images that are made from now on

  // The document in its scaled size, with its frames and alpha channels. After a failure the size before the last one
  // that was set holds again.
  std::unique_ptr<CImage> MakeImage(ResampleMethod method, LProgressScope& progress);

 protected:
  virtual std::unique_ptr<CImage> BuildImage(ResampleMethod method, LProgressScope& progress) = 0;
  void SetModified() { modified_ = true; }

 private:
  ImageSize size_;
  ImageSize scaled_size_;
  ImageSize previous_scaled_size_ = scaled_size_;
  bool modified_ = false;
};
