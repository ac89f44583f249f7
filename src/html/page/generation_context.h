#pragma once

#include <string>
#include <string_view>
#include <utility>

#include "foundation/files/file_path.h"
#include "metadata/target_metadata.h"
#include "webdoc/hot_spots/synthetic_states.h"
#include "webdoc/output/output_settings.h"

class CImageDocData;

namespace Vireo {

// What is exported, and where to. The document must outlive it. While it lives, the document's animation has the frame
// sets of its synthetic states.
class TargetGenerationContext {
 public:
  // `file_name` is what comments in the page call the document.
  TargetGenerationContext(CImageDocData& document, FilePath destination, std::u16string_view file_name)
      : document_(document), destination_(std::move(destination)), file_name_(file_name), synthetic_states_(document) {}
  TargetGenerationContext(const TargetGenerationContext&) = delete;
  TargetGenerationContext& operator=(const TargetGenerationContext&) = delete;
  virtual ~TargetGenerationContext() = default;

  CImageDocData& GetImageDocData() { return document_; }
  const CImageDocData& GetImageDocData() const { return document_; }
  const FilePath& GetDestination() const { return destination_; }  // the page, or the only image
  const std::u16string& GetFileName() const { return file_name_; }
  const SyntheticStates& GetSyntheticStates() const { return synthetic_states_; }

  // Called before each image is written, so that the document's records hold its metadata.
  virtual void AddTargetMetadata(const SavedImage& /*image*/, const MetadataOutputSettings& /*settings*/) {}

 private:
  CImageDocData& document_;
  FilePath destination_;
  std::u16string file_name_;
  SyntheticStates synthetic_states_;
};

}  // namespace Vireo
