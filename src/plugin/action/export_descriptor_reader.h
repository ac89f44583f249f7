#pragma once

#include <cstdint>
#include <optional>
#include <vector>

#include "api/descriptor_suite.h"
#include "document/image_document.h"
#include "foundation/files/file_path.h"
#include "target_settings/target_settings.h"

// What a recorded run asks for.
struct RecordedExport {
  bool only_remembers = false;     // stores the settings in the document and saves nothing
  bool remembers_for_all = false;  // slices, and not for those that are selected
  TargetSettings settings;
  ImageScale scale;
  SaveChoices choices;
  bool chooses_files = false;  // says what of page and images is saved
  bool chooses_slices = false;
  std::vector<int32_t> selected_slices;            // as recorded_slices.h names them
  FilePath destination;                            // a folder, a file or none
  bool asks_for_name = false;                      // the file is meant for this document
  std::vector<NanoTrellis::StringKey> complaints;  // about what it names and isn't there
};

// Reads a recording; null is one that says nothing. Terms that are missing or can't be used leave `settings` as they
// are. Channels are found by their names in the document.
RecordedExport ReadExportDescriptor(VDHandle recorded, const ImageSource& source, const TargetSettings& settings);
