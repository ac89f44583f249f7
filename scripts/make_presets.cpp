// Writes the named settings that Trimwell comes with: make_presets "presets/Optimized Settings"
#include <iostream>

#include "document/settings/settings_file.h"
#include "foundation/exceptions.h"

namespace {

void MakeFlat(TargetSettings& settings, int32_t colors) {
  settings.num_colors = colors;
  settings.dither_algorithm = DitherAlgorithm::kNone;
}

// Each differs from its format's defaults by what its function changes. No two may be equal: the list shows the first
// that matches. For the same reason one that equals the defaults needs a name that suits any picture.
constexpr struct {
  const char* name;
  FileFormat format;
  void (*change)(TargetSettings& settings);
} kPresets[] = {
    {"Animation, all colors", FileFormat::kGIF, [](TargetSettings& settings) { MakeFlat(settings, 256); }},
    {"Animation, small file", FileFormat::kGIF,
     [](TargetSettings& settings) {
       MakeFlat(settings, 64);
       settings.lossy = 25;
     }},
    {"Black and white", FileFormat::kWBMP, [](TargetSettings&) {}},
    {"Graphic, flat colors", FileFormat::kPNG8, [](TargetSettings& settings) { MakeFlat(settings, 64); }},
    {"Graphic, with shading", FileFormat::kPNG8, [](TargetSettings&) {}},
    {"Lossless", FileFormat::kPNG24, [](TargetSettings&) {}},
    {"Photo, balanced", FileFormat::kJPEG, [](TargetSettings&) {}},
    {"Photo, fine detail", FileFormat::kJPEG, [](TargetSettings& settings) { settings.quality = 85; }},
    {"Photo, small file", FileFormat::kJPEG, [](TargetSettings& settings) { settings.quality = 35; }},
};

}  // namespace

int main(int count, char** arguments) {
  if (count != 2) {
    std::cerr << "usage: make_presets FOLDER\n";
    return 2;
  }
  try {
    for (const auto& [name, format, change] : kPresets) {
      TargetSettings settings = MakeDefaultSettings(format);
      change(settings);
      SaveSettingsFile(FilePath(MakeDirectoryPath(arguments[1]), std::string(name) + ".cps"), settings);
    }
  } catch (const NanoTrellis::StringException& failure) {
    std::cerr << NanoTrellis::LocalizeStringKey(failure.GetMessageKey()).UTF8() << '\n';
    return 1;
  }
}
