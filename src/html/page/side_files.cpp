#include "html/page/side_files.h"

#include <filesystem>

#include "foundation/files/file_system.h"
#include "foundation/files/safe_file_writer.h"
#include "framework/core/framework_host.h"
#include "metadata/public_picture.h"
#include "platform/picture_files.h"

namespace fs = std::filesystem;

namespace {

constexpr uint8_t kSpacerGIF[] = {
    'G',  'I',  'F',  '8',  '9', 'a', 1, 0, 1, 0, 0x80, 0, 0,  // 1 x 1 pixels, a palette of two colours
    0,    0,    0,    0,    0,   0,                            // both black
    0x21, 0xF9, 4,    1,    0,   0,   0, 0,                    // colour 0 is transparent
    0x2C, 0,    0,    0,    0,   1,   0, 1, 0, 0,              // the image fills the screen
    2,    2,    0x44, 0x01, 0,                                 // one pixel of colour 0
    0x3B,
};

// Links to a folder are followed, as the system does with the ways that begin there. The file's name stays.
fs::path FindRealPlace(const FilePath& file) {
  const fs::path path = fs::absolute(file.GetText());
  return fs::weakly_canonical(path.parent_path()) / path.filename();
}

bool LeadsOut(const fs::path& way) { return *way.begin() == ".."; }

bool IsLostToVisitors(const FilePath& page, const FilePath& picture) {
  const fs::path here = fs::current_path();
  const auto lies_elsewhere = [&](const FilePath& file) {
    return LeadsOut(FindRealPlace(file).lexically_relative(here));
  };
  return LeadsOut(FindWayToPicture(page, picture)) && (lies_elsewhere(page) || lies_elsewhere(picture));
}

}  // namespace

void WriteSpacerGIF(const FilePath& path) {
  StSafeFileWriter writer(path, std::endian::little);
  writer.GetStream().WriteBytes(kSpacerGIF);
  writer.Commit();
}

FilePath FindBackgroundImage(const HTMLBackgroundSettings& settings) {
  FilePath path = settings.GetImagePath();
  return platform::IsPictureFile(path.GetText()) ? path : FilePath();
}

std::string FindWayToPicture(const FilePath& page, const FilePath& picture) {
  return FindRealPlace(picture).lexically_relative(FindRealPlace(page).parent_path());
}

void WarnOfBackground(const OutputSettings& settings, const FilePath& page, const FilePath& copy) {
  const bool is_copied = settings.html.file_saving.copy_background;
  const FilePath shown = is_copied ? copy : FindBackgroundImage(settings.background);
  if (!platform::IsPictureFile(shown.GetText())) return;
  if (!is_copied && IsLostToVisitors(page, shown))
    return DisplayWarning(
        "$$$/Err/SaveOptimized/BackgroundLeftBehind="
        "Visitors can't reach the picture behind the page, but can read where it lies: ^0",
        FindWayToPicture(page, shown));
  if (HoldsPrivateNotes(ReadWholeFile(shown)))
    DisplayWarning(
        "$$$/Err/SaveOptimized/BackgroundNotes="
        "The picture behind the page holds notes, which may tell where and by whom it was made: ^0",
        shown.GetName());
}

void CopyBackgroundImage(const OutputSettings& settings, const FilePath& place, const FilePath& destination) {
  FilePath source = FindBackgroundImage(settings.background);
  std::error_code error;  // there is no such file yet
  if (source.IsEmpty() || fs::equivalent(source.GetText(), place.GetText(), error)) return;
  const std::vector<uint8_t> file = ReadWholeFile(source);
  const MetadataOutputSettings& wanted = settings.metadata;
  StSafeFileWriter writer(destination, std::endian::big);
  WritePublicPicture(file, wanted.add_copyright || wanted.add_exif || wanted.add_xmp, writer.GetStream());
  writer.Commit();
}
