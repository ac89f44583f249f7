// File formats that are added to the built-in ones. Every thread reads the registry without a lock, so formats are
// registered at start-up only.
#pragma once

#include <functional>
#include <memory>

#include "formats/format_helper.h"
#include "target_settings/added_formats.h"

// All that the system asks of such a format. The texts of its description must live for as long as it is registered.
struct CFileFormatHelper {
  FormatDescription description;
  AddedFormat settings = {};
  // As CreateFormatForTarget() and CreateFormat(). Without a reader its previews are transparent.
  std::function<std::unique_ptr<CFileFormat>(const TargetSettings& settings, const FormatMetadata& metadata,
                                             const MemBlockRef& profile, const ColorTable& colors)>
      create_writer;
  std::function<std::unique_ptr<ImageFormatReader>()> create_reader = {};
};

// Keeps a copy, in place of an earlier one for that code; its default settings become those of this code. A built-in
// format can't be replaced.
void RegisterFormatHelper(FileFormat format, const CFileFormatHelper& helper);

const CFileFormatHelper* FindFormatHelper(FileFormat format);  // null when none is registered
bool IsKnownFileFormat(FileFormat format);                     // to the registry, which the built-in ones are not
