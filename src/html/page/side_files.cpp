#include "html/page/side_files.h"

#include <filesystem>
#include <vector>

#include "foundation/files/file_system.h"
#include "foundation/files/safe_file_writer.h"
#include "framework/core/framework_host.h"
#include "metadata/public_picture.h"
#include "platform/memory.h"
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

void WarnOfBackground(const OutputSettings& settings, const FilePath& page) {
  const FilePath picture = FindBackgroundImage(settings.background);
  if (picture.IsEmpty() || settings.html.file_saving.copy_background) return;
  const std::string way = FindWayToPicture(page, picture);
  const fs::path here = fs::current_path();
  const auto lies_elsewhere = [&](const FilePath& file) {
    return LeadsOut(FindRealPlace(file).lexically_relative(here));
  };
  if (LeadsOut(way) && (lies_elsewhere(page) || lies_elsewhere(picture)))
    DisplayWarning(
        "$$$/Err/SaveOptimized/BackgroundLeftBehind="
        "Visitors can't reach the picture behind the page, but can read where it lies: ^0",
        way);
}

void CopyBackgroundImage(const OutputSettings& settings, const FilePath& place, const FilePath& destination) {
  FilePath source = FindBackgroundImage(settings.background);
  std::error_code error;  // there is no such file yet
  if (source.IsEmpty() || fs::equivalent(source.GetText(), place.GetText(), error)) return;
  std::unique_ptr<FilePort> port = OpenPort(source, FileUse::kReading);
  const uint64_t length = port->GetLength();
  platform::RequireMemory(length);
  std::vector<uint8_t> file(length);
  port->ReadAt(0, file);
  const MetadataOutputSettings& wanted = settings.metadata;
  StSafeFileWriter writer(destination, std::endian::big);
  WritePublicPicture(file, wanted.add_copyright || wanted.add_exif || wanted.add_xmp, writer.GetStream());
  writer.Commit();
}
