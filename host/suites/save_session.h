// What a session has when the plug-in may save files.
#pragma once

#include <filesystem>
#include <memory>
#include <string>
#include <vector>

#include "host/output_files.h"

struct ImageFormat {
  int32_t slice;  // 0 for all automatic ones
  uint32_t format;
};

struct SaveSession {
  OutputFiles& output;
  SaveRules rules = {};
  bool has_typed_image_folder = false;  // in the window, for the save that comes next
  bool has_changed_output = false;      // its settings, in the window

  std::filesystem::path usual_folder = {};  // the files of a save there are named as this path leads to them

  // The save that is under way, or the last one.
  std::filesystem::path folder = {};
  std::unique_ptr<StagingFolder> staging = {};
  std::vector<WrittenFile> files = {};
  std::vector<ImageFormat> image_formats = {};
  std::vector<int32_t> recorded_slices = {};  // as kVDPropertyRecordedSlices tells them; empty when all are alike
  bool has_edited_colors = false;             // that the recording doesn't hold

  std::string answer = {};   // the text that the plug-in was given last
  std::string refusal = {};  // why the last step failed, as the command line tells it; empty when it didn't
};
