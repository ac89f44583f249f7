// What a session has beyond the usual when the plug-in may show its window.
#pragma once

#include <array>
#include <filesystem>
#include <map>
#include <memory>
#include <string>
#include <vector>

#include "api/kvx_basic.h"
#include "api/kvx_drawer.h"
#include "host/output_files.h"
#include "platform/colors/color_engine.h"

struct WindowSession {
  const KVXBasicSuite& desktop;
  const KVXDrawerSuite& drawers;
  OutputFiles& output;
  bool is_image_folder_chosen = false;  // on the command line: only then it may lie beside the folder of a save

  // The save that is under way, or the last one.
  std::filesystem::path folder = {};
  std::unique_ptr<StagingFolder> staging = {};
  std::vector<WrittenFile> files = {};
  std::string answer = {};  // the text that the plug-in was given last

  std::array<KVXColor, kKVXCustomColorCount> custom_colors = {};
  std::map<int32_t, platform::SRGBTransform> display_transforms = {};  // by kVDDisplay…, made when first needed
};
