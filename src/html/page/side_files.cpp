#include "html/page/side_files.h"

#include <filesystem>
#include <vector>

#include "foundation/files/file_system.h"
#include "foundation/files/safe_file_writer.h"
#include "metadata/public_picture.h"
#include "platform/memory.h"
#include "platform/picture_files.h"

namespace {

constexpr uint8_t kSpacerGIF[] = {
    'G',  'I',  'F',  '8',  '9', 'a', 1, 0, 1, 0, 0x80, 0, 0,  // 1 x 1 pixels, a palette of two colours
    0,    0,    0,    0,    0,   0,                            // both black
    0x21, 0xF9, 4,    1,    0,   0,   0, 0,                    // colour 0 is transparent
    0x2C, 0,    0,    0,    0,   1,   0, 1, 0, 0,              // the image fills the screen
    2,    2,    0x44, 0x01, 0,                                 // one pixel of colour 0
    0x3B,
};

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

void CopyBackgroundImage(const OutputSettings& settings, const FilePath& place, const FilePath& destination) {
  FilePath source = FindBackgroundImage(settings.background);
  std::error_code error;  // there is no such file yet
  if (source.IsEmpty() || std::filesystem::equivalent(source.GetText(), place.GetText(), error)) return;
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
