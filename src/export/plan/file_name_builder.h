#pragma once

#include <cstdint>
#include <string>

#include "target_settings/format_capabilities.h"
#include "webdoc/hot_spots/rollover.h"
#include "webdoc/output/output_settings.h"

// What an image is called after.
struct FileNameInputs {
  std::u16string slice_name;
  std::u16string document_name;  // without an extension
  FileFormat format = FileFormat::kGIF;
  int32_t number = 1;  // of the image within the export
  // The rollover that shows the image; a slice's own look has none.
  std::u16string trigger_name = {};
  int32_t trigger_number = -1;
  std::u16string rollover_state = {};
};

// An image's file name from the components that the saving settings give. The extension comes last, wherever its
// component stands.
std::u16string BuildFileName(const FileNameInputs& inputs, const FileSavingSettings& settings);

// The same from the components for pages. Slice name, format and state play no part.
std::u16string MakePageFileName(const FileNameInputs& inputs, const HTMLSettings& settings);

// What the components make of made-up names, for a user who is choosing them.
std::u16string BuildSampleFileName(const FileNameComponents& components);

// "over", "sel". Kinds that no page shows by itself have none, and fail.
std::u16string GetRolloverStateSuffix(EWhichState kind);

// The extension with its dot; empty for a format that nobody writes.
std::u16string MakeFormatExtension(FileFormat format, bool use_long_extension);

// A name in two parts; the second is the extension with its dot, or empty.
struct SplitName {
  std::u16string base;
  std::u16string extension;
};
SplitName SplitFileName(std::u16string_view name);
