#pragma once

#include <cstdint>
#include <string>

#include "target_settings/format_capabilities.h"
#include "webdoc/output/output_settings.h"

// What an image is called after.
struct FileNameInputs {
  std::u16string slice_name;
  std::u16string document_name;  // without an extension
  FileFormat format = FileFormat::kGIF;
  int32_t number = 1;  // of the image within the export
};

// An image's file name from the components that the saving settings give. The extension comes last, wherever its
// component stands.
std::u16string BuildFileName(const FileNameInputs& inputs, const FileSavingSettings& settings);

// With the dot.
std::u16string MakeFormatExtension(FileFormat format, bool use_long_extension);

// A name in two parts; the second is the extension with its dot, or empty.
struct SplitName {
  std::u16string base;
  std::u16string extension;
};
SplitName SplitFileName(std::u16string_view name);
