#pragma once

#include <string>

#include "html/page/generation_context.h"
#include "metadata/target_metadata.h"

// A save of an image document: each of its images gets metadata of its own.
class TMWTargetGenerationContext : public Vireo::TargetGenerationContext {
 public:
  // `source_path` is where the document itself is stored, or empty.
  TMWTargetGenerationContext(CImageDocData& document, const FilePath& destination, std::u16string_view file_name,
                             std::string source_path)
      : TargetGenerationContext(document, destination, file_name), source_path_(std::move(source_path)) {}

  void AddTargetMetadata(const SavedImage& image, const MetadataOutputSettings& settings) override {
    ::AddTargetMetadata(GetImageDocData(), image, settings, source_path_);
  }

 private:
  std::string source_path_;
};
