#pragma once

#include <cstdint>
#include <vector>

#include "api/export_record.h"
#include "document/image_document.h"
#include "foundation/files/file_path.h"
#include "target_settings/target_settings.h"

// What a recorded run asks for.
struct RecordedExport {
  bool only_remembers = false;  // stores the settings in the document and saves nothing
  TargetSettings settings;
  FilePath destination;                            // a folder, a file or none
  bool asks_for_name = false;                      // the file is meant for this document
  std::vector<NanoTrellis::StringKey> complaints;  // about what it names and isn't there

  // Whether the editor wants it for the open document. Otherwise all below is as usual, whatever the recording says.
  bool applies = false;
  bool remembers_for_all = false;  // slices, and not for those that are selected
  ImageScale scale;
  SaveChoices choices;
  bool chooses_files = false;  // says what of page and images is saved
  bool chooses_slices = false;
  std::vector<int32_t> selected_slices;  // as recorded_slices.h names them
};

// Reads the recording that the editor hands over; none counts as one that says nothing. Terms that are missing or can't
// be used leave `settings` as they are. Channels are found by their names in the document.
RecordedExport ReadExportDescriptor(const VDExportRecord& record, const ImageSource& source,
                                    const TargetSettings& settings);
